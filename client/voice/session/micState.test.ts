import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { normalizeMicState } from '@/client/core/api/voiceRecords'
import { isSelfOnMic } from './micState'
import { setCurrentVoiceRoomSession } from './state'

beforeEach(() => {
  setActivePinia(createPinia())
  setCurrentVoiceRoomSession({
    kind: 'voice',
    target: { id: '31', roomId: 900 },
    roomInfo: {},
    joinResult: { user_id: 'dev_t_7' },
    imGroupId: 'g',
    micState: null,
    floatingMembers: [],
  })
})

test.each([
  [{ on_mic: [{ im_user_id: 't_7' }] }, true],
  [{ on_mic: [{ uid: 7 }] }, true],
  [{ on_mic: [{ uid: 8 }], self_on_mic: '1' }, true],
  [{ on_mic: [{ uid: 8 }] }, false],
  [{ on_mic: [], self_on_mic: 1 }, false],
])('with %j the user sits on a seat: %s', (state, isSeated) => {
  expect(isSelfOnMic(normalizeMicState(state))).toBe(isSeated)
})
