import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildSettings } from '../../../shared/buildSettings'
import { localSettings } from '../../../standins/platform/localSettings'
import { type Platform, startPlatform } from '../../../standins/platform/server'
import { setAuthToken } from '../http/request'
import * as club from './club'
import * as csOrder from './csOrder'
import { buildPayParams } from './currency'
import * as notification from './notification'
import * as order from './order'
import * as recharge from './recharge'
import * as report from './report'
import * as talent from './talent'
import * as voice from './voice'

// Every call of these modules once, in the order in which people would make them.
let platform: Platform

const customer = 10001
const talentUid = 10002
const secondTalentUid = 10003
const staff = 10004
const owner = 10005

const as = (uid: number) => setAuthToken(platform.control.signIn({ uid }).token)

beforeAll(async () => {
  platform = await startPlatform()
  Object.assign(buildSettings, localSettings(platform.url))
})
afterAll(() => platform.close())

/** Checks how a call reached the platform, and hands on its answer. */
async function sends<Answer>(call: Promise<Answer>, name: string, wire: object): Promise<Answer> {
  const answer = await call
  const { method, path, query, body } = platform.control.received().at(-1) ?? {}
  expect(`${method} ${path}`).toBe(name)
  const texts = Object.entries(wire).map(([field, value]) => [field, String(value)])
  if (method === 'GET') expect(query).toEqual(Object.fromEntries(texts))
  else expect(body).toEqual(wire)
  return answer
}

/** For calls that send the caller's record unchanged. */
const passes = <Fields extends object, Answer>(
  call: (fields: Fields) => Promise<Answer>,
  name: string,
  fields: Fields,
) => sends(call(fields), name, fields)

test('a customer looks for a talent and places an order', async () => {
  as(customer)
  const page = { page: 1, size: 24 }
  const query = { club_id: 1, keywords: '星野', ...page }
  const talents = await passes(talent.getTalentList, 'GET /talent/index', query)
  expect(talents).toMatchObject({ total: 1, list: [{ uid: talentUid, club_id: 1, is_follow: 0 }] })
  const talent_id = talents.list[0]?.id ?? 0

  const inClub = { club_id: 1 }
  const categories = await passes(talent.getTalentCategories, 'GET /talent/categories', inClub)
  expect(categories[0]).toMatchObject({ id: 1, name: '王牌大神' })
  const games = await passes(talent.getTalentGames, 'GET /talent/games', { talent_id })
  expect(games[0]?.list[0]?.club_service_ids).not.toEqual([])
  const reviews = { talent_id, page: 1, size: 2 }
  const { list } = await passes(talent.getTalentReviews, 'GET /talent/reviewList', reviews)
  expect(list).toMatchObject([{ target_id: talent_id, star: 5 }, { target_id: talent_id }])
  await sends(talent.toggleTalentFollow(talentUid), 'POST /talent/follow', { talent_id: talentUid })
  const mates = { page: 1, size: 10, serviceId: 0, isCooperate: 1 }
  const wire = { talent_id, page: 1, size: 10, is_cooperate: 1 }
  await sends(talent.getTalentTeammates(talent_id, mates), 'GET /talent/teammates', wire)

  const skill = platform.world.talents.get(talentUid)?.skills[0]
  const place = { service_id: skill?.id ?? 0, quantity: 1, add_price: 0, companion_type: 1 }
  const placed = await passes(talent.placeTalentOrder, 'POST /talent/placeOrder', {
    ...place,
    ...buildPayParams(),
  })
  const order_no = placed.order_no ?? ''
  const wanted = { role: 'buyer', status: 0 } as const
  const orders = talent.getTalentOrderList(wanted)
  expect(
    await sends(orders, 'GET /talent/orderList', { ...wanted, page: 1, size: 10 }),
  ).toMatchObject({ list: [{ order_no }] })
  await passes(talent.cancelTalentOrder, 'POST /talent/cancelOrder', { order_no })

  const offering = { service_id: skill?.service_id ?? 0, page: 1, size: 5 }
  const offered = talent.getServiceTalents(offering.service_id, { ...offering, keywords: ' 星 ' })
  expect(
    await sends(offered, 'GET /talent/listByService', { ...offering, keywords: '星' }),
  ).toMatchObject({ list: [{ uid: talentUid, price: skill?.price }] })
})

