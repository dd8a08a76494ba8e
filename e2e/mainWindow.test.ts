import { expect, test } from 'vitest'
import type { useClubStore } from '@/client/core/stores/club'
import { picture, until } from './support/client'
import { holdAnswer } from './support/late'
import { accountOf, startSignedIn } from './support/signIn'

const { platform, client, page } = await startSignedIn('customer')

const clubs = () => page.getByRole('navigation', { name: '俱乐部' }).getByRole('button')

test('whoever chooses to be invisible sees it at once', async () => {
  await page.getByRole('button', { name: '林间小鹿，在线' }).hover()
  await page.getByRole('button', { name: '在线状态' }).hover()
  await page.getByRole('menuitemradio', { name: '隐身' }).hover()
  await picture(page, 'profile-card')
  await page.getByRole('menuitemradio', { name: '隐身' }).click()
  await page.getByRole('button', { name: '林间小鹿，隐身' }).waitFor()
})

test('a text of the own card can be marked past its edge, which then closes it', async () => {
  await page.getByRole('button', { name: /^林间小鹿，/ }).hover()
  const card = page.getByText('个人资料')
  await page.getByText(/ID \d/).locator('span').hover()
  await page.mouse.down()
  await page.mouse.move(700, 500, { steps: 5 })
  // By then it would have closed.
  await page.waitForTimeout(300)
  expect(await card.isVisible()).toBe(true)
  await page.mouse.up()
  await card.waitFor({ state: 'detached' })
})

test('the title bar moves the window wherever it has no button', async () => {
  const regions = await page.getByRole('banner').evaluate((bar) => {
    const regionOf = (part: Element) => getComputedStyle(part).getPropertyValue('app-region')
    const parts = [...bar.querySelectorAll('*')].filter((part) => !part.closest('button'))
    return { buttons: [...bar.querySelectorAll('button')].map(regionOf), rest: parts.map(regionOf) }
  })
  expect(new Set(regions.buttons)).toEqual(new Set(['no-drag']))
  expect(regions.rest).not.toContain('no-drag')
})

test.each([
  [1280, '#/clubs/1', 'hidden'],
  [1600, '#/clubs/1', 'visible'],
  [1280, '#/', 'visible'],
] as const)(
  '%i px wide, the pictures in the title bar of %s are %s',
  async (width, route, state) => {
    await page.setViewportSize({ width, height: 800 })
    await page.evaluate((route) => location.assign(route), route)
    await page.getByText('搜索俱乐部、陪玩达人').waitFor({ state })
    const titleBar = page.getByRole('banner')
    expect(await titleBar.evaluate((bar) => bar.scrollWidth - bar.clientWidth)).toBe(0)
  },
)

test('a voice room in the background pushes nothing out of the smallest window', async () => {
  await page.setViewportSize({ width: 1280, height: 800 })
  await page.evaluate(async () => {
    location.assign('#/clubs/1')
    await window.AppBridge?.window.openFloating({ kind: 'voice', title: '深夜开黑', roomId: 1 })
  })
  await page.getByRole('region', { name: '语音房托管' }).waitFor()
  const close = page.getByRole('button', { name: '关闭' })
  expect(await close.evaluate((button) => button.getBoundingClientRect().right)).toBeLessThan(1280)
  await page.evaluate(() => window.AppBridge?.window.closeFloating())
})

test('a club that is followed and left at once does not come back', async () => {
  const { uid } = accountOf(platform, 'customer')
  const followed = platform.world.accounts.get(uid)?.followed_clubs
  const names = () => clubs().evaluateAll((buttons) => buttons.map((one) => one.ariaLabel))
  await until('the followed clubs', async () => (await names()).includes('栗子小屋'))

  // With its cache, Chromium holds a request back while the same one is under way.
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Network.enable')
  await devTools.send('Network.setCacheDisabled', { cacheDisabled: true })

  const list = [...platform.world.clubs.values()].filter(({ name }) => name === '月光邮局')
  const answerFirst = holdAnswer(platform, page, { path: '/club/follow', code: 0, data: { list } })
  await page.evaluate(notifyFollowChanged)
  followed?.delete(5)
  await page.evaluate(notifyFollowChanged)
  await until('the newest list', async () => !(await names()).includes('栗子小屋'))
  const newest = await names()
  expect(newest).toContain('白夜战术社')
  await answerFirst()
  expect(await names()).toEqual(newest)
})

test('by keyboard alone: open a club, then log out to the sign-in window', async () => {
  await clubs().first().focus()
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await until('the club', async () => page.url().endsWith('/clubs/2'))
  expect(await clubs().nth(1).getAttribute('aria-pressed')).toBe('true')

  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: '在线状态' }).waitFor()
  await page.keyboard.press('Shift+Tab')
  await page.keyboard.press('Enter')
  // It takes no key before it takes clicks.
  await page
    .getByRole('alertdialog')
    .getByRole('button', { name: '退出登录' })
    .click({ trial: true })
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')

  const auth = await client.window('auth')
  await auth.getByLabel('手机号').waitFor()
  expect(await client.hasWindow('main')).toBe(false)
})

/** Runs in the page: what every follow button does once the server has agreed. */
function notifyFollowChanged() {
  const root = document.querySelector('#app') as unknown as {
    __vue_app__: { config: { globalProperties: { $pinia: { _s: Map<string, ClubStore> } } } }
  }
  root.__vue_app__.config.globalProperties.$pinia._s.get('club')?.notifyFollowChanged()
}
type ClubStore = ReturnType<typeof useClubStore>
