// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { showToast } from '@/client/core/http/toast'
import { isUnlisted } from '@/client/im/signals/senderRules'
import { wasAway } from './absence'
import { handleTrtcConnectionEvent, onVoiceRoomConnectionEvent } from './connection'
import { leaveVoiceRoom } from './leaveVoiceRoom'
import { setCurrentVoiceRoomSession } from './state'
import { auditionRoom, orderRoom, voiceRoom } from './testing/voiceRoom'

vi.mock('./absence')
vi.mock('./leaveVoiceRoom')
vi.mock('@/client/im/signals/senderRules')
vi.mock('@/client/core/http/request')
vi.mock('@/client/core/http/toast')

const ended = (data: object) => ({ type: 'roomDisconnected', data: { state: {}, ...data } })
const forced = (reason: string) => expect.objectContaining({ type: 'forcedLeave', reason })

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
  [{ type: 'connectionLost' }, { type: 'connectionLost', roomId: 900 }],
  [{ type: 'connectionRecovered' }, { type: 'connectionRecovered', roomId: 900 }],
  [{ type: 'connectionLostTimeout' }, forced('timeout')],
  [ended({ expected: false, reason: 1 }), forced('disconnected')],
  [ended({ expected: true, reason: 1 }), undefined],
  [ended({ expected: false, reason: '1' }), undefined],
  [{ type: 'roomConnected' }, undefined],
])('the engine’s %j tells the room’s screen %j', (event, told) => {
  const listener = vi.fn()
  const remove = onVoiceRoomConnectionEvent(listener)
  handleTrtcConnectionEvent(event)
  expect(listener).not.toHaveBeenCalled()
  setCurrentVoiceRoomSession(voiceRoom())
  handleTrtcConnectionEvent(event)
  expect(listener.mock.calls).toEqual(told ? [[told]] : [])
  expect(showToast).not.toHaveBeenCalled()
  remove()
})

test.each([
  [voiceRoom(), ['连接超时，已离开频道']],
  [orderRoom, ['连接超时，已离开订单房']],
  [auditionRoom, []],
])('a lost room without a screen says by itself that it is gone', (session, notices) => {
  setCurrentVoiceRoomSession(session)
  handleTrtcConnectionEvent({ type: 'connectionLostTimeout' })
  handleTrtcConnectionEvent(ended({ expected: false, reason: 1 }))
  expect(vi.mocked(showToast).mock.calls).toEqual(notices.map((notice) => [notice, 'warning']))
  const notified = bridge.window.showNotification.mock.calls
  expect(notified).toEqual(notices.map((notice) => ['语音房', notice]))
  expect(vi.mocked(leaveVoiceRoom).mock.calls).toEqual([[{ skipLeaveMic: true }]])
  expect(bridge.window.closeFloating).toHaveBeenCalledTimes(1)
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
  expect(vi.mocked(showToast).mock.calls.map(([notice]) => notice)).toEqual(notices)
  vi.useRealTimers()
})

test('who is put out after an absence may be in the room on another computer', () => {
  vi.mocked(wasAway).mockReturnValueOnce(true)
  setCurrentVoiceRoomSession(voiceRoom())
  handleTrtcConnectionEvent(ended({ expected: false, reason: 1 }))
  expect(leaveVoiceRoom).toHaveBeenCalledWith({ skipLeaveMic: true, onlyHere: true })
})
