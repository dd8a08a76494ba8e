/*
 * Tests `useScreenShare` against a fake app bridge whose engine pushes its states to listeners
 * before a command answers. `openRoom` runs the composable in an effect scope of its own and
 * returns the handles to drive it: `push` plays the engine, `leave` ends the page. Results are
 * read from the toasts, the `afterLocalStopped` calls and the refs. Because a command's answer
 * repeats the last pushed state, the tests also show that news arriving twice is told once.
 */
import { setTimeout as delay } from 'node:timers/promises'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { showToast } from '@/client/core/http/toast'
import type { ScreenShareState } from '@/shared/ipc/TrtcIpc'
import { idleScreenShareState as idle } from '@/shared/trtc/idleState'
import { useScreenShare } from './useScreenShare'

// Vitest hoists this call above the imports, so the composable gets the mocked `showToast` as
// well.
vi.mock('@/client/core/http/toast')
// `void` matters: `mockClear` returns the mock, and Vitest would take a function returned from
// `beforeEach` for a clean-up and call it after the test.
beforeEach(() => void vi.mocked(showToast).mockClear())

const settings = {
  resolution: '1440p',
  fps: 30,
  captureMouse: true,
  captureChildWindow: true,
  systemAudio: true,
} as const
const request = { ...settings, sourceId: '1:1' }
const starting: ScreenShareState = {
  ...idle,
  phase: 'starting',
  ownerUserId: 't_1',
  local: true,
  settings,
}
const sharing: ScreenShareState = { ...starting, phase: 'sharing', startedAt: 100 }
const others: ScreenShareState = { ...idle, phase: 'sharing', ownerUserId: 't_2', startedAt: 50 }
const quality = {
  session: 1,
  phase: 'confirmed',
  requestedResolution: '1440p',
  activeResolution: '1440p',
  requestedFps: 30,
  activeFps: 30,
  width: 2560,
  height: 1440,
  fallback: false,
} as const

/** The screen of a room, over an engine that tells every window of a change before it answers. */
function openRoom(
  options: Partial<Parameters<typeof useScreenShare>[0]> = {},
  first: ScreenShareState = idle,
) {
  let state = first
  // A start through the fake applies three states: starting and sharing from the events, then
  // sharing once more from the answer, which carries the last one pushed.
  const push = (...next: ScreenShareState[]) => {
    for (const one of next) {
      state = one
      bridge.emit('trtc', 'onScreenShareState', one)
    }
    return { success: true, state }
  }
  // Must be installed before the composable runs, since that subscribes and asks for the first
  // state at once.
  const bridge = installFakeAppBridge({
    trtc: {
      getScreenShareState: async () => state,
      startScreenShare: async () => push(starting, sharing),
      updateScreenShare: async () => push({ ...sharing }),
      stopScreenShare: async () => push({ ...sharing, phase: 'stopping' }, idle),
    },
  })
  const afterLocalStopped = vi.fn()
  // Stands in for the page: the composable registers its clean-up here, and stopping the scope
  // runs it.
  const scope = effectScope()
  const share = scope.run(() => useScreenShare({ canShare: true, afterLocalStopped, ...options }))
  if (!share) throw new Error('The room is closed')
  return { share, push, trtc: bridge.trtc, afterLocalStopped, leave: () => scope.stop() }
}

/**
 * Toasts add up within a test, the one for a successful start included, so some tests filter or
 * clear them first.
 */
const toasts = () => vi.mocked(showToast).mock.calls.map(([text]) => text)

type Room = ReturnType<typeof openRoom>

// Each row names who ends the share, how, and the reason expected. A reason given to `stopShare`
// wins over the one derived from the state, which is `capture_failed` after an error and
// `user_stop` otherwise.
test.each<[string, (room: Room) => unknown, string]>([
  ['the user', ({ share }) => share.stopShare(), 'user_stop'],
  ['a change of rooms', ({ share }) => share.stopShare('left_room'), 'left_room'],
  ['its window, which closes,', ({ push }) => push(idle), 'user_stop'],
  ['the engine', ({ push }) => push({ ...idle, phase: 'error', error: '坏了' }), 'capture_failed'],
  ['somebody whom the engine shows instead', ({ push }) => push(others), 'user_stop'],
  ['the end of its page', ({ leave }) => leave(), 'user_stop'],
])('a share that %s ends is reported once', async (_who, end, reason) => {
  const room = openRoom()
  await room.share.startShare(request)
  expect(room.share.viewOpen.value).toBe(true)
  await end(room)
  // A further idle state must not report again. In the last row nobody listens any more: disposal
  // unsubscribes before it stops the engine, so the share still counts as local there and is
  // reported directly.
  room.push(idle)
  expect(room.afterLocalStopped.mock.calls).toEqual([[reason]])
})

