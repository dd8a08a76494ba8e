import { expect, test } from 'vitest'
import { getClubDetail, getClubList, getMyStoreCards } from '@/client/core/api/club'
import { getUserGroupChats } from '@/client/core/api/groupChat'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import * as club from './clubApi'
import * as cards from './store-cards/storeCardApi'

const platform = await openPlatform()
checkCalls(platform).as(people.customer)
const club_id = 2
const page = { club_id, page: 1, size: 10 }

test('a visitor finds a club, reads about it and follows it', async () => {
  const found = await getClubList({ keywords: '糖罐子', page: 1, size: 20 })
  expect(found.list).toMatchObject([{ id: club_id, is_follow: 0 }])
  await club.setClubFollow(club_id, true)
  // As if pressed here after the phone.
  await club.setClubFollow(club_id, true)
  expect(await getClubDetail(club_id)).toMatchObject({ id: club_id, is_follow: 1 })
  expect((await club.getClubPrices(club_id))[0]).toMatchObject({ title: '群星峡谷' })
  expect((await club.getClubReviewList(page)).total).toBeGreaterThan(0)
})

test('notices come in pages, or one by its id', async () => {
  const { total, list } = await club.getClubNotices(page)
  expect(total).toBe(3)
  const id = list[0]?.id ?? 0
  const whole = await club.getClubNotice({ club_id, id })
  expect(whole).toEqual({ ...list[0], content: expect.stringContaining('双倍') })
})

test('a visitor joins a group chat as soon as the club lets them in', async () => {
  const { id = 0 } = (await club.getClubGroupChats(page)).list[0] ?? {}
  await club.applyToClubGroupChat({ group_chat_id: id, apply_msg: '带带我' })
  expect((await club.getClubGroupChats(page)).list).toMatchObject([{ id, status: 1 }])
  platform.control.approveGroupChat({ uid: people.customer, chatId: id })
  expect((await getUserGroupChats(page)).list).toMatchObject([{ id }])
})

test('a store card is bought and topped up', async () => {
  const [card] = (await cards.getStoreCardList({ club_id })) as { id: number }[]
  await cards.buyStoreCard(card?.id ?? 0)
  const { user_card_id = 0 } = (await getMyStoreCards({ club_id })).list[0] ?? {}
  await cards.rechargeStoreCard({ user_card_id, diamonds: 200 })
  const logs = await cards.getStoreCardLogs({ user_card_id, page: 1, size: 30 })
  expect(logs).toMatchObject({ total: 2, list: [{ diamonds: 200 }, {}] })
})
