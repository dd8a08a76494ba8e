import { expect, test, vi } from 'vitest'
import { afterLostAnswer, sentAgain } from './afterLostAnswer'
import { ApiError } from './request'

const lost = new ApiError(-1, '请求超时')
const refused = new ApiError(1, '已售罄')

const foundLater = vi.fn(async () => 'LM1').mockRejectedValueOnce(lost)

test.each([
  ['is found', lost, async () => 'LM1', 'LM1'],
  ['is found once the connection is back', lost, foundLater, 'LM1'],
  ['is not there', lost, async () => undefined, lost],
  ['can’t be looked for', lost, () => Promise.reject(new ApiError(-1, '网络异常')), lost],
  ['was refused, whatever is there', refused, async () => 'LM1', refused],
])('what was asked for %s', async (_, failure, look, outcome) => {
  vi.useFakeTimers()
  const answer = Promise.reject(failure).catch(afterLostAnswer<string>(look))
  const settled = answer.catch((thrown) => thrown)
  await vi.runAllTimersAsync()
  expect(await settled).toBe(outcome)
})

test('a server that is out of order gets the same request for seconds, not for minutes', async () => {
  vi.useFakeTimers()
  const failure = new ApiError(503, '系统维护中', { status: 503 })
  const send = vi.fn(() => Promise.reject(failure))
  const told = send()
    .catch(afterLostAnswer(sentAgain(send)))
    .catch(() => performance.now())
  const start = performance.now()
  await vi.runAllTimersAsync()
  expect(Number(await told) - start).toBeLessThan(10_000)
})

test('a server in trouble is asked for what became of a payment ever more rarely', async () => {
  vi.useFakeTimers()
  const look = vi.fn(() => Promise.reject(new ApiError(502, '网络异常', { status: 502 })))
  const told = Promise.reject(lost).catch(afterLostAnswer(look))
  await Promise.all([expect(told).rejects.toBe(lost), vi.runAllTimersAsync()])
  expect(look.mock.calls.length).toBeLessThan(40)
})
