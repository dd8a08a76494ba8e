import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { loseAnswer, picture, until } from './support/client'
import { accountOf, startTogether } from './support/signIn'

const {
  platform,
  people: [{ client: customer, page: customerPage }, { page: talentPage }],
} = await startTogether('customer', 'talent')

const panelOf = (page: Page) => page.getByRole('dialog', { name: '赠送礼物' })
async function send(page: Page) {
  await panelOf(page).getByRole('button', { name: '立即赠送' }).click()
  await page.getByRole('button', { name: '赠送', exact: true }).click()
  await page.getByText('赠送成功').waitFor()
}
/** The talent is told for a moment. */
async function sendToTalent(page: Page, gift: string) {
  const told = talentPage.getByRole('status').getByText(`${gift} × 1`).waitFor()
  await send(page)
  await told
}

test('who lacks diamonds buys some on the way, and the gift is on the wall at once', async () => {
  const account = platform.world.accounts.get(accountOf(platform, 'customer').uid)
  if (account) account.zs = 100
  const { uid } = accountOf(platform, 'talent')
  await customerPage.evaluate((uid) => location.assign(`#/clubs/1/users/${uid}`), uid)
  const onWall = customerPage.getByRole('figure').filter({ hasText: '银河列车' })
  expect(await onWall.innerText()).toContain('×4')

  await customerPage.getByRole('button', { name: '打赏' }).click()
  const panel = panelOf(customerPage)
  await panel.getByRole('button', { name: '银河列车' }).click()
  expect(await panel.getByRole('button', { name: '立即赠送' }).isDisabled()).toBe(true)
  await panel.getByRole('button', { name: '剩余钻石 100' }).click()
  await customerPage.getByText('6,480 钻石').click()
  const [order] = await until('the order', async () => {
    const orders = [...platform.world.recharges.keys()]
    return orders.length > 0 && orders
  })
  await fetch(`${platform.url}/pages/pay?order_no=${order}`)
  await panel.getByText('剩余钻石 6,580').waitFor()
  await picture(customerPage, 'gift-after-recharge')

  // Its answer gets lost: the same gift is sent again, and given once.
  await loseAnswer(customerPage, '/gift/send')
  await sendToTalent(customerPage, '银河列车')
  expect(platform.world.sentGifts.size).toBe(1)
  await until('the wall', async () => (await onWall.innerText()).includes('×5'))
})

test('from a chat it goes to the one who is there', async () => {
  await customerPage.evaluate(() => window.AppBridge?.window.openMessageWindow())
  const messages = await customer.window('message')
  await messages.getByRole('button', { name: '星野辰' }).first().click()
  await customerPage.evaluate(() => location.assign('#/wallet'))
  const balance = () => {
    const { zs } = platform.world.accounts.get(accountOf(platform, 'customer').uid) ?? {}
    return customerPage.getByRole('button', { name: `钻石 ${zs?.toLocaleString('zh-CN')}` })
  }
  const before = balance()
  await before.waitFor()
  await messages.getByRole('button', { name: '送礼' }).click()
  await panelOf(messages).getByRole('button', { name: '奶油蛋糕' }).click()
  await sendToTalent(messages, '奶油蛋糕')
  await picture(talentPage, 'gift-told')
  await balance().waitFor()
  expect(await before.count()).toBe(0)
})

test('a chat bubble that is put on in one window is worn in the other', async () => {
  const messages = await customer.window('message')
  await messages.getByRole('textbox').last().fill('新气泡好看吗')
  await messages.keyboard.press('Enter')
  const said = messages.locator('.select-text', { hasText: '新气泡好看吗' })
  const colour = () => said.evaluate((bubble) => getComputedStyle(bubble).color)
  await said.locator('canvas').waitFor()
  const before = await colour()
  await customerPage.evaluate(() => location.assign('#/mine?section=inventory'))
  const bubble = customerPage.getByRole('article').filter({ hasText: '日落大道' })
  await bubble.getByRole('button', { name: '立即使用' }).click()
  await until('the new bubble', async () => (await colour()) !== before)
  await picture(messages, 'new-bubble')
})
