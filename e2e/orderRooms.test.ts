import type { Page } from 'playwright-core'
import { beforeEach, expect, test } from 'vitest'
import type { Preferences } from '@/shared/settings/preferencesSchema'
import { callAs } from '@/standins/platform/callAs'
import { picture, until } from './support/client'
import { holdAnswer } from './support/late'
import { accountOf, startTogether } from './support/signIn'

const {
  platform,
  people: [{ client: customer, page: customerPage }, { page: talentPage }, { page: guestPage }],
} = await startTogether('customer', 'talent', 'second talent')
const buyerUid = accountOf(platform, 'customer').uid
const talentUid = accountOf(platform, 'talent').uid
const guestUid = accountOf(platform, 'second talent').uid

const ordersOf = (talent?: number) =>
  [...platform.world.orders.values()].filter(
    ({ uid, status, exam, talent_uids }) =>
      uid === buyerUid && status === 2 && !exam && (!talent || talent_uids.includes(talent)),
  )
const [order] = ordersOf(talentUid)
const other = ordersOf().find((one) => one !== order)
if (!order || !other) throw new Error('Two orders in service are needed')

const go = (page: Page, path: string) => page.evaluate((path) => location.assign(`#${path}`), path)
const enter = (page: Page, { room_id, order_no } = order) =>
  go(page, `/order-rooms/${room_id}?order_no=${order_no}`)
const entered = () => customerPage.getByText(/\d 人在线/).waitFor()
const button = (name: string | RegExp, page = customerPage) =>
  page.getByRole('button', { name, exact: true })
const route = () => customerPage.evaluate(() => location.hash)
const received = (path: string) => platform.control.received({ path }).length
const isAt = (name: string) => until(name, async () => (await route()).startsWith(`#/${name}`))

/** Where the server and the realtime service have the customer. */
const roomsOfCustomer = () =>
  [...platform.world.rooms.values()]
    .filter(({ members }) => members.has(buyerUid))
    .map(({ room_id }) => room_id)
const isSilent = () => platform.world.media.seatsOf({ uid: buyerUid }).length === 0
const isGone = () => roomsOfCustomer().length === 0 && isSilent()

const exitBy = (exitRoomBehavior: Preferences['interaction']['exitRoomBehavior']) =>
  customerPage.evaluate(
    (exitRoomBehavior) =>
      window.AppBridge?.preferences.patch({ interaction: { exitRoomBehavior } }),
    exitRoomBehavior,
  )

const tell = (event: string, data: object, from?: string, ts?: number) =>
  platform.control.post({
    group: platform.world.rooms.get(order.room_id)?.im_group_id,
    from,
    signal: { type: 'voice_room_update', event, data: { room_id: order.room_id, ...data }, ts },
  })
const kick = { uid: buyerUid, im_user_id: `t_${buyerUid}`, is_kick: 1 }

/** Each test begins without a room, and as if the last one had been left long ago. */
beforeEach(async () => {
  await exitBy('neverAsk')
  await go(customerPage, '/wallet')
  await isAt('wallet')
  await until('the room to be left', async () => {
    if (await button('退出房间').isVisible()) {
      await button('退出房间').click()
      await button('确认离开').click()
      await button('退出房间').waitFor({ state: 'detached' })
    }
    return isGone()
  })
  await customerPage.evaluate(() => sessionStorage.clear())
})

test('whoever goes away while the room is being entered is in no room afterwards', async () => {
  const join = holdAnswer(platform, customerPage, { path: '/voice/joinRoom' })
  const joins = received('/voice/joinRoom')
  await enter(customerPage)
  await customerPage.getByText('连接中').waitFor()
  await until('the entry', async () => received('/voice/joinRoom') > joins)
  await go(customerPage, '/wallet')
  await join()
  await until('the room to be left', async () => isGone())

  const sit = holdAnswer(platform, customerPage, { path: '/voice/mic/apply' })
  await enter(customerPage)
  await until('the room', async () => roomsOfCustomer().includes(order.room_id))
  await enter(customerPage, other)
  await sit()
  await entered()
  expect(roomsOfCustomer()).toEqual([other.room_id])
  expect(await customerPage.getByRole('listitem').getByText('失败').count()).toBe(0)
})

