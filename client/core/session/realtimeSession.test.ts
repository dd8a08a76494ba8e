// @vitest-environment happy-dom

import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { eventually } from '@/standins/eventually'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'

/** Each call is noted and ends when the test says so. */
const calls: string[] = []
const running = new Map<string, { resolve: () => void; reject: (failure: Error) => void }>()
const onCommand = (name: string) => () =>
  new Promise<void>((resolve, reject) => {
    calls.push(name)
    running.set(name, { resolve, reject })
  })

vi.mock('../im/client', () => ({
  ensureImLogin: onCommand('imLogin'),
  ensureImLogout: onCommand('imLogout'),
  getImCredential: () => null,
}))
vi.mock('../trtc/client', () => ({
  initTrtcRuntime: onCommand('engineInit'),
  logoutTrtcRuntime: onCommand('engineLogout'),
}))

const settle = async (name: string, failure?: Error) => {
  await eventually(() => expect(running.has(name)).toBe(true))
  const { resolve, reject } = running.get(name) ?? {}
  running.delete(name)
  if (failure) reject?.(failure)
  else resolve?.()
  await turn()
}
const turn = () => new Promise((resolve) => setTimeout(resolve))

let session: typeof import('./realtimeSession')

beforeEach(async () => {
  calls.length = 0
  running.clear()
  vi.resetModules()
  setActivePinia(createPinia())
  installFakeAppBridge({ role: 'main' })
  session = await import('./realtimeSession')
})

test('a stop during the start waits for it; a start during the stop waits too', async () => {
  const { startRealtimeSession, stopRealtimeSession } = session
  const first = startRealtimeSession()
  expect(startRealtimeSession()).toBe(first)
  const stop = stopRealtimeSession()
  expect(stopRealtimeSession()).toBe(stop)
  await settle('imLogin')
  expect(calls).toEqual(['imLogin', 'engineInit'])
  await settle('engineInit')
  expect(calls).toEqual(['imLogin', 'engineInit', 'engineLogout'])

  const again = startRealtimeSession()
  await settle('engineLogout', new Error('engine away'))
  expect(calls.at(-1)).toBe('imLogout')
  await settle('imLogout')
  await stop
  await settle('imLogin')
  await settle('engineInit')
  await again
  expect(calls).toHaveLength(6)

  await startRealtimeSession()
  expect(calls).toHaveLength(6)
})

test('a failed start reaches the caller, and the next call tries again', async () => {
  const first = session.startRealtimeSession()
  const failed = expect(first).rejects.toThrow('no credential')
  await settle('imLogin', new Error('no credential'))
  await failed
  const second = session.startRealtimeSession()
  await settle('imLogin')
  await settle('engineInit')
  await second
})

test('a session whose services were away is tried ever more rarely until it stands', async () => {
  const start = session.startRealtimeSession().catch(() => undefined)
  await settle('imLogin', new Error('away'))
  await start

  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const recovery = session.recoverRealtimeSession()
  await vi.advanceTimersByTimeAsync(15_000)
  running.get('imLogin')?.reject(new Error('still away'))
  await vi.advanceTimersByTimeAsync(29_999)
  expect(calls).toHaveLength(2)
  await vi.advanceTimersByTimeAsync(1)
  vi.useRealTimers()
  await settle('imLogin')
  await settle('engineInit')
  await recovery
  expect(calls).toEqual(['imLogin', 'imLogin', 'imLogin', 'engineInit'])
})

test('other windows neither start nor stop the session', async () => {
  installFakeAppBridge({ role: 'message' })
  await session.startRealtimeSession()
  await session.stopRealtimeSession()
  expect(calls).toEqual([])
})

test('two logouts during the start end everything once, in order and for the first reason', async () => {
  const note = (name: string) => async (): Promise<never> => {
    calls.push(name)
    return undefined as never
  }
  installFakeAppBridge({
    role: 'main',
    userContext: { clear: note('clearContext') },
    auth: { logout: note('forgetToken'), returnToAuth: note('signInWindow') },
  })
  const { useUserStore } = await import('../stores/user')
  const { getAuthToken, setAuthToken } = await import('../http/request')
  const { beforeSessionEnd, onSessionEnd } = await import('./sessionResets')
  const { takeSignInNotice } = await import('./signInNotice')
  const farewell = vi.fn().mockRejectedValue(new Error('no network'))
  beforeSessionEnd(farewell)
  onSessionEnd(() => calls.push('resets'))
  setAuthToken('token')

  const user = useUserStore()
  const start = session.startRealtimeSession()
  const logouts = [user.logout({ reason: 'api-unauthorized' }), user.logout()]
  await settle('imLogin')
  await settle('engineInit')
  await start
  expect(farewell).toHaveBeenCalledOnce()
  expect(getAuthToken()).toBe('token')
  await settle('engineLogout')
  await settle('imLogout')
  await Promise.all(logouts)
  expect(getAuthToken()).toBeUndefined()
  expect(calls.slice(2)).toEqual([
    'engineLogout',
    'imLogout',
    'resets',
    'clearContext',
    'forgetToken',
    'signInWindow',
  ])
  expect(takeSignInNotice()).toBe('登录已失效，请重新登录')
})
