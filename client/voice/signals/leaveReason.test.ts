// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { clearSelfLeaveIntentUnlessRoom, markSelfLeaveIntent } from '../session/selfIntent'
import {
  classifyLeaveReason,
  isSelfLeaveEnvelope,
  leaveNoticeText,
  noteServerTime,
} from './leaveReason'

afterEach(() => vi.useRealTimers())

const classify = (data: Record<string, unknown>, hasActiveSessionInRoom = true) =>
  classifyLeaveReason({ roomId: 900, data, hasActiveSessionInRoom })

test.each([
  [{ reason: 'leave' }, 'ignore'],
  [{ reason: 'quit', is_kick: 1 }, 'ignore'],
  [{ reason: ' Kicked ' }, 'kick'],
  [{ reason: '', leave_reason: 'removed', is_kick: '' }, 'kick'],
  [{ reason: 'kick', is_kick: 0 }, 'ignore'],
  [{ kicked: '1' }, 'kick'],
  [{ is_kick: true }, 'kick'],
  [{ kicked: 'no', reason: 'ban' }, 'kick'],
  [{ reason: 'trtc', is_kick: 0 }, 'sync_leave'],
  [{ reason: 'offline' }, 'sync_leave'],
  [{}, 'ignore'],
])('a leave with %j means %s', (data, meaning) => {
  expect(classify(data)).toBe(meaning)
})

test('a lost connection matters only to the room that the user is in', () => {
  expect(classify({ reason: 'trtc' }, false)).toBe('ignore')
  expect(leaveNoticeText({ leave_type: 'OFFLINE' })).toBe('连接已断开，已离开频道')
  expect(leaveNoticeText({ reason: 'kick' })).toBeUndefined()
})

test('for 8 s after leaving a room, signals about it say nothing new', () => {
  vi.useFakeTimers()
  markSelfLeaveIntent(900)
  clearSelfLeaveIntentUnlessRoom(900)
  vi.advanceTimersByTime(8000)
  expect(classify({ is_kick: 1 })).toBe('ignore')
  vi.advanceTimersByTime(1)
  expect(classify({ is_kick: 1 })).toBe('kick')

  markSelfLeaveIntent(900)
  clearSelfLeaveIntentUnlessRoom(901)
  expect(classify({ is_kick: 1 })).toBe('kick')
})

test('a kick that is delivered once more ends no later stay', () => {
  const kick = (ts?: number) =>
    classifyLeaveReason({ roomId: 900, data: { is_kick: 1 }, ts, hasActiveSessionInRoom: true })
  const tell = (sender: string, ts: number) =>
    noteServerTime({ event: 'mic_update', data: {}, sender, ts })
  tell('administrator', 5000)
  tell('t_5', 9_000_000)
  expect([4939, 4940, 5001, undefined].map(kick)).toEqual(['ignore', 'kick', 'kick', 'kick'])
})

test.each([
  [{ uid: 7 }, true],
  [{ target_uid: 8, im_uid: 'dev_t_7' }, true],
  [{ uid: 8, im_user_id: 't_8' }, false],
  [{}, false],
])('%j names the user: %s', (data, isSelf) => {
  expect(isSelfLeaveEnvelope({ data }, 7, 't_7')).toBe(isSelf)
})
