import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'
import { useBootstrapStore } from '../stores/bootstrap'
import type { BootstrapStep } from './runBootstrap'

vi.mock('../http/untilServerAnswers', () => ({ untilServerAnswers: async () => {} }))

const step = (id: string, run: () => Promise<unknown> = async () => {}): BootstrapStep => ({
  id,
  blocking: id === 'profile',
  run: vi.fn(run),
})
const fail = async () => {
  throw new Error('away')
}
const bootstrap = async (steps: BootstrapStep[]) =>
  (await import('./runBootstrap')).runBootstrap(steps)

beforeEach(() => {
  vi.resetModules()
  setActivePinia(createPinia())
  installFakeAppBridge()
  globalThis.__lmAppShutdownState__ = undefined
})

test('nothing else is loaded without the profile', async () => {
  const steps = [step('profile', fail), step('balance')]
  await expect(bootstrap(steps)).rejects.toThrow('away')
  const store = useBootstrapStore()
  expect(store.status).toBe('failed')
  expect(store.steps).toEqual({ profile: { id: 'profile', status: 'failed', error: 'away' } })
  expect(steps[1]?.run).not.toHaveBeenCalled()

  await bootstrap([step('profile'), step('balance')])
  expect(store.status).toBe('ready')
})

test('every other step fails alone, and a second run is the first one', async () => {
  const steps = [step('profile'), step('balance', fail), step('level')]
  const first = bootstrap(steps)
  await Promise.all([first, bootstrap(steps)])
  const store = useBootstrapStore()
  expect(store.status).toBe('ready')
  expect(store.steps).toMatchObject({ balance: { status: 'failed' }, level: { status: 'ready' } })
  for (const { run } of steps) expect(run).toHaveBeenCalledOnce()
})

test('a step that got no answer is repeated once there is one', async () => {
  vi.useFakeTimers()
  const { ApiError } = await import('../http/apiError')
  const run = vi.fn().mockRejectedValueOnce(new ApiError(-1, '网络异常'))
  await bootstrap([step('profile'), step('games', run)])
  await vi.advanceTimersByTimeAsync(2000)
  expect(run).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})

test('a clean-up that begins during a step lets no further one begin', async () => {
  const { markAppShuttingDown } = await import('./shutdownFlag')
  const steps = [step('profile', async () => markAppShuttingDown()), step('balance')]
  await bootstrap(steps)
  expect(steps[1]?.run).not.toHaveBeenCalled()
  expect(useBootstrapStore().status).toBe('running')
})
