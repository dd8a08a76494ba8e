import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { eventually } from '@/standins/eventually'
import { handleTrtcConnectionEvent, onVoiceRoomConnectionEvent } from './connection'
import { leaveVoiceRoom } from './leaveVoiceRoom'
import { setCurrentVoiceRoomSession } from './state'
import { voiceRoom } from './testing/voiceRoom'

vi.mock('./leaveVoiceRoom')

const ended = (data: object) => ({ type: 'roomDisconnected', data: { state: {}, ...data } })
const forced = (reason: string) => ({ type: 'forcedLeave', reason })

test.each([
  [{ type: 'connectionLost' }, { type: 'connectionLost' }],
  [{ type: 'connectionRecovered' }, { type: 'connectionRecovered' }],
  [{ type: 'connectionLostTimeout' }, forced('timeout')],
  [ended({ expected: false, reason: 1 }), forced('disconnected')],
  [ended({ expected: true, reason: 1 }), undefined],
  [ended({ expected: false, reason: '1' }), undefined],
  [{ type: 'roomConnected' }, undefined],
])('the engine’s %j tells the room’s screen %j', async (event, told) => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
  const bridge = installFakeAppBridge({
    window: { closeFloating: () => Promise.reject(new Error('no window')) },
  })
  const listener = vi.fn()
  const remove = onVoiceRoomConnectionEvent(listener)
  handleTrtcConnectionEvent(event)
  setCurrentVoiceRoomSession(voiceRoom())
  handleTrtcConnectionEvent(event)
  handleTrtcConnectionEvent(event)
  await eventually(() => {
    const [first] = listener.mock.calls
    expect(first).toEqual(told && [{ ...told, roomId: 900 }])
  })
  const isForced = told?.type === 'forcedLeave'
  expect(vi.mocked(leaveVoiceRoom).mock.calls).toEqual(isForced ? [[{ skipLeaveMic: true }]] : [])
  expect(bridge.window.closeFloating).toHaveBeenCalledTimes(Number(isForced))
  remove()
})
