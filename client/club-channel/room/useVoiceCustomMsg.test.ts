import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { normalizeMicState } from '@/client/core/api/voiceRecords'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { sendGroupCustomMessage } from '@/client/core/im/client'
import { ImEventType } from '@/client/core/im/vocabulary'
import { usePreferences } from '@/client/core/preferences/preferences'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { setCurrentVoiceRoomSession } from '@/client/voice/session/state'
import { voiceRoom } from '@/client/voice/session/testing/voiceRoom'
import { useVoiceCustomMsg } from './useVoiceCustomMsg'

vi.mock('@/client/core/im/client')

let scope = effectScope()
beforeEach(() => {
  vi.useFakeTimers()
  vi.mocked(sendGroupCustomMessage).mockReset().mockResolvedValue()
  setActivePinia(createPinia())
  scope = effectScope()
})
afterEach(() => scope.stop())

function openRoom({ seated = false } = {}) {
  const bridge = installFakeAppBridge()
  const selfOnMic = ref(seated)
  const room = { group: 'g1' }
  const onSeatChange = vi.fn()
  const options = { selfOnMic, getImGroupId: () => room.group, onSeatChange }
  const seatAudio = scope.run(() => useVoiceCustomMsg(options)) as ReturnType<
    typeof useVoiceCustomMsg
  >
  const receive = (signal: object, changes: object = {}) => {
    const payload = { data: JSON.stringify({ type: 'voice_seat_audio', ...signal }) }
    const message = { type: 'TIMCustomElem', payload, from: 't_7', groupID: 'g1', ...changes }
    bridge.emit('im', 'onEvent', { type: ImEventType.MESSAGE_RECEIVED, data: [message] })
  }
  const sit = async (isSeated: boolean) => {
    selfOnMic.value = isSeated
    await nextTick()
  }
  const member = { id: '7', uid: 7 } as RoomMemberView
  return { ...seatAudio, bridge, room, onSeatChange, receive, sit, member }
}

const sent = () =>
  vi
    .mocked(sendGroupCustomMessage)
    .mock.calls.splice(0)
    .map(([group, text]) => ({ group, ...JSON.parse(text) }))
const state = { type: 'voice_seat_audio', group: 'g1', mic: true, speaker: true }

test('who sits down tells it once settled, and who stands up at once', async () => {
  const { sit } = openRoom()
  await sit(true)
  vi.advanceTimersByTime(299)
  expect(sent()).toEqual([])
  vi.advanceTimersByTime(1)
  expect(sent()).toEqual([{ ...state, seat: 'join' }])
  await sit(false)
  expect(sent()).toEqual([{ ...state, seat: 'leave' }])
})

test('quick changes of the own microphone are one message, and none off the seat', async () => {
  const { sit } = openRoom({ seated: true })
  const toggle = async (...states: boolean[]) => {
    for (const micEnabled of states) {
      usePreferences().patch({ voice: { micEnabled } })
      await nextTick()
    }
    vi.advanceTimersByTime(50)
  }
  await toggle(false, true, false)
  expect(sent()).toEqual([{ ...state, mic: false }])
  await sit(false)
  sent()
  await toggle(true)
  expect(sent()).toEqual([])
})

test('a newcomer learns how those who sit can be heard', () => {
  const { receive, onSeatChange } = openRoom({ seated: true })
  receive({ seat: 'join' })
  expect(onSeatChange).toHaveBeenCalledOnce()
  vi.advanceTimersByTime(200)
  expect(sent()).toEqual([state])
})

test('whoever sits in silence tells it to all together who come to listen within seconds', async () => {
  const { receive } = openRoom({ seated: true })
  const micState = normalizeMicState({ on_mic: [{ uid: 1 }], self_on_mic: 1 })
  setCurrentVoiceRoomSession(voiceRoom({ imGroupId: 'g1', micState }))
  const ask = (times: number) => {
    for (let time = 0; time < times; time++) receive({})
    vi.advanceTimersByTime(5000)
    return sent()
  }
  expect(ask(1)).toEqual([])
  usePreferences().patch({ voice: { micEnabled: false } })
  await nextTick()
  vi.advanceTimersByTime(50)
  sent()
  expect(ask(1)).toEqual([{ ...state, mic: false }])
  expect(ask(50)).toHaveLength(2)
})

test('what waits for one room isn’t told in the next', async () => {
  const { sit, reset, room } = openRoom()
  await sit(true)
  reset()
  room.group = 'g2'
  vi.advanceTimersByTime(1000)
  expect(sent()).toEqual([])
})

test.each([
  [{}, {}, [false, false]],
  [{ mic: 'false', speaker: 'false' }, {}, [false, false]],
  [{ mic: false, speaker: false }, {}, [true, true]],
  [{ speaker: false, uid: 't_7' }, {}, [false, true]],
  [{ mic: false, speaker: false, uid: 't_8' }, {}, [false, false]],
  [{ mic: false, speaker: false }, { groupID: 'g2' }, [false, false]],
  [{ mic: false, speaker: false }, { isSelf: true }, [false, false]],
])('after %o with %o microphone and speaker are off: %o', (signal, changes, off) => {
  const { receive, member, isRemoteMicMuted, isRemoteSpeakerMuted } = openRoom()
  receive(signal, changes)
  expect([isRemoteMicMuted(member), isRemoteSpeakerMuted(member)]).toEqual(off)
})
