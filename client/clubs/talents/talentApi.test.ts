import { expect, test } from 'vitest'
import { buildPayParams } from '@/client/core/api/currency'
import { getTalentGames } from '@/client/core/api/talent'
import { cancelTalentOrder, getTalentOrderList } from '@/client/core/api/talentOrder'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import * as api from './talentApi'

test.each([
  [
    { uid: 42, nickname: '  ' },
    { uid: 42, nickname: '用户 42', gender: null },
  ],
  [
    { uid: '42', price: '8.5' },
    { price: 8.5, avatar: '' },
  ],
])('the talent %o is read as %o', (record, fields) =>
  expect(api.toTalentListItem(record)).toMatchObject(fields),
)

test.each([
  [{ photos: ['', 5, ' a.png '] }, { nickname: '用户', photos: ['a.png'] }],
  [{ avatar_frame_static: ' ' }, { avatar_frame_static: null, photos: [] }],
])('the review %o is read as %o', (record, fields) =>
  expect(api.toTalentReview({ id: 1, ...record })).toMatchObject(fields),
)

test('a customer looks for a talent and places an order', async () => {
  const platform = await openPlatform()
  checkCalls(platform).as(people.customer)
  const club_id = 1
  const talents = await api.getTalentList({ club_id, keywords: '星野', page: 1, size: 24 })
  expect(talents).toMatchObject({ total: 1, list: [{ uid: people.talent, club_id, is_follow: 0 }] })
  const talent_id = talents.list[0]?.id ?? 0
  const categories = await api.getTalentCategories({ club_id })
  expect(categories[0]).toMatchObject({ id: 1, name: '王牌大神' })
  expect((await getTalentGames({ talent_id }))[0]?.list[0]?.club_service_ids).not.toEqual([])
  const reviews = await api.getTalentReviews({ talent_id, page: 1, size: 2 })
  expect(reviews.list).toMatchObject([{ target_id: talent_id, star: 5 }, { target_id: talent_id }])
  await api.setTalentFollow(people.talent, true)
  // As if pressed here after the phone.
  await api.setTalentFollow(people.talent, true)
  const followed = await api.getTalentList({ club_id, keywords: '星野', page: 1, size: 24 })
  expect(followed.list).toMatchObject([{ is_follow: 1 }])

  const skill = platform.world.talents.get(people.talent)?.skills[0]
  const choice = { service_id: skill?.id ?? 0, quantity: 1, add_price: 0, companion_type: 1 }
  const { order_no = '' } = await api.placeTalentOrder({ ...choice, ...buildPayParams() })
  expect(await getTalentOrderList({ status: 0, size: 1 })).toMatchObject({ list: [{ order_no }] })
  await cancelTalentOrder({ order_no })
})