test('buyer and talent meet, and the way back to the room knows the order', async () => {
  await go(customerPage, `/order-rooms/${order.room_id}`)
  await entered()
  // The order becomes known when its room is entered already.
  await enter(customerPage)
  await button('服务续时').waitFor()
  await enter(talentPage)
  for (const page of [customerPage, talentPage]) await page.getByText('2 人在线').waitFor()
  await picture(customerPage, 'order-room')
  await picture(talentPage, 'order-room-talent')
  const joins = received('/voice/joinRoom')

  await button('订单房首页').click()
  await until('the route', async () => !(await route()).includes('order_no'))
  await button('服务续时').waitFor()

  await button('浮窗').click()
  await until('the main window to go', async () => !(await customer.look('main'))?.visible)
  const floating = await customer.window('floating')
  await floating.getByText('星野辰').waitFor()
  await customerPage.evaluate(() => window.AppBridge?.window.showMain())
  await until('the floating window to go', async () => !(await customer.hasWindow('floating')))

  const message = customerPage.getByRole('textbox', { name: '说点什么吧' })
  await message.fill('马上回来')
  await exitBy('floatWindow')
  await go(customerPage, '/wallet')
  // The talk goes on although the order can't be read at first.
  platform.control.break({ path: '/user/orderDetail', times: 2, status: 500 })
  await button(/^返回房间/).click()
  await button('服务续时').waitFor()
  expect(await message.innerText()).toBe('马上回来')
  expect(await route()).toContain(order.order_no)
  expect(received('/voice/joinRoom')).toBe(joins)
})