test('a request finds its talents and is served to the end', async () => {
  as(customer)
  const service_id = platform.world.talents.get(talentUid)?.skills[0]?.service_id ?? 0
  const { request_id, audio_room_id } = await passes(
    talent.createTalentRequest,
    'POST /talent/createRequest',
    {
      service_id,
      companion_type: 1,
      talent_gender: '0',
      quantity: 2,
      need_audio: 1,
      ...buildPayParams(),
    },
  )
  expect(audio_room_id).toBeGreaterThan(0)
  await passes(talent.addRequestPrice, 'POST /talent/addPrice', { request_id, add_price: 5 })

  as(talentUid)
  const grabbed = await sends(talent.getGrabList(), 'GET /talent/grabList', {})
  expect(grabbed.list).toContainEqual(expect.objectContaining({ request_id, add_price: 5 }))
  const wire = { request_id }
  await sends(talent.acceptTalentRequest(request_id), 'POST /talent/acceptRequest', wire)
  await sends(talent.cancelRequestAcceptance(request_id), 'POST /talent/cancelAccept', wire)
  await talent.acceptTalentRequest(request_id)
  as(secondTalentUid)
  await sends(talent.dismissGrabRequest(request_id), 'POST /talent/dismissGrab', wire)

  as(customer)
  const detail = talent.getTalentRequestDetail(request_id)
  expect(await sends(detail, 'GET /talent/requestDetail', { id: request_id })).toMatchObject({
    status: 0,
    talents: [{ talent_uid: talentUid }],
  })
  const mine = { status: 0, page: 1, size: 10 }
  await passes(talent.getTalentRequestList, 'GET /talent/requestList', mine)
  expect(
    await sends(talent.getUnfinishedTalentRequests(), 'GET /talent/unfinishedRequestList', {}),
  ).toMatchObject({ total: 1, list: [{ id: request_id, buyer: { uid: customer } }] })
  const chosen = { request_id, talent_uids: `${talentUid}`, ...buildPayParams() }
  const selected = await passes(talent.selectRequestTalents, 'POST /talent/selectTalents', chosen)
  const order_no = selected.order_no ?? ''

  expect(
    await sends(order.getOrderDetail(` ${order_no} `), 'GET /user/orderDetail', { order_no }),
  ).toMatchObject({ order_no, status: 2 })
  const renewal = { order_no, quantity: 1, ...buildPayParams() }
  expect(await passes(order.renewOrder, 'POST /talent/renewOrder', renewal)).toMatchObject({
    quantity: 1,
  })
  const refund = { order_no, content: '少打了一局', refund_amount: 10 }
  const negotiate = () =>
    passes(order.createRefundNegotiation, 'POST /talent/createNegotiation', refund)
  const reply = { ...((await negotiate()) as { negotiation_id: number }), reply: '已补' }
  await passes(order.rejectRefundNegotiation, 'POST /talent/rejectNegotiation', reply)
  const ending = order.endOrderService(order_no, { endRole: 'user' })
  await sends(ending, 'POST /talent/endService', { order_no, endRole: 'user' })
  const second = (await negotiate()) as { negotiation_id: number }
  await passes(order.acceptRefundNegotiation, 'POST /talent/acceptNegotiation', second)
  expect(platform.world.orders.get(order_no)?.status).toBe(3)

  const next = { service_id, companion_type: 1, talent_gender: '0', quantity: 1, pay_type: 3 }
  const unwanted = (await talent.createTalentRequest(next)).request_id
  const cancelled = { request_id: unwanted }
  await sends(talent.cancelTalentRequest(unwanted), 'POST /talent/cancelRequest', cancelled)
})

