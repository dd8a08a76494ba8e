import { expect, test } from 'vitest'
import { normalizeListResult } from './listResult'
import {
  auditErrorText,
  auditStatusBadge,
  isAuditPassed,
  joinHobbyIds,
  normalizeRankTitle,
  normalizeUserInfo,
  normalizeUserSearchItem,
  normalizeVipInfo,
  parseHobbyIds,
  toIdCsv,
} from './userRecords'

test.each([
  [[1, 2], { total: 2, list: [1, 2] }],
  [
    { total: '7', list: [1] },
    { total: 7, list: [1] },
  ],
  [
    { total: 0, list: [1, 2] },
    { total: 2, list: [1, 2] },
  ],
  [{ total: 3 }, { total: 3, list: [] }],
  [null, { total: 0, list: [] }],
  ['word', { total: 0, list: [] }],
])('the list result of %o is %o', (answer, result) =>
  expect(normalizeListResult(answer)).toEqual(result),
)

test.each([
  [{ icon: ' ', name: '' }, undefined],
  [['x'], undefined],
  [
    { name: ' 榜一 ', rank_no: '1' },
    { name: '榜一', icon: '', rank_no: 1, title_key: '', board: '' },
  ],
])('the rank title of %o is %o', (value, title) => expect(normalizeRankTitle(value)).toEqual(title))

test.each([
  [
    { id: '3', bigIcon: 'b' },
    { id: 3, icon: '', big_icon: 'b' },
  ],
  [
    { id: 3, icon: 'a', next_exp: 'x', nextExp: 9 },
    { id: 3, icon: 'a', next_exp: 9 },
  ],
])('the VIP record of %o holds %o', (value, vip) =>
  expect(normalizeVipInfo(value)).toMatchObject(vip),
)

test.each([{ id: 'x', icon: 'a' }, { id: 3 }, null])('%o is no VIP record', (value) =>
  expect(normalizeVipInfo(value)).toBeUndefined(),
)

test('what a user wears is found in the record, else in its appearance', () => {
  const user = normalizeUserInfo({
    uid: 5,
    signature: 'kept',
    avatarFrameAnimated: 'animated',
    avatar_frame_id: 7,
    appearance: { avatar_frame_static_url: 'static', avatar_frame_animated: 'other' },
    levelInfo: { vip: { id: 1, icon: 'i' } },
  })
  expect(user).toMatchObject({
    signature: 'kept',
    avatar_frame_static: 'static',
    avatar_frame_animated: 'animated',
    avatar_frame_id: undefined,
    vip: { id: 1 },
  })
})

test.each([
  [
    { uid: '12.7', club: { id: 0 } },
    { uid: 12, nickname: '', club: undefined },
  ],
  [{ uid: 1, club: { id: 4, name: ' 团 ' } }, { club: { id: 4, name: '团' } }],
])('a search hit %o is read as %o', (value, item) =>
  expect(normalizeUserSearchItem(value)).toMatchObject(item),
)

test.each([{ uid: 0 }, { uid: 'a' }, null])('%o is no search hit', (value) =>
  expect(normalizeUserSearchItem(value)).toBeUndefined(),
)

test('id lists keep only positive numbers, in their order', () => {
  expect(parseHobbyIds(' 3 , x, 0,1 ')).toEqual([3, 1])
  expect(parseHobbyIds(' ')).toEqual([])
  expect(joinHobbyIds([])).toBeUndefined()
  expect(toIdCsv([4, '5', -1, 'x'])).toBe('4,5')
  expect(toIdCsv(' 4,5 ')).toBe('4,5')
})

test.each([
  [undefined, true, undefined, ''],
  [null, true, '待审核', ''],
  ['', true, '待审核', ''],
  [0, false, '待审核', ''],
  [1, false, '审核中', ''],
  [2, true, undefined, ''],
  [3, false, '审核失败', '内容未通过审核'],
])('audit status %o: passed %o, badge %o, text %o', (status, passed, label, text) => {
  expect(isAuditPassed(status)).toBe(passed)
  expect(auditStatusBadge(status)?.label).toBe(label)
  expect(auditErrorText(status, ' ')).toBe(text)
})
