import { afterEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { onFailedChange, tellFailedChange } from './failedChange'

afterEach(() => vi.unstubAllGlobals())

test('failed changes are told together, once the server answers, to those who are still there', async () => {
  vi.useFakeTimers()
  const server = vi.fn().mockRejectedValueOnce(new TypeError('Failed to fetch'))
  vi.stubGlobal('fetch', server)
  const reload = vi.fn()
  const screen = effectScope()
  screen.run(() => onFailedChange(reload))

  const told = [tellFailedChange(), tellFailedChange()]
  await vi.advanceTimersByTimeAsync(900)
  expect(reload).not.toHaveBeenCalled()
  server.mockResolvedValue(undefined)
  await vi.advanceTimersByTimeAsync(200)
  await Promise.all(told)
  expect(reload).toHaveBeenCalledOnce()

  screen.stop()
  await tellFailedChange()
  expect(reload).toHaveBeenCalledOnce()
})
