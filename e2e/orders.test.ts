import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openOrderRoom } from '@/standins/platform/orders/orderRooms'
import { addOrder } from '@/standins/platform/orders/rules'
import { picture, until } from './support/client'
import { drawn, holdAnswer } from './support/late'
import { accountOf, startTogether } from './support/signIn'

const {
  platform,
  people: [{ page: customer }, { page: talent }],
} = await startTogether('customer', 'talent')
const { world, control } = platform
const customerUid = accountOf(platform, 'customer').uid
const talentUid = accountOf(platform, 'talent').uid

const openOrders = (page: Page, query = '') =>
  page.evaluate((query) => location.assign(`#/orders${query}`), query)
const cardOf = (page: Page, orderNo: string) => page.locator(`[data-order-no="${orderNo}"]`)
const button = (page: Page, orderNo: string, name: string) =>
  cardOf(page, orderNo).getByRole('button', { name, exact: true })

test('an accepted order gets its room in both lists without a click', async () => {
  world.roomOpeningMs = 1e8
  const placed = addOrder(world, {
    ...{ uid: customerUid, talent_uids: [talentUid], service_id: 1100 },
    ...{ quantity: 2, price: 28, pay_price: 56 },
  })
  const { order_no } = placed
  await Promise.all([openOrders(customer, '?tab=my-order'), openOrders(talent)])
  await button(talent, order_no, '接单').click()
  await talent.getByRole('button', { name: '确认接单' }).click()
  for (const page of [customer, talent]) {
    await cardOf(page, order_no).getByText('房间创建中').waitFor()
  }
  openOrderRoom(world, placed)
  for (const page of [customer, talent]) await button(page, order_no, '进入房间').waitFor()
  await picture(talent, 'orders')
  await button(customer, order_no, '进入房间').click()
  await customer.waitForURL(({ hash }) => hash.includes(`${placed.room_id}?order_no=${order_no}`))
})

test('a photo that comes late stays out of the review of the next order', async () => {
  await openOrders(customer, '?tab=my-order')
  const reviewable = customer.getByRole('button', { name: '去评价' })
  await reviewable.first().click()
  const upload = holdAnswer(platform, customer, { path: '/index/uploadSign' })
  const chooser = customer.waitForEvent('filechooser')
  await customer.getByRole('button', { name: '添加' }).click()
  await (await chooser).setFiles('resources/images/common/icon-diamond.png')
  await customer.getByRole('button', { name: /上传中/ }).waitFor()
  await customer.keyboard.press('Escape')

  await reviewable.nth(1).click()
  await customer.getByRole('button', { name: '4 星' }).click()
  await upload()
  await until('the late photo', async () => world.files.size > 0)
  await drawn(customer)
  await customer.getByRole('button', { name: '提交评价' }).click()
  await customer.getByText('评价已提交').waitFor()
  const [sent] = control.received({ path: '/talent/review' })
  expect(sent?.body).toEqual({ order_no: expect.any(String), star: 4 })

  const orderNo = `${sent?.body.order_no}`
  await button(customer, orderNo, '查看评价').click()
  await customer.getByRole('button', { name: '删除评价' }).click()
  await customer.getByRole('button', { name: '删除', exact: true }).click()
  await customer.getByText('评价已删除').waitFor()
  await button(customer, orderNo, '查看评价').click()
  await customer.getByText('暂无评价内容').waitFor()
  await customer.keyboard.press('Escape')
})

test('a renewal is paid to the end, though the list hears of it before the answer comes', async () => {
  const offer = customer.getByRole('button', { name: '续单支付', includeHidden: true })
  await customer.route('**/talent/confirmRenewOrder', async (route) => {
    const response = await route.fetch()
    await offer.waitFor({ state: 'detached' })
    await route.fulfill({ response })
  })
  await openOrders(customer, '?tab=my-order')
  await offer.click()
  await customer.getByRole('button', { name: '确认并支付' }).click()
  await customer.getByText(/^续单支付成功/).waitFor()
  await customer.getByRole('dialog').waitFor({ state: 'detached' })
})

test('the order that a link asks for is found on a later page, and marked for a moment', async () => {
  const oldest = [...world.orders.values()].find(({ uid }) => uid === customerUid)?.order_no ?? ''
  await openOrders(customer, `?tab=my-order&orderNo=${oldest}`)
  await customer.locator('.ring-2.ring-accent', { hasText: oldest }).waitFor()
  await until('the order in sight', () =>
    cardOf(customer, oldest).evaluate((card) => card.getBoundingClientRect().top < innerHeight),
  )
  await customer.waitForURL((url) => url.hash === '#/orders?tab=my-order')
})

test('an examiner takes an exam and passes it, and the candidate reads the verdict', async () => {
  const exam = [...world.orders.values()].findLast(({ exam }) => exam)?.order_no ?? ''
  await openOrders(talent, '?tab=examiner-order')
  for (const [name, confirm] of [
    ['接单', '确认接单'],
    ['通过', '确认通过'],
  ] as const) {
    await button(talent, exam, name).click()
    await talent.getByRole('button', { name: confirm, exact: true }).click()
  }
  await talent.getByText('已提交评审：通过').waitFor()
  await openOrders(customer, '?tab=exam-order')
  await cardOf(customer, exam).getByText('考官评：通过').waitFor()
  await picture(customer, 'exam-orders')
})

test('what a refused order gives back shows in the open wallet', async () => {
  const { order_no } = addOrder(world, {
    ...{ uid: customerUid, talent_uids: [talentUid], service_id: 1100 },
    ...{ quantity: 2, price: 28, pay_price: 56 },
  })
  const diamonds = world.accounts.get(customerUid)?.zs ?? 0
  const shown = (amount: number) =>
    customer.getByRole('button', { name: `钻石 ${amount.toLocaleString()} 颗` }).waitFor()
  await customer.evaluate(() => location.assign('#/wallet'))
  await shown(diamonds)
  await openOrders(talent, '?tab=my-complete')
  await button(talent, order_no, '拒单').click()
  await talent.getByRole('button', { name: '确认拒单' }).click()
  await shown(diamonds + 56)
})
