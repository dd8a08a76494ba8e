import { afterEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { onFailedChange, tellLostChange, tellRefusedChange } from './failedChange'

afterEach(() => vi.unstubAllGlobals())

test('lost changes are told together, once the server answers, to those who are still there', async () => {
  vi.useFakeTimers()
  const server = vi.fn().mockRejectedValueOnce(new TypeError('Failed to fetch'))
  vi.stubGlobal('fetch', server)
  const reload = vi.fn()
  const screen = effectScope()
  screen.run(() => onFailedChange(['/a'], reload))

  const told = [tellLostChange(), tellLostChange()]
  await vi.advanceTimersByTimeAsync(900)
  expect(reload).not.toHaveBeenCalled()
  server.mockResolvedValue(undefined)
  await vi.advanceTimersByTimeAsync(200)
  await Promise.all(told)
  expect(reload).toHaveBeenCalledOnce()

  tellRefusedChange('/b')
  expect(reload).toHaveBeenCalledOnce()
  tellRefusedChange('/a/b')
  expect(reload).toHaveBeenCalledTimes(2)

  screen.stop()
  await tellLostChange()
  tellRefusedChange('/a')
  expect(reload).toHaveBeenCalledTimes(2)
})
