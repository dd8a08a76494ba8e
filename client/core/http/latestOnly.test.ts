import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { ApiError } from './apiError'
import { latestOnly } from './latestOnly'

vi.mock('./untilServerAnswers', () => ({ untilServerAnswers: async () => {} }))

const unanswered = new ApiError(502, '请求失败（502）', { status: 502 })
const refused = new ApiError(1, '俱乐部不存在')

test.each([
  ['got no answer', unanswered, () => {}, 1],
  ['was refused', refused, () => {}, 0],
  ['was overtaken meanwhile', unanswered, ({ ask }: Screen) => void ask(Promise.resolve()), 0],
  ['was dropped meanwhile', unanswered, ({ ask }: Screen) => ask.drop(), 0],
  ['belongs to a screen that has gone', unanswered, ({ scope }: Screen) => scope.stop(), 0],
])('what %s is asked again: %s', async (_, failure, happens, times) => {
  vi.useFakeTimers()
  const again = vi.fn()
  const screen = openScreen()
  await expect(screen.ask(Promise.reject(failure), again)).rejects.toBe(failure)
  happens(screen)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(again).toHaveBeenCalledTimes(times)
  vi.useRealTimers()
})

type Screen = ReturnType<typeof openScreen>
function openScreen() {
  const scope = effectScope()
  const ask = scope.run(latestOnly) as ReturnType<typeof latestOnly>
  return { scope, ask }
}