test('a guest comes by invitation only, and goes when a talent says so', async () => {
  const refusal = guestPage.getByText('仅订单成员和受邀用户可以进入').waitFor()
  await Promise.all([enter(customerPage), enter(talentPage), enter(guestPage)])
  await refusal
  await go(guestPage, '/wallet')

  await button('邀请').click()
  await customerPage.getByRole('textbox', { name: '搜索用户' }).fill(`${guestUid}`)
  await button('搜索').click()
  await button('确认邀请').click()
  await customerPage.getByText('邀请已发送').waitFor()
  await enter(guestPage)
  const guestName = platform.world.users.get(guestUid)?.nickname ?? ''
  const guest = talentPage.getByRole('complementary').getByText(guestName)
  await guest.click({ button: 'right' })
  await talentPage.getByRole('menuitem', { name: '踢出房间' }).click()
  // So late that the kick's own signal asks again meanwhile.
  let looks = 0
  await talentPage.route('**/voice/memberList*', async (route) => {
    const response = await route.fetch()
    looks++
    await until('the next look', async () => looks > 1)
    await route.fulfill({ response })
  })
  const told = Promise.all([
    talentPage.getByText('已踢出房间').waitFor(),
    guestPage.getByText('你已被踢出订单房').waitFor(),
  ])
  await button('踢出', talentPage).click()
  await told
  // Where they came from: no list of the order centre has the order for them.
  await guestPage.waitForURL(/#\/wallet$/)
  await guest.waitFor({ state: 'detached' })
})

test('one question at most comes before another page', async () => {
  await enter(customerPage)
  await entered()
  const questions = customerPage.getByRole('alertdialog')

  await exitBy('alwaysAsk')
  for (const [page, question] of [
    ['/wallet', '离开当前订单房？'],
    ['/clubs/1/channel', '离开当前订单语聊房？'],
    [`/order-rooms/${other.room_id}`, '离开当前订单语聊房？'],
  ] as const) {
    await go(customerPage, page)
    await questions.getByText(question).waitFor()
    expect(await questions.count()).toBe(1)
    await button('取消').click()
    await questions.waitFor({ state: 'detached' })
    expect(await route()).toContain(`/order-rooms/${order.room_id}`)
  }
  expect(roomsOfCustomer()).toEqual([order.room_id])

  await exitBy('neverAsk')
  await go(customerPage, '/clubs/1/channel')
  await isAt('clubs/1/channel')
  expect(await questions.count()).toBe(0)
  await until('the order room to be left', async () => !roomsOfCustomer().includes(order.room_id))
})

test('only the server can send the user away, also from a room that floats', async () => {
  await exitBy('floatWindow')
  await enter(customerPage)
  await entered()
  await go(customerPage, '/wallet')
  await customer.window('floating')

  tell('member_leave', kick, `t_${talentUid}`)
  // Once more, after ten minutes.
  tell('member_leave', kick, undefined, Date.now() / 1000 - 600)
  tell('order_completed', { order_no: order.order_no }, `t_${talentUid}`)
  tell('order_completed', { order_no: other.order_no })
  tell('mic_update', {})
  const reads = received('/voice/memberList')
  await until('the members to be read', async () => received('/voice/memberList') > reads)
  expect(await route()).toBe('#/wallet')

  tell('member_leave', kick)
  await customerPage.getByText('你已被踢出订单房').waitFor()
  await isAt('orders')
  expect(await customer.hasWindow('floating')).toBe(false)
})

test('whoever turns back on the way out is still in the room', async () => {
  await enter(customerPage)
  await entered()
  const [back, home] = await Promise.all(
    ['返回首页', '订单房首页'].map((name) => button(name).elementHandle()),
  )
  // Faster than any hand, and as fast as one while a page is still being loaded.
  await customerPage.evaluate(
    (clicked) => {
      for (const one of clicked) (one as HTMLElement).click()
    },
    [back, home],
  )
  await customerPage.getByRole('textbox', { name: '说点什么吧' }).fill('还在')
  await button('发送').click()
  await customerPage.getByRole('log', { name: '消息' }).getByText('还在').waitFor()
  expect(roomsOfCustomer()).toEqual([order.room_id])
})

test('whoever left on another device talks to nobody, and is told', async () => {
  await enter(customerPage)
  await entered()
  await callAs(platform, buyerUid, '/voice/leaveRoom', { room_id: order.room_id })
  await customerPage.getByText('已离开订单房').waitFor()
  await isAt('orders')
  expect(isSilent()).toBe(true)
})

test('the order is completed in the room that was entered last', async () => {
  await enter(customerPage, other)
  await entered()
  await enter(customerPage)
  await customerPage.getByText(`订单号 ${order.order_no}`).waitFor()
  await entered()
  tell('order_completed', { order_no: order.order_no })
  await customerPage.getByText('订单已完成').waitFor()
  await isAt('orders')
  await until('the room to be left', async () => isGone())
})

test('nobody takes an order that was cancelled for completed', async () => {
  await enter(customerPage, other)
  await entered()
  const { uid } = accountOf(platform, 'customer service')
  await callAs(platform, uid, '/talent/csCancelOrder', { order_no: other.order_no })
  await customerPage.getByText('已离开频道').waitFor()
  await isAt('orders')
})

test('a room that could not be entered is entered when it is opened again', async () => {
  platform.control.break({ path: '/voice/joinRoom', times: 1, code: 1, msg: '房间繁忙' })
  await enter(customerPage)
  await button('重试').waitFor()
  await button('订单房首页').click()
  await entered()
})

test('an order that ends while its room is entered, or before, is shown in its list', async () => {
  platform.control.break({ path: '/voice/mic/micState', times: 1, held: true })
  await enter(customerPage)
  await until('the room', async () => roomsOfCustomer().includes(order.room_id))
  Object.assign(order, { status: 3, talent_status: 2 })
  platform.control.mend()
  await customerPage.getByText('订单已完成').waitFor()
  await isAt('orders?tab=my-order')

  await enter(customerPage)
  await customerPage.getByText('订单已结束').waitFor()
  await isAt('orders?tab=my-order')
})
