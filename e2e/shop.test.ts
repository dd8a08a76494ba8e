import { expect, test } from 'vitest'
import { picture, until } from './support/client'
import { holdAnswer } from './support/late'
import { accountOf, startTogether } from './support/signIn'

const {
  platform,
  people: [{ page }, { page: otherPage }],
} = await startTogether('customer', 'talent')

const go = (path: string) => page.evaluate((path) => location.assign(`#${path}`), path)
const article = (name: string) => page.getByRole('article').filter({ hasText: name })

test('a frame bought in the shop is seen by those in the same room', async () => {
  for (const one of [page, otherPage]) {
    await one.evaluate(() => location.assign('#/clubs/1/channel'))
    const channels = one.getByRole('navigation', { name: '频道' })
    await channels.getByRole('button', { name: '开黑一号' }).dblclick()
  }
  const seat = otherPage.getByRole('main').getByRole('button', { name: /(?<!查看)林间小鹿/ })
  await seat.locator('img[src*="frame-aurora"]').waitFor()

  await go('/shop')
  await article('星河漫游').getByRole('button', { name: '购买' }).click()
  const dialog = page.getByRole('dialog', { name: '购买头像框' })
  await dialog.getByRole('radio', { name: '30天' }).click()
  await picture(page, 'shop-purchase')
  const answer = holdAnswer(platform, page, { path: '/shop/purchase' })
  await dialog.getByRole('button', { name: '支付 352 钻石' }).click()
  await page.getByRole('button', { name: '确认支付' }).click()
  await dialog.locator('[aria-busy]').waitFor()
  // A second opening would pay a second time.
  await page.keyboard.press('Escape')
  expect(await dialog.isVisible()).toBe(true)

  const told = page.getByText('头像框购买成功，已立即使用').waitFor()
  await answer()
  await told
  await dialog.waitFor({ state: 'detached' })
  await page.getByText('12,528').waitFor()
  await article('星河漫游').getByText('已拥有').waitFor()
  await seat.locator('img[src*="frame-starlight"]').waitFor()
  await picture(page, 'shop')
})

const purchases = () => platform.control.received({ path: '/shop/purchase' }).length

test('whoever leaves the shop during a purchase wears it all the same', async () => {
  await article('枫林晚').getByRole('button', { name: '购买' }).click()
  const before = purchases()
  const answer = holdAnswer(platform, page, { path: '/shop/purchase' })
  await page.getByRole('button', { name: /^支付/ }).click()
  await page.getByRole('button', { name: '确认支付' }).click()
  await until('the purchase', async () => purchases() > before)
  await go('/wallet')
  const told = page.getByText('头像框购买成功，已立即使用').waitFor()
  await answer()
  await told
  const self = page.getByRole('button', { name: '林间小鹿，' })
  await self.locator('img[src*="frame-maple"]').waitFor()
  const { uid } = accountOf(platform, 'customer')
  const diamonds = platform.world.accounts.get(uid)?.zs.toLocaleString('zh-CN')
  await page.getByRole('button', { name: `钻石 ${diamonds}` }).waitFor()
})

test('how somebody takes part in the boards shows from the next count on', async () => {
  await go('/rank')
  const list = page.getByRole('main').getByRole('list')
  await list.getByText('林间小鹿').waitFor()
  await page.getByRole('radio', { name: '匿名参与' }).click()
  await page.getByText('设置已生效，将在下次榜单刷新后更新').waitFor()
  await page.getByRole('radio', { name: '匿名参与', checked: true }).waitFor()
  await list.getByText('林间小鹿').waitFor()

  platform.control.countRanks()
  await page.getByRole('button', { name: '刷新' }).click()
  await list.getByText('林间小鹿').waitFor({ state: 'detached' })
  await picture(page, 'ranks')

  await page.getByRole('tab', { name: '接单榜' }).click()
  await list.getByRole('button', { name: '达人主页' }).first().click()
  await page.waitForURL(/clubs\/1\/users\/\d+/)
})