test('a stop that the engine refuses leaves no reason for the next end', async () => {
  const room = openRoom()
  await room.share.startShare(request)
  // The refused answer still says sharing, so the share stays local and the failure is shown.
  room.trtc.stopScreenShare.mockResolvedValueOnce({ success: false, state: sharing, error: '忙' })
  // Both calls share one flight and therefore one engine call and one toast. The reason
  // `left_room` is dropped when it fails, so the idle state below reports `user_stop`.
  await Promise.all([room.share.stopShare('left_room'), room.share.stopShare()])
  expect(toasts().filter((text) => text === '忙')).toHaveLength(1)
  room.push(idle)
  expect(room.afterLocalStopped).toHaveBeenCalledWith('user_stop')
})

test('a stop that comes too late is no failure', async () => {
  const room = openRoom()
  await room.share.startShare(request)
  vi.mocked(showToast).mockClear()
  // The answer's idle state is applied before the failure is thrown, so no local share is left by
  // the time the error is handled and no toast appears.
  const late = { success: false, state: idle, error: '当前不是你发起的屏幕共享' }
  room.trtc.stopScreenShare.mockResolvedValueOnce(late)
  await room.share.stopShare()
  expect(toasts()).toEqual([])
})

// The rejected `afterLocalStarted` makes the composable stop the engine with the reason
// `capture_failed` and throw the error on, which skips the success toast. The message is left in
// `lastStartError` because the toast is deferred.
test('a share that the server refuses is taken back', async () => {
  const room = openRoom({
    afterLocalStarted: () => Promise.reject(new Error('名额已满')),
    deferStartErrorToast: true,
  })
  await room.share.startShare(request)
  expect(room.trtc.stopScreenShare).toHaveBeenCalledOnce()
  expect(room.afterLocalStopped.mock.calls).toEqual([['capture_failed']])
  expect(room.share.lastStartError.value).toBe('名额已满')
  expect(room.share.startPending.value).toBe(false)
  expect(toasts()).toEqual([])
})

test('an error is told once, also when a start ends with it', async () => {
  const { share, push, trtc } = openRoom()
  const failed: ScreenShareState = { ...idle, phase: 'error', error: '屏幕共享启动超时' }
  // The error is pushed while the start is still pending, so the listener keeps quiet and only the
  // failing start shows it.
  trtc.startScreenShare.mockImplementationOnce(async () => ({
    ...push(starting, failed),
    success: false,
    error: failed.error,
  }))
  await share.startShare(request)
  // The same error with another camera list is no new failure; the pair pushed below is, since a
  // new start lies in between.
  push({ ...failed, remoteCameraUserIds: ['t_2'] })
  expect(toasts()).toEqual([failed.error])
  push(starting, failed)
  expect(toasts()).toEqual([failed.error, failed.error])
})

test('what the engine told meanwhile is newer than the first answer, which tells no old news', async () => {
  const overtaken = openRoom()
  overtaken.trtc.getScreenShareState.mockResolvedValue(idle)
  overtaken.push(others)
  // A timer fires after the waiting promise callbacks, so the first answer has been handled by now
  // and was dropped in favour of the pushed state.
  await delay()
  expect(overtaken.share.state.value.ownerUserId).toBe('t_2')

  openRoom({}, { ...idle, phase: 'error', error: '坏了' })
  await delay()
  expect(toasts()).toEqual([])
})

