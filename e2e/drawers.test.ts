import { expect, test } from 'vitest'
import { openOrderRoom } from '@/standins/platform/orders/orderRooms'
import { addOrder } from '@/standins/platform/orders/rules'
import { picture, until } from './support/client'
import { accountOf, startTogether } from './support/signIn'

const {
  platform,
  people: [{ page: customer }, { page: talent }],
} = await startTogether('customer', 'talent')
const { world, control } = platform
const buyer = accountOf(platform, 'customer').uid
const order = (orderNo: string) => world.orders.get(orderNo)

test('a talent accepts in the drawer, and enters as soon as the room is there', async () => {
  world.roomOpeningMs = 1e8
  const placed = addOrder(world, {
    ...{ uid: buyer, talent_uids: [accountOf(platform, 'talent').uid], service_id: 1100 },
    ...{ quantity: 2, price: 28, pay_price: 56 },
  })
  await talent.getByRole('button', { name: /^订单/ }).last().click()
  const drawer = talent.getByRole('dialog', { name: '订单抽屉' })
  const card = drawer.getByRole('article').first()
  await card.getByRole('button', { name: '接单', exact: true }).click()
  await talent.getByRole('button', { name: '确认', exact: true }).click()
  await card.getByText('房间创建中').waitFor()
  await picture(talent, 'order-drawer')
  openOrderRoom(world, placed)
  await card.getByRole('button', { name: '进房' }).click()
  await drawer.waitFor({ state: 'detached' })
  const room = `${placed.room_id}?order_no=${placed.order_no}`
  await talent.waitForURL(({ hash }) => hash.includes(room))
})

test('the customer pays in the drawer what customer service has placed', async () => {
  const unpaid = [...world.orders.values()].find(({ uid, status }) => uid === buyer && status === 6)
  const orderNo = unpaid?.order_no ?? ''
  const button = (name: string) => customer.getByRole('button', { name, exact: true })
  await customer.getByRole('button', { name: /^订单/ }).last().click()
  await button('确认订单').click()
  await button('确认并支付').click()
  await button('确认支付').click()
  await until('the payment', async () => order(orderNo)?.status === 1)
  await button('确认订单').waitFor({ state: 'detached' })

  await button('续单支付').click()
  await button('确认并支付').click()
  await customer.getByText(/^续单支付成功/).waitFor()
  await button('续单支付').waitFor({ state: 'detached' })
  await button('关闭订单抽屉').click()
})

test('a candidate orders an exam, and finds it in the list that was open before', async () => {
  const button = (name: string | RegExp) => customer.getByRole('button', { name, exact: true })
  await customer.evaluate(() => location.assign('#/orders?tab=exam-order'))
  await customer.locator('[data-order-no]').first().waitFor()
  await button('考试').click()
  await customer.getByRole('textbox', { name: '搜索俱乐部/游戏' }).fill('猎场')
  await button(/^荒野猎场/)
    .first()
    .click()
  await customer.getByRole('checkbox').check()
  await button('申请考核').click()
  for (const name of ['选择地图', '选择等级']) {
    await customer.getByRole('combobox', { name }).click()
    await customer.getByRole('option').first().click()
  }
  await button(/在线$/).first().click()
  await picture(customer, 'exam-order')
  await button('确认支付').click()
  await button('确认支付').click()
  await picture(customer, 'exam-placed')
  await button('查看订单').click()
  const [placed] = control.received({ path: '/exam/placeOrder' })
  expect(placed?.body).toMatchObject({ club_id: 1 })
  const orderNo = [...world.orders.keys()].at(-1)
  await customer.locator(`[data-order-no="${orderNo}"]`).waitFor()
})
