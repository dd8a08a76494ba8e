/*
 * Fixes the rules by which differently written ids count as one user. The tables cover the usual
 * form, the numeric uid, comparison, rewriting after a reference id and the notice account. The
 * last tests cover which field of a record wins and how mention lists are cleaned and matched.
 */
import { expect, test } from 'vitest'
import {
  imUserIdOf,
  imUserIdVariants,
  isAtMentioned,
  isSameImUser,
  isSystemNoticeAccount,
  memberImUserId,
  normalizeAtUserList,
  normalizeImUserId,
  parseImNumericUid,
  toImUserIdLike,
} from './ids'

test.each([
  // given, usual form, uid
  ['T_00012', 't_00012', 12],
  [12, 't_12', 12],
  [' 12 ', 't_12', 12],
  ['dev_t_12', 'dev_t_12', 12],
  ['staging_cn_12', 'staging_cn_12', 12],
  ['t_0', 't_0', null],
  ['live_t_12', 'live_t_12', null],
  ['abc', 'abc', null],
  [null, '', null],
])('%o is %o with uid %o', (id, normal, uid) => {
  expect(normalizeImUserId(id)).toBe(normal)
  expect(parseImNumericUid(id)).toBe(uid)
})

test('a user is known under every form of the id', () => {
  expect(imUserIdVariants('12')).toEqual(['12', 't_12'])
  expect(imUserIdVariants('dev_t_12')).toEqual(['dev_t_12', '12', 't_12'])
  expect(imUserIdVariants('')).toEqual([])
})

// '0' and 't_0' have no uid but share the usual form, so they match; two empty ids name nobody and
// don't.
test.each([
  ['dev_t_12', 12, true],
  ['T_12', '12', true],
  ['abc', 'ABC', false],
  ['0', 't_0', true],
  ['', '', false],
])('%o and %o name one user: %o', (one, other, same) => {
  expect(isSameImUser(one, other)).toBe(same)
})

// The environment prefix comes from the reference alone, in lower case, and falls back to 't_'. An
// id without a uid stays as it is, and the notice account ignores the reference.
test.each([
  ['12', 'staging_cn_t_7', 'staging_cn_t_12'],
  ['t_12', 'DEV_5', 'dev_12'],
  ['t_12', '', 't_12'],
  ['dev_t_12', 't_7', 't_12'],
  ['abc', 'dev_t_7', 'abc'],
  ['dev_9000002', 'dev_t_7', 't_9000002'],
])('%o beside %o is written %o', (id, reference, written) => {
  expect(toImUserIdLike(id, reference)).toBe(written)
})

test.each([
  ['System_Notice', true],
  [9000002, true],
  ['staging_t_9000002', true],
  ['9000003', false],
  ['', false],
])('%o is the notice account: %o', (id, isNotice) => {
  expect(isSystemNoticeAccount(id)).toBe(isNotice)
})

// A blank im_user_id normalizes to nothing, so the uid 9 steps in as 't_9'.
test('the id of a record comes from its messaging id, then from its uid', () => {
  expect(imUserIdOf({ im_user_id: null, im_uid: 'T_5', uid: 9 })).toBe('t_5')
  expect(imUserIdOf({ im_user_id: ' ', uid: 9 })).toBe('t_9')
  expect(memberImUserId({ id: '@tim#system', uid: 9 })).toBe('@TIM#SYSTEM')
  expect(memberImUserId({ id: 9, imUid: 'dev_t_9' })).toBe('dev_t_9')
})

// A list left empty after cleaning becomes undefined, and the system id mentions everybody, even
// when no own ids are given.
test('mention lists', () => {
  expect(normalizeAtUserList(['@tim#system', ' 5 ', ''])).toEqual(['@TIM#SYSTEM', 't_5'])
  expect(normalizeAtUserList([' '])).toBeUndefined()
  expect(isAtMentioned(['@tim#system'], [])).toBe(true)
  expect(isAtMentioned(['dev_t_5'], [7, 5])).toBe(true)
  expect(isAtMentioned(['t_5'], [7])).toBe(false)
  expect(isAtMentioned([], ['t_5'])).toBe(false)
})
