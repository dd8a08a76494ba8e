import { expect, test, vi } from 'vitest'
import { ApiError } from '../http/request'
import { sendRecorded } from './sendRecorded'

const lost = new ApiError(-1, '请求超时')
const earlier = { id: 1, amount: 50 }
const anothers = { id: 2, amount: 70 }
const made = { id: 3, amount: 50 }

test.each([
  ['was made', 0, [earlier, anothers, made], made],
  ['is made later than its answer was awaited', 12_000, [earlier, made], made],
  ['was not made, though one like it was before', 0, [earlier, anothers], lost],
])('a withdrawal without an answer %s', async (_, after, rows, outcome) => {
  vi.useFakeTimers()
  let isHandled = false
  const send = () =>
    new Promise<never>((_resolve, fail) => {
      setTimeout(fail, 15_000, lost)
      setTimeout(() => (isHandled = true), 15_000 + after)
    })
  const ledger = {
    read: async () => (isHandled ? rows : [earlier]),
    keyOf: (row: typeof made) => row.id,
    isIt: (row: typeof made) => row.amount === 50,
  }
  const settled = sendRecorded(send, ledger).catch((thrown) => thrown)
  await vi.runAllTimersAsync()
  expect(await settled).toBe(outcome)
})
