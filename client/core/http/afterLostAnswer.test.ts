import { expect, test, vi } from 'vitest'
import { afterLostAnswer } from './afterLostAnswer'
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
