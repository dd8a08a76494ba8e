import { expect, test } from 'vitest'
import { picture, until } from './support/client'
import { accountOf, startTogether } from './support/signIn'

const { platform, people } = await startTogether('customer service', 'customer')
const [{ page }, { page: customer }] = people
const { uid } = accountOf(platform, 'customer')

const centre = page.getByRole('region', { name: '派单中心' })
const cards = centre.getByRole('article')
const press = (name: string, within = page.locator('body')) =>
  within.getByRole('button', { name, exact: true }).click()
const told = (text: string | RegExp) =>
  page.locator('[data-sonner-toast]').getByText(text).waitFor()

test('customer service renews, transfers and ends what is under way in its club', async () => {
  await page.evaluate(() => location.assign('#/clubs/1/channel'))
  await press('派单中心')
  await centre.getByRole('tab', { name: '进行中' }).click()
  const order = [...platform.world.orders.values()].find(
    (one) => one.uid === uid && one.status === 2 && !one.pending_renewal,
  )
  await centre.getByLabel('搜索派单中心').fill(order?.order_no ?? '')
  await until('the found order', async () => (await cards.count()) === 1)
  await picture(page, 'dispatch-centre')

  await press('续单', cards)
  await press('提交续单')
  await customer.getByRole('dialog', { name: '确认续单' }).waitFor()
  await cards.getByText('待老板支付续单').waitFor()
  expect(await cards.getByRole('button', { name: '续单' }).count()).toBe(0)

  // Until somebody takes the request, its staff member waits there, and can go on later.
  await press('转单', cards)
  await press('代客发单')
  const waiting = page.getByRole('dialog').filter({ hasText: '暂无达人接单' })
  await waiting.waitFor()
  await press('关闭', waiting)
  await centre.getByText('暂无订单').waitFor()
  await centre.getByRole('tab', { name: '派单中' }).click()
  const request = cards.filter({ hasText: `转自订单 ${order?.order_no}` })
  await press('去下单', request)
  await waiting.waitFor()
  await press('关闭', waiting)
  await press('取消需求', request)
  await press('取消需求', page.getByRole('alertdialog'))
  await told('需求已取消，来源订单已恢复进行中')
  await request.waitFor({ state: 'detached' })

  await centre.getByRole('tab', { name: '进行中' }).click()
  const restored = cards.filter({ hasText: order?.order_no })
  await press('结单', restored)
  await press('结单', page.getByRole('alertdialog'))
  await restored.waitFor({ state: 'detached' })
  expect(order?.status).toBe(3)
})

test('a card stays under the pointer when the one above it goes', async () => {
  const numberOf = async (place: number) =>
    /LM\d+/.exec(await cards.nth(place).innerText())?.[0] ?? ''
  const [first, second] = [await numberOf(0), await numberOf(1)]
  const pointed = cards.filter({ hasText: second })
  await pointed.hover()
  const before = await pointed.boundingBox()

  Object.assign(platform.world.orders.get(first) ?? {}, { status: 3 })
  await centre.getByRole('button', { name: '刷新' }).press('Enter')
  await cards.filter({ hasText: first }).waitFor({ state: 'detached' })
  expect(await pointed.boundingBox()).toEqual(before)
})
