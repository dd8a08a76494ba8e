import { expect, test } from 'vitest'
import {
  isHostMicMode,
  micModeToApi,
  normalizeMicApplyEntry,
  normalizeMicMode,
  normalizeMicState,
  normalizeRoomMember,
  staffTagsOf,
} from './voiceRecords'

test.each([
  [{ nickname: 'x' }, undefined],
  [
    { uid: 0, is_dev: 1 },
    { uid: 0, is_dev: false, member_level: null, appearance: null },
  ],
  [
    { uid: '5', nickname: ' 鹿 ', is_dev: true, member_level: 9 },
    { uid: '5', nickname: ' 鹿 ', is_dev: true, member_level: 9 },
  ],
  [{ uid: 5, nickname: 666 }, { nickname: '666' }],
  [
    { uid: 5, avatar_frame_static: ' ', appearance: { avatar_frame_static: 'f.png', skin_id: 4 } },
    { avatar_frame_static: 'f.png', avatar_frame_id: null, appearance: { skin_id: null } },
  ],
])('the room member %o is %o', (value, member) => {
  if (member) expect(normalizeRoomMember(value)).toMatchObject(member)
  else expect(normalizeRoomMember(value)).toBeUndefined()
})

test.each([[[]], [null], [7], [{ on_mic: 'x' }]])('the mic state %o has no seats', (value) =>
  expect(normalizeMicState(value)).toEqual({ on_mic: [] }),
)

test('a seat without a uid stays, one that is no record goes', () => {
  const state = normalizeMicState({ mode: 'host', max_mic: '8', on_mic: [{ position: 1 }, 5] })
  expect(state).toMatchObject({ mode: 'host', max_mic: '8', on_mic: [{ uid: '', role: null }] })
  expect(state.on_mic).toHaveLength(1)
})

test.each([
  [12, { uid: 12 }],
  ['12', { uid: '12' }],
  [
    { user_id: 3, name: '鹿' },
    { uid: 3, nickname: '鹿', member_level: null },
  ],
  [{ nickname: '鹿' }, undefined],
  [' ', undefined],
])('the mic application %o is %o', (value, entry) =>
  expect(normalizeMicApplyEntry(value)).toEqual(entry),
)

test.each([
  [{ staff_tags: [' 客服 ', 5, ''] }, ['客服']],
  [{ staffTags: [''], staff_tags: ['x'] }, undefined],
  [{ staffTags: '客服' }, undefined],
])('the staff tags of %o are %o', (record, tags) => expect(staffTagsOf(record)).toEqual(tags))

test.each([
  ['chairman', 'host', 3],
  [' host ', 'host', 3],
  ['queue', 'free', 2],
  [undefined, 'free', 2],
])('the mic mode %o is %s, sent as %d', (value, mode, number) => {
  expect(normalizeMicMode(value)).toBe(mode)
  expect(isHostMicMode(value)).toBe(mode === 'host')
  expect(micModeToApi(normalizeMicMode(value))).toBe(number)
})
