import { expect, test } from 'vitest'
import { callAs } from '@/standins/platform/callAs'
import { loseAnswer, picture, until } from './support/client'
import { drawn, holdAnswer } from './support/late'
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
  await loseAnswer(page, '/talent/csRenewOrder')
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

const refresh = centre.getByRole('button', { name: '刷新' })
const rows = centre.locator('fieldset')
const scrollTo = (top: number) =>
  rows.first().evaluate((row, top) => row.parentElement?.scrollTo({ top }), top)

/** Further orders like one that is in service, newest first. */
function addOrders(count: number): string[] {
  const { orders } = platform.world
  const like = [...orders.values()].find(({ status }) => status === 2)
  const numbers = Array.from({ length: count }, (_, place) => `LM9${place + 10}`)
  if (like) for (const order_no of numbers) orders.set(order_no, { ...like, order_no })
  return numbers.reverse()
}

test('whatever a refresh changes, nothing moves under the pointer', async () => {
  const [first = '', second, third = '', fourth, last = ''] = addOrders(5)
  await centre.getByLabel('搜索派单中心').fill('LM91')
  await until('the found orders', async () => (await cards.count()) === 5)
  for (const { scrolled = 0, pointed, changed, status = 3 } of [
    { pointed: second, changed: first },
    { pointed: second, changed: first, status: 2 },
    { pointed: second, changed: first, scrolled: 60 },
    { pointed: fourth, changed: last, scrolled: 1000 },
    { pointed: third, changed: third },
  ]) {
    await scrollTo(scrolled)
    const card = cards.filter({ hasText: pointed })
    await card.hover()
    const before = await card.boundingBox()
    Object.assign(platform.world.orders.get(changed) ?? {}, { status })
    await refresh.press('Enter')
    const row = rows.filter({ hasText: changed })
    await row.filter(status === 3 ? { hasText: '已失效' } : {}).waitFor()
    expect(await card.boundingBox()).toEqual(before)
    await page.mouse.move(0, 0)
    await until(changed, async () => (await row.count()) === (status === 3 ? 0 : 1))
  }
})

test('the keyboard goes on where an order was ended', async () => {
  await cards.first().getByRole('button', { name: '结单' }).press('Enter')
  const confirm = page.getByRole('alertdialog').getByRole('button', { name: '结单' })
  // It takes no key before it takes clicks.
  await confirm.click({ trial: true })
  await confirm.press('Enter')
  await until('the shorter list', async () => (await cards.count()) === 1)
  await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  await page.keyboard.press('Tab')
  expect(await cards.locator(':focus').count()).toBe(1)
})

test('whoever reaches the end during a refresh gets the next page after it', async () => {
  addOrders(30)
  await centre.getByLabel('搜索派单中心').fill('LM9')
  await until('the first page', async () => (await cards.count()) === 20)
  const answer = holdAnswer(platform, page, { path: '/talent/csOrderList' })
  await refresh.press('Enter')
  await scrollTo(1e6)
  await drawn(page)
  await answer()
  await until('the next page', async () => (await cards.count()) === 30)
})

test('whoever leaves the club’s staff sees nothing more of its customers', async () => {
  const setRole = (who: 'customer' | 'customer service', role: number) => {
    const body = { club_id: 1, target_uid: accountOf(platform, who).uid, role }
    return callAs(platform, accountOf(platform, 'club owner').uid, '/club/admin/setRole', body)
  }
  // One of the answers that tell him of somebody else's new role gets lost.
  const reads = () => platform.control.received({ path: '/club/admin/myRole' }).length
  const before = reads()
  platform.control.break({ path: '/club/admin/myRole', times: 1, status: 502 })
  await setRole('customer', 4)
  await until('the second look', async () => reads() > before + 1)
  expect(await centre.isVisible()).toBe(true)

  // Nobody is told of what happened while his line was away.
  const line = { uid: accountOf(platform, 'customer service').uid }
  platform.control.setMessagingManners({ tellsMissed: false })
  platform.control.disconnect({ ...line, lasting: true })
  await setRole('customer service', 0)
  platform.control.reconnect(line)
  await centre.waitFor({ state: 'detached' })
})
