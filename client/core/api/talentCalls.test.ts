import { expect, test } from 'vitest'
import * as csOrder from './csOrder'
import { buildPayParams } from './currency'
import * as order from './order'
import * as talent from './talent'
import { checkCalls, openPlatform, people } from './testing/localPlatform'

// The tests play on, one after the other, as people would.
const platform = await openPlatform()
const { as, sends, passes } = checkCalls(platform)
const { customer, talent: talentUid, secondTalent: secondTalentUid, staff } = people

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
