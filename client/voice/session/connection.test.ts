// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { getAuthToken } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useImStore } from '@/client/core/im/store'
import { isUnlisted } from '@/client/im/signals/senderRules'
import { wasAway } from './absence'
import { handleTrtcConnectionEvent, onVoiceRoomConnectionEvent } from './connection'
import { leaveVoiceRoom } from './leaveVoiceRoom'
import { leaveUnheldRoom } from './quitRoom'
import { setCurrentVoiceRoomSession } from './state'
import { auditionRoom, orderRoom, voiceRoom } from './testing/voiceRoom'

vi.mock('./absence')
vi.mock('./leaveVoiceRoom')
vi.mock('./quitRoom')
vi.mock('@/client/im/signals/senderRules')
vi.mock('@/client/core/http/request')
vi.mock('@/client/core/http/toast')

const ended = (data: object) => ({ type: 'roomDisconnected', data: { state: {}, ...data } })

let bridge: ReturnType<typeof installFakeAppBridge>
beforeEach(() => {
  vi.clearAllMocks()
  vi.spyOn(document, 'hasFocus').mockReturnValue(false)
  setActivePinia(createPinia())
  // The server may take long, and the session ends at once.
  vi.mocked(leaveVoiceRoom).mockImplementation(() => {
    setCurrentVoiceRoomSession(null)
    return new Promise(() => {})
  })
  vi.mocked(isUnlisted).mockResolvedValue(false)
  bridge = installFakeAppBridge({
    window: { closeFloating: () => Promise.reject(new Error('no window')) },
  })
})

test.each([
  [{ type: 'connectionLost' }, undefined, ['语音连接已中断，正在重连…']],
  [{ type: 'connectionRecovered' }, undefined, ['语音连接已恢复']],
  [{ type: 'connectionLostTimeout' }, 'timeout', []],
  [ended({ expected: false, reason: 1 }), 'disconnected', []],
  [ended({ expected: true, reason: 1 }), undefined, []],
  [ended({ expected: false, reason: '1' }), undefined, []],
  [{ type: 'roomConnected' }, undefined, []],
])('the engine’s %j ends the stay: %s, and says %j', (event, reason, notices) => {
  const listener = vi.fn(() => true)
  const remove = onVoiceRoomConnectionEvent(listener)
  handleTrtcConnectionEvent(event)
  expect(listener).not.toHaveBeenCalled()
  setCurrentVoiceRoomSession(voiceRoom())
  handleTrtcConnectionEvent(event)
  const told = reason ? [[expect.objectContaining({ roomId: 900, reason })]] : []
  expect(listener.mock.calls).toEqual(told)
  expect(vi.mocked(showToast).mock.calls.map(([text]) => text)).toEqual(notices)
  remove()
})

test.each([
  [voiceRoom(), '连接超时，已离开频道'],
  [orderRoom, '连接超时，已离开订单房'],
  [auditionRoom, '连接超时，已离开试音房'],
])('a lost room says by itself that it is gone, unless its screen does', (session, notice) => {
  const remove = onVoiceRoomConnectionEvent(() => false)
  setCurrentVoiceRoomSession(session)
  handleTrtcConnectionEvent({ type: 'connectionLostTimeout' })
  handleTrtcConnectionEvent(ended({ expected: false, reason: 1 }))
  expect(vi.mocked(showToast).mock.calls).toEqual([[notice, 'warning']])
  expect(bridge.window.showNotification.mock.calls).toEqual([['语音房', notice]])
  expect(vi.mocked(leaveVoiceRoom).mock.calls).toEqual([[{ skipLeaveMic: true }]])
  expect(bridge.window.closeFloating).toHaveBeenCalledTimes(1)
  remove()
})

test.each([
  ['twice', [true, true], ['已离开频道']],
  ['only at first', [true, false], []],
  ['only by a refusal', [new Error('不在房间内')], []],
])('whom the list lacks %s once the line is back: told %j', async (_case, answers, notices) => {
  vi.useFakeTimers()
  for (const answer of answers) {
    vi.mocked(isUnlisted).mockImplementationOnce(async () => {
      if (answer instanceof Error) throw answer
      return answer
    })
  }
  setCurrentVoiceRoomSession(voiceRoom())
  handleTrtcConnectionEvent({ type: 'connectionRecovered' })
  await vi.advanceTimersByTimeAsync(2000)
  const [, ...told] = vi.mocked(showToast).mock.calls.map(([notice]) => notice)
  expect(told).toEqual(notices)
  vi.useRealTimers()
})

test.each([
  ['goes on', 'another token', 0],
  ['does not go on', 'token', 1],
])('who lost his room while he was away, and %s on another computer', async (_, token, leaves) => {
  vi.useFakeTimers()
  vi.mocked(getAuthToken).mockReturnValue(token).mockReturnValueOnce('token')
  vi.mocked(wasAway).mockReturnValueOnce(true)
  setCurrentVoiceRoomSession(voiceRoom())
  handleTrtcConnectionEvent(ended({ expected: false, reason: 1 }))
  expect(leaveVoiceRoom).toHaveBeenCalledWith({ skipLeaveMic: true, onlyHere: true })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(leaveUnheldRoom).not.toHaveBeenCalled()
  useImStore().applyConnection({ status: 'online' })
  await vi.advanceTimersByTimeAsync(5000)
  expect(leaveUnheldRoom).toHaveBeenCalledTimes(leaves)
  vi.useRealTimers()
})
