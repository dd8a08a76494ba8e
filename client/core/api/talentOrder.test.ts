import { expect, test } from 'vitest'
import * as orders from './talentOrder'
import { checkCalls, openPlatform, people } from './testing/localPlatform'

const platform = await openPlatform()
const { as } = checkCalls(platform)

test('talents take or refuse the orders that wait for them', async () => {
  const answer = async (uid: number, reply: typeof orders.acceptTalentOrder) => {
    as(uid)
    const waiting = { role: orders.TalentOrderRole.TALENT, status: 0 }
    const { list } = await orders.getTalentOrderList(waiting)
    const order_no = String(list[0]?.order_no)
    await reply({ order_no })
    return platform.world.orders.get(order_no)?.talent_status
  }
  const { ACCEPTED, REFUSED } = orders.TalentOrderStatus
  expect(await answer(people.talent, orders.acceptTalentOrder)).toBe(ACCEPTED)
  expect(await answer(people.secondTalent, orders.refuseTalentOrder)).toBe(REFUSED)
})

test.each([
  [
    { status: '2', order_type: '3', pending_renewal: [], title: '鹿' },
    { status: 2, order_type: 3, pending_renewal: null, title: '鹿' },
  ],
  [{ pending_renewal: { renewal_id: 7 } }, { pending_renewal: { renewal_id: 7 } }],
  [{ status: null }, {}],
])('the order %o is read as %o', async (data, order) => {
  platform.control.break({ path: '/user/orderDetail', times: 1, code: 0, data })
  expect(await orders.getOrderDetail('LM1')).toEqual(order)
})

test('an answer without an order is a failure', async () => {
  platform.control.break({ path: '/user/orderDetail', times: 1, code: 0 })
  await expect(orders.getOrderDetail('LM1')).rejects.toThrow('订单信息加载失败')
})
