import { expect, test } from 'vitest'
import { buildPayParams } from '@/client/core/api/currency'
import { endOrderService, getOrderDetail } from '@/client/core/api/talentOrder'
import * as requests from '@/client/core/api/talentRequest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import * as grab from '@/client/desk/grab/grabApi'
import { getAcceptOrderRoom } from '@/client/desk/hall/hallApi'
import * as room from '@/client/orders/room/orderRoomApi'
import * as ordering from './orderingApi'

// The tests play on, one after the other, as people would.
const platform = await openPlatform()
const { as } = checkCalls(platform)
const { customer, talent, secondTalent } = people
const service_id = platform.world.talents.get(talent)?.skills[0]?.service_id ?? 0
const wish = { service_id, companion_type: 1, talent_gender: '0', quantity: 2, ...buildPayParams() }
const club_id = 1
let request_id = 0
let order_no = ''

test('a request waits for talents', async () => {
  as(customer)
  expect((await ordering.getClubOrderNotice(club_id)).order_notice).toBeTruthy()
  const created = await ordering.createTalentRequest({ ...wish, need_audio: 1 })
  expect(created.audio_room_id).toBeGreaterThan(0)
  request_id = created.request_id
  await ordering.addRequestPrice({ request_id, add_price: 5 })
  expect(await requests.getUnfinishedTalentRequests()).toMatchObject({
    total: 1,
    list: [{ id: request_id, buyer: { uid: customer } }],
  })
})

test('a talent takes it, another one leaves it out', async () => {
  as(talent)
  expect(await getAcceptOrderRoom(club_id)).toEqual({ im_group_id: 'hall-1' })
  const offered = (await grab.getGrabList()).list
  expect(offered).toContainEqual(expect.objectContaining({ request_id, add_price: 5 }))
  await grab.acceptTalentRequest(request_id)
  await grab.cancelRequestAcceptance(request_id)
  await grab.acceptTalentRequest(request_id)
  as(secondTalent)
  await grab.dismissGrabRequest(request_id)
  const left = (await grab.getGrabList()).list
  expect(left).not.toContainEqual(expect.objectContaining({ request_id }))
})

test('the customer chooses, and has an order', async () => {
  as(customer)
  const taken = await requests.getTalentRequestDetail(request_id)
  expect(taken).toMatchObject({ status: 0, talents: [{ talent_uid: talent }] })
  const choice = { request_id, talent_uids: `${talent}`, ...buildPayParams() }
  order_no = (await ordering.selectRequestTalents(choice)).order_no ?? ''
  expect(await getOrderDetail(` ${order_no} `)).toMatchObject({ order_no, status: 2 })
})

test('the order is renewed, argued about and ended', async () => {
  const renewed = await room.renewOrder({ order_no, quantity: 1, ...buildPayParams() })
  expect(renewed).toMatchObject({ quantity: 1 })
  const offered = async () => {
    as(talent)
    const offer = { order_no, content: '少打了一局', refund_amount: 10 }
    const { negotiation_id } = (await room.createRefundNegotiation(offer)) as {
      negotiation_id: number
    }
    as(customer)
    return { negotiation_id }
  }
  await room.rejectRefundNegotiation({ ...(await offered()), reply: '已补' })
  await room.acceptRefundNegotiation(await offered())
  await endOrderService(order_no, { endRole: 'user' })
  as(talent)
  await endOrderService(order_no, { endRole: 'talent' })
  expect(platform.world.orders.get(order_no)?.status).toBe(3)
})

test('an unwanted request is cancelled', async () => {
  as(customer)
  const unwanted = await ordering.createTalentRequest(wish)
  await ordering.cancelTalentRequest(unwanted.request_id)
  expect((await requests.getUnfinishedTalentRequests()).list).toEqual([])
})
