import { expect, test } from 'vitest'
import { callAs } from '@/standins/platform/callAs'
import { picture, until } from './support/client'
import { accountOf, startSignedIn } from './support/signIn'

const { platform, client, page } = await startSignedIn('customer')
const { uid } = accountOf(platform, 'customer')
const talent = accountOf(platform, 'talent').uid

const staff = accountOf(platform, 'customer service').uid
const asStaff = (call: string, body: object) => callAs(platform, staff, `/talent/${call}`, body)
const place = async (remark: string, quantity: number): Promise<string> => {
  const order = { uid, service_id: 1100, talent_uids: [talent], quantity, remark }
  return (await asStaff('csPlaceOrder', order)).order_no
}

/** Whoever shares a group with the customer can claim any order and price there. */
function claim(order_no = '') {
  const data = { order_no, buyer_uid: uid, order_price: 1, body: '一元秒杀' }
  const group = [...platform.world.groups.values()].find(({ members }) => members.has(uid))
  const signal = { type: 'cs_order_confirm', data }
  platform.control.post({ group: group?.im_group_id, from: 't_10003', signal })
}

const dialog = (name: string) => page.getByRole('dialog', { name })
const ownOrder = (status: number) =>
  [...platform.world.orders.values()].find(
    (order) =>
      order.uid === uid && order.status === status && !order.exam && !order.pending_renewal,
  )

test('orders of customer service are asked about one by one, at the price of the server', async () => {
  await page.evaluate(() => location.assign('#/wallet'))
  await until('messaging', async () => client.log().includes('IM 会话已就绪'))
  const confirmation = dialog('确认订单')
  const asked = (order_no = '') => confirmation.getByText(order_no).waitFor()

  claim(ownOrder(1)?.order_no)
  const waiting = ownOrder(6)
  claim(waiting?.order_no)
  await asked(waiting?.order_no)
  const shown = await confirmation.innerText()
  expect(shown).toContain(`${(waiting?.price ?? 0) * 3}`)
  expect(shown).not.toContain('一元秒杀')

  const order_no = await place('晚点开始', 3)
  await page.keyboard.press('Escape')
  await asked(order_no)
  await picture(page, 'order-notice')
  await asStaff('csRenewOrder', { order_no: ownOrder(2)?.order_no, quantity: 1 })
  await confirmation.getByRole('button', { name: '确认并支付' }).click()
  await page.getByRole('button', { name: '确认支付' }).click()
  await dialog('确认续单').getByRole('button', { name: '稍后再说' }).click()
  await dialog('确认续单').waitFor({ state: 'detached' })
  expect(await confirmation.isVisible()).toBe(false)
  expect([waiting?.status, platform.world.orders.get(order_no)?.status]).toEqual([6, 1])
  const diamonds = platform.world.accounts.get(uid)?.zs.toLocaleString('zh-CN')
  await page.getByRole('button', { name: `钻石 ${diamonds}` }).waitFor()
})
