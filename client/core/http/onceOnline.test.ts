import { expect, test, vi } from 'vitest'
import { ApiError } from './apiError'
import { isRepeated, onceOnline, onServerBack, whileOnline } from './onceOnline'

vi.mock('./untilServerAnswers', () => ({ untilServerAnswers: async () => {} }))

test('what fails though some server answers is tried ever less often, and at once after a quiet time', async () => {
  vi.useFakeTimers()
  const line = new ApiError(-1, '网络异常')
  let isUp = false
  const load = vi.fn(() => isUp || onceOnline(line, load))
  for (const _ of [1, 2]) load()
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect(load.mock.calls.length).toBeLessThan(2 * 10 * 4)

  isUp = true
  await vi.advanceTimersByTimeAsync(2 * 60_000)
  load.mockClear()
  onceOnline(line, load)
  await vi.advanceTimersByTimeAsync(2000)
  expect(load).toHaveBeenCalledOnce()
})

test('whatever is tried by itself is known for it, and what the user asks for meanwhile isn’t', async () => {
  vi.useFakeTimers()
  const tries: boolean[] = []
  const note = () => tries.push(isRepeated())
  onServerBack(note)
  onceOnline(new ApiError(-1, '网络异常'), note)
  note()
  await vi.advanceTimersByTimeAsync(60_000)
  note()
  expect(tries).toEqual([false, true, true, false])
})

test('what is read every few seconds rests while the API doesn’t answer, and not for long', async () => {
  vi.useFakeTimers()
  const read = vi.fn().mockRejectedValue(new ApiError(502, '', { status: 502 }))
  setInterval(whileOnline(read), 3000)
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect(read.mock.calls.length).toBeLessThan(40)
  read.mockReset().mockResolvedValue(undefined)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(read.mock.calls.length).toBeGreaterThan(12)

  read.mockClear().mockRejectedValueOnce(new ApiError(502, '', { status: 502 }))
  await vi.advanceTimersByTimeAsync(6000)
  expect(read).toHaveBeenCalledTimes(2)
})
