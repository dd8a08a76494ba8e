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
])('a withdrawal without an answer %s', async (what, after, rows, outcome) => {
  let isHandled = false
  const send = () =>
    new Promise<never>((_resolve, fail) => {
      setTimeout(fail, 15_000, lost)
      setTimeout(() => (isHandled = true), 15_000 + after)
    })
  const sendRecorded = useRecordedSend(what, ref())
  const ledger = ledgerOf(async () => (isHandled ? rows : [earlier]))
  const settled = sendRecorded({}, send, ledger).catch((thrown) => thrown)
  await vi.runAllTimersAsync()
  expect(await settled).toBe(outcome)
})

test('nothing is sent for a form that was closed meanwhile', async () => {
  const open = ref(true)
  const send = vi.fn()
  const sent = useRecordedSend('closed', open)(
    {},
    send,
    ledgerOf(async () => []),
  )
  open.value = false
  await expect(sent).rejects.toThrow('已取消')
  expect(send).not.toHaveBeenCalled()
})

const minutes = 60_000
async function settled<Outcome>(payment: Promise<Outcome>): Promise<Outcome> {
  await vi.advanceTimersByTimeAsync(6 * minutes)
  return payment
}

/** A server that makes each withdrawal, while the line breaks off before its answer. */
function lostWithdrawals(purpose: string, brokenMs: number) {
  const rows = [earlier]
  let backAt = 0
  const ledger = ledgerOf(async () => {
    if (performance.now() < backAt) throw lost
    return [...rows]
  })
  const send = vi.fn(async () => {
    rows.push({ ...made, id: rows.length + 2 })
    backAt = performance.now() + brokenMs
    throw lost
  })
  /** Each time in a form of its own. */
  const press = () =>
    useRecordedSend(purpose, ref())({ amount: 50 }, send, ledger).catch((thrown) => thrown)
  return { ledger, send, press }
}

test('what was made is known once the line is back, and the next one is another', async () => {
  const { send, press } = lostWithdrawals('a broken line', 60_000)
  for (const id of [3, 4]) {
    const both = Promise.all([press(), press()])
    await vi.advanceTimersByTimeAsync(61_000)
    expect(await both).toEqual([
      { ...made, id },
      { ...made, id },
    ])
  }
  expect(send).toHaveBeenCalledTimes(2)
})

test('one whose fate stayed unknown is the same for five minutes, in whatever form', async () => {
  const { send, press } = lostWithdrawals('a dead line', 6 * minutes)
  for (const [pause, outcome] of [
    [4 * minutes, made],
    [6 * minutes, lost],
  ] as const) {
    expect(await settled(press())).toBe(lost)
    await vi.advanceTimersByTimeAsync(pause)
    expect(await settled(press())).toEqual(outcome)
  }
  expect(send).toHaveBeenCalledTimes(3)
})

test('a list that is refused says nothing of a payment whose fate is unknown', async () => {
  const { ledger, send, press } = lostWithdrawals('a busy server', 6 * minutes)
  expect(await settled(press())).toBe(lost)
  vi.spyOn(ledger, 'read').mockRejectedValueOnce(new ApiError(1, '服务器繁忙'))
  expect(await press()).toMatchObject({ message: '服务器繁忙' })
  expect(await settled(press())).toEqual(made)
  expect(send).toHaveBeenCalledOnce()
})
