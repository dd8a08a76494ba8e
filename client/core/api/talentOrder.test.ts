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
