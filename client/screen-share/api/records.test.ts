/*
 * Checks how raw records and signals about screen shares are read when fields are missing, blank
 * or of another type. A listed share and a signalled one follow different rules: in the list an
 * unclear streaming flag stays null, while a signal means a running share unless the flag is
 * exactly false. Records that lack what identifies them are dropped, not filled up.
 */
import { expect, test } from 'vitest'
import {
  normalizeScreenShareSession,
  normalizeViewersPreview,
  readStreamingFlag,
  toActiveScreenShare,
} from './records'

test.each([
  [true, true],
  [1, true],
  ['1', true],
  [false, false],
  [0, false],
  ['0', false],
  ['true', null],
  ['', null],
  [null, null],
  [undefined, null],
])('whether a share runs, %o, is read as %o', (value, expected) => {
  expect(readStreamingFlag(value)).toBe(expected)
})

test('a listed share has a room and a sharer', () => {
  const share = { room_id: 5, im_user_id: 't_7' }
  // The room's number becomes text, and the missing uid becomes 0 without making the share
  // invalid.
  expect(toActiveScreenShare(share)).toMatchObject({ room_id: '5', uid: 0, is_streaming: null })
  expect(toActiveScreenShare({ ...share, im_user_id: ' ' })).toBeUndefined()
  expect(toActiveScreenShare({ ...share, room_id: null })).toBeUndefined()
})

test('of the first five viewers only those with a name are shown', () => {
  const named = Array.from({ length: 6 }, (_, index) => ({ name: ` 观众${index} ` }))
  // The blank name uses up one of the five places, so four of the six named viewers are left.
  const preview = normalizeViewersPreview({ total: '7', list: [{ name: ' ' }, ...named] })
  expect(preview?.total).toBe(7)
  expect(preview?.list.map(({ name }) => name)).toEqual(['观众0', '观众1', '观众2', '观众3'])
  expect(normalizeViewersPreview([])).toBeUndefined()
})

/**
 * A uid of 0 is accepted, while a blank text is not.
 */
const signal = { session_id: ' s ', uid: 0, status: 'active' }

test.each([
  [{}, { session_id: 's', uid: 0, is_streaming: true, thumbnail_url: null, viewers_count: 0 }],
  [{ is_streaming: 0 }, { is_streaming: true }],
  [
    { is_streaming: false, viewers_count: -2 },
    { is_streaming: false, viewers_count: 0 },
  ],
  [
    { room_id: ' 900 ', sub_room_id: ' ' },
    { room_id: '900', sub_room_id: undefined },
  ],
])('a signal with %o tells of a share with %o', (details, expected) => {
  expect(normalizeScreenShareSession({ ...signal, ...details })).toMatchObject(expected)
})

test.each([
  [{ ...signal, status: 'ended' }],
  [{ ...signal, session_id: 5 }],
  [{ ...signal, uid: ' ' }],
  [[signal]],
  [null],
])('%o is no share', (value) => expect(normalizeScreenShareSession(value)).toBeNull())