test('a talent answers orders, edits a skill and keeps teammates', async () => {
  as(talentUid)
  const waiting = [...platform.world.orders.values()].filter(
    ({ talent_uids, talent_status }) => talent_uids.includes(talentUid) && talent_status === 0,
  )
  const { order_no = '' } = waiting[0] ?? {}
  await passes(talent.acceptTalentOrder, 'POST /talent/acceptOrder', { order_no })
  as(secondTalentUid)
  const refused = [...platform.world.orders.values()].find(
    ({ talent_uids, talent_status }) =>
      talent_uids.includes(secondTalentUid) && talent_status === 0,
  )
  const refusal = { order_no: refused?.order_no ?? '' }
  await passes(talent.refuseTalentOrder, 'POST /talent/refuseOrder', refusal)

  as(talentUid)
  const skills = await sends(talent.getTalentSkills(), 'GET /talent/skills/list', {})
  const service = skills[0]?.list[0]?.list[0]?.services[0]
  const { id = 0, max_price: price = 0 } = service ?? {}
  const changes = { id, price, is_show: 1, is_accept: 2, sort: 3 }
  await passes(talent.updateTalentSkills, 'POST /talent/skills/update', changes)
  expect((await talent.getTalentSkills())[0]?.list[0]?.list[0]?.services[0]).toMatchObject(changes)

  const talent_id = platform.world.talents.get(secondTalentUid)?.id ?? 0
  const page = { page: 1, size: 20 }
  await sends(talent.addTeammate(talent_id), 'POST /talent/teammate', { talent_id })
  const together = { talent_id, is_cooperate: 1 } as const
  await passes(talent.setTeammateCooperation, 'POST /talent/teammate/cooperate', together)
  const mates = await passes(talent.getMyTeammates, 'GET /talent/teammate', page)
  expect(mates.list).toContainEqual(
    expect.objectContaining({ talent_uid: secondTalentUid, is_cooperate: 1 }),
  )
  await sends(talent.removeTeammate(talent_id), 'DELETE /talent/teammate', { talent_id })
  expect((await talent.getMyTeammates(page)).total).toBe(mates.total - 1)
})

test('customer service places, renews, moves and ends orders for a buyer', async () => {
  as(staff)
  const buyers = { club_id: 1, keyword: '林间小鹿' }
  const [buyer] = await passes(csOrder.searchCsBuyers, 'GET /talent/csSearchBuyer', buyers)
  expect(buyer).toMatchObject({ uid: customer })

  const service_id = platform.world.talents.get(talentUid)?.skills[0]?.service_id ?? 0
  const wanted = { uid: customer, service_id, quantity: 1, companion_type: 1 }
  const body = { ...wanted, talent_uids: [`${talentUid}`] }
  const place = () => passes(csOrder.placeCsOrder, 'POST /talent/csPlaceOrder', body)
  const { order_no = '' } = await place()
  const withCoupon = { ...body, coupon_id: 3 }
  const path = 'POST /talent/csPlaceOrderByCoupon'
  expect((await passes(csOrder.placeCsOrderWithCoupon, path, withCoupon)).order_no).toBeTruthy()

  as(customer)
  const payment = { order_no, ...buildPayParams() }
  await passes(csOrder.confirmCsOrder, 'POST /talent/confirmOrder', payment)

  as(staff)
  const query = { club_id: 1, keyword: order_no }
  const firstPage = { page: 1, size: 20 }
  const orders = csOrder.getCsOrderList(query)
  expect(await sends(orders, 'GET /talent/csOrderList', { ...query, ...firstPage })).toMatchObject({
    total: 1,
    list: [{ order_no, status: csOrder.CsOrderStatus.IN_SERVICE }],
  })
  const more = { order_no, quantity: 2 }
  const renewed = await passes(order.renewCsOrder, 'POST /talent/csRenewOrder', more)
  expect(renewed).toEqual({ quantity: 2, unit: '局' })

  as(customer)
  const renewal_id = platform.world.orders.get(order_no)?.pending_renewal?.renewal_id ?? 0
  const confirmation = { renewal_id, ...buildPayParams() }
  expect(
    await passes(order.confirmOrderRenewal, 'POST /talent/confirmRenewOrder', confirmation),
  ).toEqual({ order_no, quantity: 2 })

  as(staff)
  const published = { order_no, remark: '换人' }
  const transfer = await passes(csOrder.transferCsOrder, 'POST /talent/csTransferOrder', published)
  const requests = csOrder.getCsRequestList({ club_id: 1, page: 1, size: 50 })
  const listed = await sends(requests, 'GET /talent/csRequestList', {
    club_id: 1,
    page: 1,
    size: 50,
  })
  expect(listed.list).toContainEqual(
    expect.objectContaining({ id: transfer.request_id, transfer_from_order_no: order_no }),
  )
  const back = { request_id: transfer.request_id ?? 0 }
  expect(await passes(csOrder.cancelCsRequest, 'POST /talent/csCancelRequest', back)).toMatchObject(
    { transfer_reverted: true },
  )
  await passes(csOrder.endCsOrder, 'POST /talent/csEndOrder', { order_no })

  const request = { ...wanted, talent_gender: 0 }
  const { request_id = 0 } = await passes(
    csOrder.createCsRequest,
    'POST /talent/csCreateRequest',
    request,
  )
  const choice = { request_id, talent_uids: `${talentUid}` }
  const chosen = await passes(
    csOrder.selectCsRequestTalents,
    'POST /talent/csSelectTalents',
    choice,
  )
  const unpaid = { order_no: chosen.order_no ?? '' }
  expect(await passes(csOrder.cancelCsOrder, 'POST /talent/csCancelOrder', unpaid)).toEqual({
    refunded: false,
    pay_price: 0,
  })
})

