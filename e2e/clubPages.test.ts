import { expect, test } from 'vitest'
import { picture, until } from './support/client'
import { startSignedIn } from './support/signIn'

const { platform, page } = await startSignedIn('customer')

const customer = 10_001
const go = (route: string) => page.evaluate((route) => location.assign(route), route)
const button = (name: string) => page.getByRole('button', { name, exact: true })

test('nothing that a club writes leads the client away or covers it', async () => {
  await go('#/clubs/1/notice')
  await page.getByText('关于防范私下交易的提醒').click()
  await page.getByRole('link', { name: '回到顶部' }).click()
  await page.getByRole('link', { name: '空链接' }).click({ button: 'middle' })
  await picture(page, 'notice')
  const { title, elements } = await page.getByRole('dialog').evaluate((dialog) => ({
    title: document.title,
    elements: dialog.querySelectorAll('form, iframe, input, style').length,
  }))
  expect({ title, elements, route: new URL(page.url()).hash }).toEqual({
    title: expect.not.stringContaining('taken'),
    elements: 0,
    route: '#/clubs/1/notice',
  })
  // Text that covered the dialog would take this click.
  await button('关闭').click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
})

test('the activity page works inside the client and has no hold of it', async () => {
  await go('#/activity')
  const activity = page.frameLocator('iframe[title="活动"]')
  await activity.getByText('请在客户端内打开本页').waitFor()
  const found = await activity.locator('body').evaluate(() => {
    let isHeld = false
    try {
      if (window.top) window.top.location.href = 'https://elsewhere.example'
    } catch {
      isHeld = true
    }
    return { isHeld, hasBridge: 'AppBridge' in window }
  })
  expect(found).toEqual({ isHeld: true, hasBridge: false })
  expect(new URL(page.url()).hash).toBe('#/activity')
})

test('a page that could not be loaded says so, and comes once the server is back', async () => {
  for (const [route, shown] of [
    ['#/clubs/1/price-list', '全部价目图'],
    ['#/orders', '已完成'],
  ] as const) {
    platform.control.break({ status: 503 })
    await go(route)
    await page.getByRole('alert').getByText('加载失败').waitFor()
    platform.control.mend()
    await page.getByText(shown).first().waitFor()
  }
})

test('a store card costs what is shown, and never looks refused once it is paid for', async () => {
  await go('#/clubs/1/store-card')
  await button('购买').first().click()
  expect(await button('确认购买').isDisabled()).toBe(true)
  await page.getByRole('checkbox').check()
  for (const card of platform.world.storeCards) card.price += 1
  await button('确认购买').click()
  await page.getByText('确认使用 1,001钻石 购买 云朵卡？').waitFor()
  platform.control.break({ path: '/user/balance', status: 500 })
  await button('确认购买').click()
  await page.getByText('购买成功').waitFor()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await until('both cards', async () => (await page.getByText('已持有').count()) === 2)
  platform.control.mend()
})

test('who asks to join a group chat writes there once the club lets them in', async () => {
  await go('#/clubs/1/chat')
  await button('申请加入').first().click()
  await page.getByLabel('申请信息').fill('带带我')
  await button('发送申请').click()
  await button('等待审核').waitFor()
  const asked = platform.control.received({ path: '/club/groupChats' })
  const application = asked.findLast(({ method }) => method === 'POST')
  platform.control.approveGroupChat({
    uid: customer,
    chatId: Number(application?.body.group_chat_id),
  })
  await button('刷新').click()
  await button('等待审核').waitFor({ state: 'detached' })
  await page.getByRole('tab', { name: '已加入' }).click()
  await until('both chats', async () => (await button('打开群聊').count()) === 2)
})

test.each([
  [
    'pressed again',
    async () => {
      await page.keyboard.press('Enter')
      await page.getByText('充值成功').waitFor()
      await page.keyboard.press('Enter')
    },
  ],
  [
    'held',
    async () => {
      for (let repeat = 0; repeat < 30; repeat++) {
        await page.keyboard.down('Enter')
        await page.waitForTimeout(30)
      }
      await page.keyboard.up('Enter')
    },
  ],
])('a store card is recharged once when Enter is %s', async (_, press) => {
  const balance = () => platform.world.accounts.get(customer)?.store_cards[0]?.balance ?? 0
  const before = balance()
  await go('#/clubs/1/store-card')
  await button('充值').last().click()
  await page.getByLabel('充值数量').click()
  // After the 100 that are offered.
  await page.keyboard.type('0')
  await press()
  await page.waitForTimeout(300)
  expect(balance()).toBe(before + 1000)
  await page.keyboard.press('Escape')
})
