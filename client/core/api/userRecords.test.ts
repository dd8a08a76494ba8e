import { expect, test } from 'vitest'
import { normalizeRankTitle, normalizeUserInfo, normalizeVipInfo, toIdCsv } from './userRecords'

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
    is_dev: '0',
    avatarFrameAnimated: 'animated',
    avatar_frame_id: 7,
    appearance: { avatar_frame_static_url: 'static', avatar_frame_animated: 'other' },
    levelInfo: { vip: { id: 1, icon: 'i' } },
  })
  expect(user).toMatchObject({
    signature: 'kept',
    is_dev: false,
    avatar_frame_static: 'static',
    avatar_frame_animated: 'animated',
    avatar_frame_id: undefined,
    vip: { id: 1 },
  })
})

test.each([
  [[4, '5', -1, 'x'], '4,5'],
  [' 4,5 ', '4,5'],
])('the ids %o are sent as %s', (ids, text) => expect(toIdCsv(ids)).toBe(text))
