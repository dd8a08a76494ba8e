// @vitest-environment happy-dom
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import type { CommandResult } from '@/shared/ipc/AppIpc'
import { idleScreenShareState } from '@/shared/trtc/idleState'
import RoomScreenSharePanel from './RoomScreenSharePanel.vue'

// Mounts the panel against a fake bridge whose answers the test controls, then checks which
// pictures it asks the engine for and what it tells the user. Retries run on fake timers, so a
// test must advance the clock to see them.
enableAutoUnmount(afterEach)
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The default answer to every attach request. A test that needs a picture must call `answerBy`
 * first.
 */
const ended = { success: false, error: '远端屏享已结束' }
const sharing = { ...idleScreenShareState, phase: 'sharing' as const, ownerUserId: 't_1' }

function open(props: Partial<InstanceType<typeof RoomScreenSharePanel>['$props']> = {}) {
  let answer = (_userId: string): Promise<CommandResult> => Promise.resolve(ended)
  // The arrow looks `answer` up at the time of the call, so `answerBy` also works on a panel that
  // is already mounted. Requests already made keep their old answer.
  const bridge = installFakeAppBridge({
    trtc: { attachScreenShareView: ({ userId }) => answer(userId) },
  })
  const panel = mount(RoomScreenSharePanel, {
    props: { state: sharing, remoteUserId: 't_1', ...props },
    global: { plugins: [createPinia()] },
    attachTo: document.body,
  })
  return {
    bridge,
    panel,
    answerBy(next: typeof answer) {
      answer = next
    },
    // One entry per request in order, retries included. A request for stream type 0 gets a suffix,
    // as in `t_1 camera`.
    attached: () =>
      bridge.trtc.attachScreenShareView.mock.calls.map(
        ([{ userId, streamType }]) => `${userId}${streamType === 0 ? ' camera' : ''}`,
      ),
    // Matches the text or the aria-label. A button that is not there is skipped silently, so the
    // assertion after the press has to prove that it worked.
    press: (name: string) =>
      panel
        .findAll('button')
        .find((button) => button.text() === name || button.attributes('aria-label') === name)
        ?.trigger('click'),
  }
}

test('a picture that stays away is asked for three times, and again when the user wants it', async () => {
  const { panel, attached, answerBy, press } = open()
  // By 1599 ms two requests have failed and the third is still to come, so the panel says that it
  // is loading and not that it failed.
  await vi.advanceTimersByTimeAsync(1599)
  expect(attached()).toEqual(['t_1', 't_1'])
  expect(panel.text()).toContain('正在加载共享画面…')
  await vi.advanceTimersByTimeAsync(5000)
  // The third failure is the last: the rest of the five seconds brings no fourth request, and the
  // engine's own error text is shown.
  expect(attached()).toHaveLength(3)
  expect(panel.text()).toContain('远端屏享已结束')

  answerBy(async () => ({ success: true }))
  await press('重新加载')
  await vi.advanceTimersByTimeAsync(0)
  expect(attached()).toHaveLength(4)
  expect(panel.text()).not.toContain('远端屏享已结束')
  expect(panel.text()).not.toContain('正在加载共享画面…')
})

test('an answer about the sharer before says nothing of the new one', async () => {
  const { panel, answerBy, attached } = open()
  let answerFirst = (_answer: CommandResult) => {}
  // The request for `t_1` waits for `answerFirst`, and the one for `t_2` stays open for good. The
  // loading text can therefore go away only if the old answer is wrongly taken for the new
  // sharer's.
  answerBy((userId) =>
    userId === 't_1'
      ? new Promise((resolve) => {
          answerFirst = resolve
        })
      : new Promise(() => {}),
  )
  await vi.advanceTimersByTimeAsync(0)
  await panel.setProps({ remoteUserId: 't_2' })
  answerFirst({ success: true })
  await vi.advanceTimersByTimeAsync(5000)
  expect(panel.text()).toContain('正在加载共享画面…')
  // An unanswered request is not repeated, however long it takes; retries follow failures.
  expect(attached()).toEqual(['t_1', 't_2'])
})