test('a visitor looks round a club and buys a card', async () => {
  as(customer)
  const club_id = 2
  const inClub = { club_id }
  const page = { ...inClub, page: 1, size: 10 }
  const search = { keywords: '糖罐子', page: 1, size: 20 }
  const found = await passes(club.getClubList, 'GET /club/index', search)
  expect(found.list).toMatchObject([{ id: club_id, is_follow: 0 }])
  const recommended = await sends(club.getRecommendedClubs(), 'GET /club/recommend', {})
  expect(recommended.list?.length).toBeGreaterThan(0)
  await sends(club.toggleClubFollow(club_id), 'POST /club/follow', inClub)
  const followed = club.getFollowedClubs({ size: 50 })
  expect(
    (await sends(followed, 'GET /club/follow', { page: 1, size: 50 })).list?.at(-1),
  ).toMatchObject({ id: club_id })
  expect(
    await sends(club.getClubDetail(club_id), 'GET /club/index', { id: club_id }),
  ).toMatchObject({ id: club_id, is_follow: 1 })

  const agents = club.getClubCustomerServiceList(club_id)
  expect(await sends(agents, 'GET /club/customerServiceList', inClub)).toMatchObject([
    { uid: 10018, work_no: '201' },
  ])
  const prices = await sends(club.getClubPrices(club_id), 'GET /club/prices', inClub)
  expect(prices[0]).toMatchObject({ title: '群星峡谷' })
  const filters = club.getClubOrderFilters(club_id)
  await sends(filters, 'GET /club/orderFilters', { ...inClub, level: 5 })
  const { order_notice } = await sends(
    club.getClubOrderNotice(club_id),
    'GET /club/orderNotice',
    inClub,
  )
  expect(order_notice).toBeTruthy()
  const hall = club.getAcceptOrderRoom(club_id)
  expect(await sends(hall, 'GET /club/acceptOrderRoom', inClub)).toEqual({ im_group_id: 'hall-2' })
  const reviews = await passes(club.getClubReviewList, 'GET /club/reviewList', page)
  expect(reviews.total).toBeGreaterThan(0)

  const notices = await club.getClubNotices(page)
  expect(notices.total).toBe(3)
  const id = (notices.list[0] as { id: number }).id
  const notice = club.getClubNotices({ club_id, id })
  expect(await sends(notice, 'GET /club/notices', { club_id, id })).toEqual(notices.list[0])

  const chats = await passes(club.getClubGroupChats, 'GET /club/groupChats', page)
  const application = { group_chat_id: chats.list[0]?.id ?? 0, apply_msg: '带带我' }
  await passes(club.applyToClubGroupChat, 'POST /club/groupChats', application)
  const joined = await passes(club.getUserGroupChats, 'GET /club/userGroupChats', page)
  expect(joined.list).toMatchObject([{ im_group_id: chats.list[0]?.im_group_id }])

  const cards = club.getStoreCardList(inClub)
  const [card] = await sends(cards, 'GET /club/storeCardList', { ...inClub, type: 0 })
  const { id: card_id } = card as { id: number }
  await sends(club.buyStoreCard(card_id), 'POST /club/buyStoreCard', { card_id })
  const { list } = await passes(club.getMyStoreCards, 'GET /club/myStoreCards', inClub)
  const { user_card_id = 0 } = list[0] ?? {}
  const topUp = { user_card_id, diamonds: 200 }
  await passes(club.rechargeStoreCard, 'POST /club/rechargeStoreCard', topUp)
  const logQuery = { user_card_id, page: 1, size: 30 }
  const logs = await passes(club.getStoreCardLogs, 'GET /club/storeCardLogs', logQuery)
  expect(logs).toMatchObject({ total: 2, list: [{ diamonds: 200 }, {}] })
})

