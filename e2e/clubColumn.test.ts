import type { Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { useClubStore } from '@/client/core/stores/club'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client, picture, until } from './support/client'
import { accountOf, signIn } from './support/signIn'

let platform: Platform
const clients: Client[] = []

beforeAll(async () => {
  platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
})
afterEach(async () => {
  platform.control.mend()
  await Promise.all(clients.splice(0).map((client) => client.stop()))
})
afterAll(() => platform.close())

function startClient(userData?: string) {
  const client = new Client(platform.url, { userData })
  clients.push(client)
  return client
}

const toolbar = (page: Page) => page.getByRole('complementary', { name: '右侧工具栏' })
const clubs = (page: Page) => page.getByRole('navigation', { name: '俱乐部' }).getByRole('button')

test('invisibility and a collapsed toolbar outlive a restart', async () => {
  const client = startClient()
  const page = await signIn(client, platform, 'talent')
  await page.getByRole('button', { name: '星野辰，在线' }).hover()
  await page.getByRole('button', { name: '在线状态' }).hover()
  await page.getByRole('menuitemradio', { name: '隐身' }).hover()
  await picture(page, 'profile-card')
  await page.getByRole('menuitemradio', { name: '隐身' }).click()
  await page.getByRole('button', { name: '星野辰，隐身' }).waitFor()

  const entry = (name: string) => toolbar(page).getByRole('button', { name })
  await entry('订单').click()
  await entry('考试').click()
  expect(await entry('订单').getAttribute('aria-pressed')).toBe('false')
  expect(await entry('考试').getAttribute('aria-pressed')).toBe('true')
  await entry('收起右侧栏').click()
  await toolbar(page).waitFor({ state: 'detached' })
  await client.stop()

  const again = await startClient(client.userData).window('main')
  await again.getByRole('button', { name: '星野辰，隐身' }).waitFor()
  expect(await toolbar(again).count()).toBe(0)
  await again.getByRole('button', { name: '展开右侧栏' }).click()
  await toolbar(again).waitFor()
})

test('a club that is followed and left at once does not come back', async () => {
  const page = await signIn(startClient(), platform, 'customer')
  const { uid } = accountOf(platform, 'customer')
  const followed = platform.world.accounts.get(uid)?.followed_clubs
  const names = () => clubs(page).evaluateAll((buttons) => buttons.map((one) => one.ariaLabel))
  await until('the followed clubs', async () => (await names()).includes('栗子小屋'))

  // With its cache, Chromium holds a request back while the same one is under way.
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Network.enable')
  await devTools.send('Network.setCacheDisabled', { cacheDisabled: true })

  const list = [...platform.world.clubs.values()].filter(({ name }) => name === '月光邮局')
  platform.control.break({ path: '/club/follow', times: 1, delay: 500, code: 0, data: { list } })
  await page.evaluate(notifyFollowChanged)
  followed?.delete(5)
  await page.evaluate(notifyFollowChanged)
  await until('the newest list', async () => !(await names()).includes('栗子小屋'))
  const newest = await names()
  expect(newest).toContain('白夜战术社')
  await page.waitForTimeout(800)
  expect(await names()).toEqual(newest)
})

test('by keyboard alone: open a club, then log out to the sign-in window', async () => {
  const client = startClient()
  const page = await signIn(client, platform, 'club owner')
  await clubs(page).first().focus()
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await until('the club', async () => page.url().endsWith('/clubs/2'))
  expect(await clubs(page).nth(1).getAttribute('aria-pressed')).toBe('true')

  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: '在线状态' }).waitFor()
  await page.keyboard.press('Shift+Tab')
  await page.keyboard.press('Enter')
  await page.getByRole('alertdialog', { name: '退出登录' }).waitFor()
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