test('a change of somebody else’s camera leaves the picture alone', async () => {
  const { panel, answerBy, attached, bridge } = open({ pip: true })
  answerBy(async (userId) => ({ success: userId === 't_1' }))
  await vi.advanceTimersByTimeAsync(0)
  // Forgets any detaching done while mounting, so that the check at the end covers the two camera
  // changes alone.
  bridge.trtc.detachScreenShareView.mockClear()
  await panel.setProps({ state: { ...sharing, remoteCameraUserIds: ['t_2'] } })
  // Only now does the watched sharer turn a camera on. The camera is added beside the screen,
  // which is not requested a second time.
  await panel.setProps({ state: { ...sharing, remoteCameraUserIds: ['t_2', 't_1'] } })
  await vi.advanceTimersByTimeAsync(0)
  expect(attached()).toEqual(['t_1', 't_1 camera'])
  expect(bridge.trtc.detachScreenShareView).not.toHaveBeenCalled()
})

test('an own share that begins beside the watched one takes neither picture away', async () => {
  const state = { ...sharing, remoteCameraUserIds: ['t_1'] }
  const { panel, answerBy, attached } = open({ pip: true, state })
  answerBy(async () => ({ success: true }))
  await vi.advanceTimersByTimeAsync(0)
  // The same remote sharer stays on show while the state turns local. Both the screen and the
  // camera are requested again, so that neither is lost.
  await panel.setProps({ state: { ...state, local: true, startedAt: 1 } })
  await vi.advanceTimersByTimeAsync(0)
  expect(attached()).toEqual(['t_1', 't_1 camera', 't_1', 't_1 camera'])
})

test('the small window has the picture until it closes', async () => {
  const { panel, answerBy, attached, bridge } = open()
  await vi.advanceTimersByTimeAsync(0)
  await panel.setProps({ popupActive: true })
  // The first request failed, yet no retry follows while the small window is open, or the panel
  // would take the picture from it.
  await vi.advanceTimersByTimeAsync(5000)
  expect(attached()).toHaveLength(1)
  expect(panel.text()).toContain('分享已弹出到独立小窗')

  answerBy(async () => ({ success: true }))
  await panel.setProps({ popupActive: false })
  await vi.advanceTimersByTimeAsync(0)
  // Closing the small window makes the panel ask for the picture again by itself.
  expect(attached()).toHaveLength(2)

  await panel.setProps({ popupActive: true })
  panel.unmount()
  // The small window still needs the room, so the panel must not clear the view target when it
  // goes. Without a small window it does, as the next test shows.
  expect(bridge.trtc.setScreenShareViewTarget).not.toHaveBeenCalled()
})

// The last column is how often the view target is set on unmount: once for a watched share, not at
// all for the own one, where there is no remote room to leave.
test.each([
  ['a watched share', { remoteUserId: 't_1' }, 1],
  ['the own share', { remoteUserId: '', state: { ...sharing, local: true } }, 0],
])('the engine leaves the room of %s with the panel', async (_name, props, times) => {
  const { panel, bridge } = open(props)
  panel.unmount()
  expect(bridge.trtc.setScreenShareViewTarget).toHaveBeenCalledTimes(times)
})

// 75 seconds read as 1 × 60 + 15, so 01:15. Exactly 60 already takes the danger colour, and 0
// replaces the clock with a closing notice.
test.each([
  [75, '即将结束 01:15', 'text-warning'],
  [60, '即将结束 01:00', 'text-danger'],
  [0, '屏享即将关闭', 'text-danger'],
])('%d seconds before the end it says "%s"', (expireCountdown, text, colour) => {
  const { panel } = open({ expireCountdown })
  expect(panel.get('header').text()).toContain(text)
  expect(panel.find(`header .${colour}`).text()).toBe(text)
})

test('each sharer’s volume starts at its full height, and stays as it is set', async () => {
  const { panel, bridge } = open()
  const slider = () => panel.get('[role=slider]')
  // Home moves a slider to its minimum, here 0.
  await slider().trigger('keydown', { key: 'Home' })
  expect(bridge.trtc.setScreenShareAudioVolume.mock.calls).toEqual([['t_1', 0]])
  expect(slider().attributes('aria-valuenow')).toBe('0')
  await panel.setProps({ remoteUserId: 't_2' })
  // The volume set for `t_1` must not carry over to `t_2`.
  expect(slider().attributes('aria-valuenow')).toBe('100')
  await panel.setProps({ remoteUserId: 't_1' })
  expect(slider().attributes('aria-valuenow')).toBe('0')
  // Switching between sharers restores the slider from memory and sends the engine nothing; the
  // one call is from the key press.
  expect(bridge.trtc.setScreenShareAudioVolume).toHaveBeenCalledTimes(1)
})