test('the owner of a club arranges its channels and roles', async () => {
  as(owner)
  const inClub = { club_id: 1 }
  const role = await sends(club.getMyClubRole(1), 'GET /club/admin/myRole', inClub)
  expect(role).toMatchObject({ role: club.ClubRole.SUPER_ADMIN })
  const groups = async () =>
    (await sends(club.getClubChannels(1), 'GET /club/channels', inClub)) as {
      id: number
      name: string
      list: { id: number; name: string }[]
    }[]

  const path = '/club/admin/channelGroup'
  await passes(club.createClubChannelGroup, `POST ${path}`, { ...inClub, name: '新分组' })
  const id = (await groups()).at(-1)?.id
  await passes(club.updateClubChannelGroup, `PUT ${path}`, { ...inClub, id, name: '周末车队' })

  const channelPath = '/club/admin/channel'
  const channel = { ...inClub, group_id: id, name: '一车', type: 2, is_private: 0 }
  await passes(club.createClubChannel, `POST ${channelPath}`, channel)
  const channelId = (await groups()).at(-1)?.list[0]?.id
  const renamed = { ...inClub, id: channelId, name: '二车', type: 2, is_private: 0 }
  await passes(club.updateClubChannel, `PUT ${channelPath}`, renamed)
  expect((await groups()).at(-1)).toMatchObject({ name: '周末车队', list: [{ name: '二车' }] })
  await passes(club.deleteClubChannel, `DELETE ${channelPath}`, { ...inClub, id: channelId })
  expect((await groups()).at(-1)?.list).toEqual([])
  await passes(club.deleteClubChannelGroup, `DELETE ${path}`, { ...inClub, id })
  expect(await groups()).not.toContainEqual(expect.objectContaining({ id }))

  const member = { club_id: 1, target_uid: talentUid }
  const roleOfMember = () =>
    platform.world.clubs.get(1)?.staff.find(({ uid }) => uid === talentUid)?.role
  const appoint = (role: number) =>
    passes(club.setClubMemberRole, 'POST /club/admin/setRole', { ...member, role })
  await appoint(club.ClubRole.CUSTOMER_SERVICE)
  expect(roleOfMember()).toBe(4)
  await appoint(0)
  expect(roleOfMember()).toBeUndefined()
})