test('a share found running is shown only where the screen wants it', async () => {
  const [shown, closed] = [
    openRoom({}, sharing),
    openRoom({ keepInitialViewClosed: true, autoViewRemote: false }, sharing),
  ]
  await delay()
  expect([shown.share.viewOpen.value, closed.share.viewOpen.value]).toEqual([true, false])
  closed.push(idle, others)
  expect(closed.share.viewOpen.value).toBe(false)
  // The option covers just the first state, so an own share that begins later opens the view even
  // here.
  closed.push(idle, starting, { ...sharing, startedAt: 200 })
  expect(closed.share.viewOpen.value).toBe(true)
})

test('somebody who turns a camera on disturbs neither the view nor the open settings', async () => {
  const { share, push, trtc } = openRoom()
  push(starting, sharing)
  const shown = share.settings.value
  trtc.detachScreenShareView.mockClear()
  // The settings are an equal copy. They are compared field by field and the old object is kept,
  // which `toBe` checks by identity.
  push({ ...sharing, settings: { ...settings }, remoteCameraUserIds: ['t_2'] })
  expect(share.settings.value).toBe(shown)

  push(idle)
  trtc.detachScreenShareView.mockClear()
  // A share in a room of its own, which the engine's state doesn't tell of.
  share.reopenView()
  push({ ...idle, remoteCameraUserIds: ['t_2'] })
  expect(share.viewOpen.value).toBe(true)
  expect(trtc.detachScreenShareView).not.toHaveBeenCalled()
})

test('new settings are told once the engine has reached them', async () => {
  const { share, push } = openRoom({}, sharing)
  // Lets the running share arrive first; while the state is still idle, `updateSettings` would
  // return without asking the engine.
  await delay()
  await share.updateSettings(settings)
  push({ ...sharing, quality: { ...quality, phase: 'verifying' } })
  const asked = '屏享设置应用中，正在确认实际画质…'
  expect(toasts()).toEqual([asked])
  push({ ...sharing, quality }, { ...sharing, quality })
  expect(toasts()).toEqual([asked, '屏享设置已更新'])

  // Session 2 asked for 1440p and got 1080p, which warns once although it is pushed twice. Session
  // 3 keeps 1440p at 12 of 30 frames and stays silent, as no update is awaited any more.
  const less = { ...quality, session: 2, activeResolution: '1080p', fallback: true } as const
  push({ ...sharing, quality: less }, { ...sharing, quality: less })
  // The resolution is what was asked for; only the frame rate fell.
  push({ ...sharing, quality: { ...quality, session: 3, activeFps: 12, fallback: true } })
  expect(toasts().slice(2)).toEqual(['当前环境不支持 超清 2K，已自动回退到 高清 1080P'])
})

test.each([
  [{ canShare: false }, '当前没有屏幕共享权限'],
  [{}, '当前已有成员正在共享屏幕'],
  [{ allowStartWithRemoteOwner: true }, '没有找到可共享的窗口或显示器'],
])('the picker of a room with %o says why it stays closed', async (options, reason) => {
  const { share, push, trtc } = openRoom(options)
  trtc.getScreenCaptureSources.mockResolvedValue({ success: true, sources: [] })
  // Somebody shares in every row, so the first also shows that the missing permission is named
  // before the occupied room. The third passes both checks and fails on the empty source list.
  push(others)
  await share.openPicker()
  expect(toasts()).toEqual([reason])
  expect(share.pickerOpen.value).toBe(false)
})

test('a start says so when somebody else has begun since the picker was opened', async () => {
  const { share, push, trtc } = openRoom()
  // Makes `t_2` the owner, so the check at the beginning of `startShare` refuses before any engine
  // call.
  push(others)
  await share.startShare(request)
  expect(toasts()).toEqual(['当前已有成员正在共享屏幕'])
  expect(trtc.startScreenShare).not.toHaveBeenCalled()
})

test('macOS is asked to allow the recording of the screen', async () => {
  const bridge = installFakeAppBridge({ platform: 'darwin' })
  bridge.permission.getSystemAudioStatus.mockResolvedValue({ status: 'denied' })
  // Runs without a scope, so no clean-up is registered.
  const share = useScreenShare({ canShare: true })
  await share.openPicker()
  expect(toasts()).toEqual(['请先在系统设置中允许澄野录制屏幕'])
  expect(bridge.permission.openSystemAudioSettings).toHaveBeenCalledOnce()
  expect([share.pickerOpen.value, share.sourcesLoading.value]).toEqual([false, false])
})
