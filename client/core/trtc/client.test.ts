import { expect, test, vi } from 'vitest'
import type { TrtcState } from '@/shared/ipc/TrtcIpc'
import type { WindowRole } from '@/shared/windowRole'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'

const credential = { user_id: 't_7', sdk_app_id: 1400, user_sig: 'sig', expire_at: 99 }
const engine = (initialized: boolean) => async () => ({ initialized }) as TrtcState

async function openPage(role: WindowRole) {
  const bridge = installFakeAppBridge({
    role,
    trtc: { init: engine(true), logout: engine(false) },
  })
  vi.resetModules()
  return { bridge, ...(await import('./client')) }
}

test('the engine is signed in once until the next logout', async () => {
  const { bridge, initTrtcRuntime, logoutTrtcRuntime } = await openPage('main')
  await Promise.all([initTrtcRuntime(credential), initTrtcRuntime(credential)])
  await initTrtcRuntime(credential)
  expect(bridge.trtc.init.mock.calls).toEqual([
    [{ sdkAppId: 1400, userId: 't_7', userSig: 'sig', expireAt: 99 }],
  ])
  await logoutTrtcRuntime()
  await initTrtcRuntime(credential)
  expect(bridge.trtc.init).toHaveBeenCalledTimes(2)
})

test('a failed sign-in reaches the caller and can be tried again', async () => {
  const { bridge, initTrtcRuntime } = await openPage('main')
  bridge.trtc.init.mockRejectedValueOnce(new Error('no native module'))
  await expect(initTrtcRuntime(credential)).rejects.toThrow('no native module')
  await initTrtcRuntime(credential)
  expect(bridge.trtc.init).toHaveBeenCalledTimes(2)
})

test('other windows leave the engine alone', async () => {
  const { bridge, initTrtcRuntime, enterTrtcRoom, onTrtcEvent } = await openPage('floating')
  const listener = vi.fn()
  onTrtcEvent(listener)
  await initTrtcRuntime(credential)
  const room = { sdkAppId: 1400, userId: 't_7', userSig: 'sig', roomId: 5, scene: 3 } as const
  expect(await enterTrtcRoom(room)).toMatchObject({ ok: false, error: 'TRTC 只能在主窗口进房' })
  bridge.emit('trtc', 'onEvent', { type: 'connectionLost' })
  expect(listener).not.toHaveBeenCalled()
  expect(bridge.trtc.init).not.toHaveBeenCalled()
  expect(bridge.trtc.enterRoom).not.toHaveBeenCalled()
})

test('every listener hears the engine over one subscription', async () => {
  const { bridge, onTrtcEvent } = await openPage('main')
  const heard: string[] = []
  const remove = onTrtcEvent(({ type }) => heard.push(`first ${type}`))
  onTrtcEvent(({ type }) => heard.push(`second ${type}`))
  bridge.emit('trtc', 'onEvent', { type: 'lost' })
  remove()
  bridge.emit('trtc', 'onEvent', { type: 'back' })
  expect(heard).toEqual(['first lost', 'second lost', 'second back'])
  expect(bridge.trtc.onEvent).toHaveBeenCalledTimes(1)
})
