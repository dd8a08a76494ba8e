import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { ApiError } from '../http/request'
import { useRecordedSend } from './useRecordedSend'

beforeEach(() => vi.useFakeTimers())

const lost = new ApiError(-1, '请求超时')
const earlier = { id: 1, amount: 50 }
const anothers = { id: 2, amount: 70 }
const made = { id: 3, amount: 50 }
const ledgerOf = (read: () => Promise<(typeof made)[]>) => ({
  read,
  keyOf: (row: typeof made) => row.id,
  isIt: (row: typeof made) => row.amount === 50,
})

test.each([
  ['was made', 0, [earlier, anothers, made], made],
  ['is made later than its answer was awaited', 12_000, [earlier, made], made],
  ['was not made, though one like it was before', 0, [earlier, anothers], lost],
])('a withdrawal without an answer %s', async (_, after, rows, outcome) => {
  let isHandled = false
  const send = () =>
    new Promise<never>((_resolve, fail) => {
      setTimeout(fail, 15_000, lost)
      setTimeout(() => (isHandled = true), 15_000 + after)
    })
  const sendRecorded = useRecordedSend(ref())
  const ledger = ledgerOf(async () => (isHandled ? rows : [earlier]))
  const settled = sendRecorded({}, send, ledger).catch((thrown) => thrown)
  await vi.runAllTimersAsync()
  expect(await settled).toBe(outcome)
})

test('nothing is sent for a form that was closed meanwhile', async () => {
  const open = ref(true)
  const send = vi.fn()
  const sent = useRecordedSend(open)(
    {},
    send,
    ledgerOf(async () => []),
  )
  open.value = false
  await expect(sent).rejects.toThrow('已取消')
  expect(send).not.toHaveBeenCalled()
})

test('who tries once more after a long silence pays once, until the form opens anew', async () => {
  const opening = ref(1)
  const sendRecorded = useRecordedSend(opening)
  const rows = [earlier]
  let isOffline = false
  const ledger = ledgerOf(async () => {
    if (isOffline) throw lost
    return [...rows]
  })
  const send = vi.fn(async () => {
    rows.push({ ...made, id: rows.length + 2 })
    isOffline = true
    throw lost
  })
  async function press(body = { amount: 50 }) {
    isOffline = false
    const settled = sendRecorded(body, send, ledger).catch((thrown) => thrown)
    await vi.runAllTimersAsync()
    return settled
  }
  expect([await press(), await press()]).toEqual([lost, made])
  await press()
  opening.value += 1
  await press()
  expect(send).toHaveBeenCalledTimes(3)
})