test('members enter a voice room and share its seats', async () => {
  const room_id = 103
  const room = { room_id }
  const guest = { ...room, uid: talentUid }
  const target = { ...room, target_uid: talentUid }

  as(talentUid)
  await passes(voice.joinVoiceRoom, 'POST /voice/joinRoom', room)
  as(owner)
  const info = await passes(voice.getVoiceRoomInfo, 'GET /voice/roomInfo', room)
  const joined = await passes(voice.joinVoiceRoom, 'POST /voice/joinRoom', room)
  expect(info).toMatchObject({ room_id, im_group_id: joined.im_group_id, voice_mode: 'free' })
  const { list } = await passes(voice.getVoiceRoomMembers, 'GET /voice/memberList', room)
  expect(list).toMatchObject([{ uid: talentUid }, { uid: owner, role: 1 }])
  const password = { ...room, password: '' }
  await passes(voice.verifyVoiceRoomPassword, 'POST /voice/verifyPassword', password)

  expect(await passes(voice.applyForMic, 'POST /voice/mic/apply', room)).toMatchObject({
    self_on_mic: 1,
  })
  const seats = { on_mic: [{ uid: owner }, { uid: talentUid, position: 2 }] }
  expect(await passes(voice.inviteToMicSeat, 'POST /voice/mic/inviteSeat', guest)).toMatchObject(
    seats,
  )
  expect(await passes(voice.getMicState, 'GET /voice/mic/micState', room)).toMatchObject(seats)
  expect((await passes(voice.kickFromMic, 'POST /voice/mic/kick', guest)).on_mic).toHaveLength(1)
  expect(await passes(voice.leaveMic, 'POST /voice/mic/leave', room)).toMatchObject({ on_mic: [] })
  await passes(voice.leaveMicRaw, 'POST /voice/mic/leave', room)

  await passes(voice.setMicMode, 'POST /voice/setMicMode', { ...room, mic_mode: 3 })
  as(talentUid)
  expect(await voice.applyForMic(room)).toMatchObject({ mode: 'host', self_queue_position: 1 })
  await passes(voice.cancelMicApplication, 'POST /voice/mic/cancelApply', room)
  await voice.applyForMic(room)
  as(owner)
  const waiting = await passes(voice.getMicApplyList, 'GET /voice/mic/applyList', room)
  expect(waiting.list).toMatchObject([{ uid: talentUid, nickname: '星野辰' }])
  await passes(voice.approveMicApplication, 'POST /voice/mic/approve', guest)
  expect((await voice.getMicState(room)).on_mic).toMatchObject([{ uid: talentUid }])

  await passes(voice.kickRoomMember, 'POST /voice/kickMember', target)
  await passes(voice.inviteToVoiceRoom, 'POST /voice/inviteToRoom', target)
  await passes(voice.pullUserIntoRoom, 'POST /voice/pullUser', target)
  await passes(voice.quitVoiceRoom, 'POST /voice/leaveRoom', room)
  expect((await voice.getVoiceRoomMembers(room)).list).toEqual([])
})

test('a user reads notices, buys diamonds and reports somebody', async () => {
  as(customer)
  const page = { page: 1, size: 2 }
  const notices = await passes(notification.getNotificationList, 'GET /notification/list', page)
  expect(notices).toMatchObject({ total: 4, list: [{ jump_type: 'talent_order' }, {}] })
  const unread = () =>
    sends(notification.getUnreadNotificationCount(), 'GET /notification/unreadCount', {})
  expect(await unread()).toBe(2)
  const id = notices.list[0]?.id ?? 0
  await sends(notification.markNotificationRead(id), 'POST /notification/read', { id })
  expect(await unread()).toBe(1)

  const [pack] = await sends(recharge.getRechargePackages(), 'GET /recharge/packages', {})
  const order = { package_id: pack?.id, amount: Number(pack?.price), channel: 'alipay' } as const
  const created = await sends(recharge.createRechargeOrder(order), 'POST /recharge/createOrder', {
    ...order,
    scene: 'native',
  })
  const { order_no } = created
  expect(recharge.rechargeQrText(created)).toContain(order_no)
  const status = recharge.getRechargePayStatus(order_no, { params: { scene: 'native' } })
  expect(
    await sends(status, 'GET /recharge/payStatus', { scene: 'native', order_no }),
  ).toMatchObject({ is_paid: false, status: 0 })

  const { list } = await sends(report.getReportReasons(), 'GET /report/reasons', {})
  const complaint = { target_uid: talentUid, reason: list[0]?.key ?? '' }
  await sends(
    report.submitReport({ ...complaint, description: ' ', images: [] }),
    'POST /report/submit',
    complaint,
  )
})
