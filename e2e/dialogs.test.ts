import type { Page } from 'playwright-core'
import { beforeEach, expect, test } from 'vitest'
import { picture, until } from './support/client'
import { holdAnswer } from './support/late'
import { accountOf, fillPasswordForm, startSignedIn } from './support/signIn'

const { platform, client, page } = await startSignedIn('customer')
beforeEach(async () => {
  platform.control.mend()
  // What a failed test has left open.
  await page.keyboard.press('Escape')
})

const button = (name: string) => page.getByRole('button', { name, exact: true }).first()
const dialog = (name: string) => page.getByRole('dialog', { name })
const toast = (text: string) => page.locator('[data-sonner-toast]', { hasText: text })

/** Types on; the answer comes late and is wrong by then. */
async function typeWithLateAnswer(typed: string, keywords: string) {
  const data = { list: [{ id: 1, name: '过时的俱乐部' }] }
  const answer = holdAnswer(platform, page, { path: '/club/index', code: 0, data })
  await page.keyboard.type(typed)
  await until(`the search for ${keywords}`, async () =>
    platform.control.received().some(({ query }) => query.keywords === keywords),
  )
  return answer
}

test('search shows only what was asked for last, and leads to a club by keyboard', async () => {
  const search = dialog('全局搜索')
  const results = search.getByRole('listitem')
  await button('搜索').click()

  const overtaken = await typeWithLateAnswer('云', '云')
  await page.keyboard.type('屿')
  await search.getByText('云屿电竞').waitFor()
  await overtaken()
  expect(await results.allInnerTexts()).toEqual([expect.stringContaining('云屿电竞')])
  await picture(page, 'search')

  const unwanted = await typeWithLateAnswer('电', '云屿电')
  await search.getByRole('button', { name: '清空' }).click()
  await unwanted()
  expect(await search.getByText('输入关键词搜索俱乐部').isVisible()).toBe(true)

  await page.keyboard.type('糖')
  await results.getByText('糖罐子俱乐部').waitFor()
  await until('the focus on the result', async () => {
    await page.keyboard.press('Tab')
    return page.evaluate(() => document.activeElement?.textContent?.trim() === '俱乐部主页')
  })
  await page.keyboard.press('Enter')
  await search.waitFor({ state: 'detached' })
  await page.waitForURL(/#\/clubs\/2$/)
})

test('the help centre closes once a page is open, and stays when there is none', async () => {
  const helps = { privacy: `${platform.url}/api/help/index.html?type=privacy` }
  platform.control.break({ path: '/index/siteConfig', code: 0, data: { helps } })
  await page.reload()
  await button('帮助').click()
  await button('成为陪玩').click()
  await toast('暂未配置成为陪玩地址').waitFor()
  expect(await dialog('帮助中心').isVisible()).toBe(true)
  await button('隐私政策').click()
  await dialog('帮助中心').waitFor({ state: 'detached' })
})

test('an invitation code is copied, pasted and bound', async () => {
  await button('邀请好友').click()
  // Lower than the window's own buttons, which a second click would meet.
  expect((await button('关闭邀请好友弹窗').boundingBox())?.y).toBeGreaterThan(48)
  await button('复制邀请码').click()
  await toast('邀请码已复制').waitFor()
  await page.keyboard.press('Escape')
  await dialog('邀请好友').waitFor({ state: 'detached' })

  await button('填邀请码').click()
  const field = page.getByLabel('邀请码', { exact: true })
  await field.click()
  await page.keyboard.press('ControlOrMeta+KeyV')
  await page.keyboard.press('Enter')
  await toast('不能填写自己的邀请码').waitFor()
  expect(await field.inputValue()).toBe('LM10001')

  await field.fill(' LM10002 ')
  await page.keyboard.press('Enter')
  await toast('邀请码绑定成功').waitFor()
  await dialog('填写邀请码').waitFor({ state: 'detached' })
  expect(platform.world.accounts.get(10001)?.invited_by).toBe('LM10002')
})

test('a closed dialog leaves nothing behind in memory', async () => {
  await button('帮助').click()
  const closed = await dialog('帮助中心').evaluateHandle((element) => new WeakRef(element))
  await page.keyboard.press('Escape')
  await dialog('帮助中心').waitFor({ state: 'detached' })
  await until('the end of the dialog', async () => {
    await page.requestGC()
    return closed.evaluate((element) => element.deref() === undefined)
  })
})

test('customer service is written to in the message window', async () => {
  await button('平台客服').click()
  const staff = dialog('平台客服').getByRole('listitem').filter({ hasText: '木棉' })
  await staff.getByRole('button', { name: '联系' }).click()
  const messages = await client.window('message')
  await messages.getByRole('heading', { name: '平台客服·木棉' }).waitFor()
})

const viewer = "document.querySelector('#app').__vue_app__.config.globalProperties.$imageViewer"
test.each([
  ['查看图片', () => page.evaluate(`${viewer}.open(document.images[0].src)`)],
  ['俱乐部售后客服', () => button('售后客服').click()],
  ['星野辰的资料', () => button('星野辰').click()],
  ['全局搜索', () => button('搜索').click()],
  ['陪玩考试', () => button('考试').click()],
])('whoever is led to another page sees it, and no longer "%s"', async (name, open) => {
  await page.evaluate(() => location.assign('#/clubs/1'))
  await button('售后客服').waitFor()
  await open()
  await dialog(name).waitFor()
  const messages = await client.window('message')
  await messages.evaluate(() => window.AppBridge?.window.navigateMain('/wallet'))
  await page.waitForURL(/#\/wallet$/)
  await dialog(name).waitFor({ state: 'detached' })
})

test('a card stays when its page writes into the address what was searched there', async () => {
  await page.evaluate(() => location.assign('#/clubs/1'))
  await button('星野辰').waitFor()
  await page.getByPlaceholder('搜索达人昵称或关键词').fill('星')
  await button('星野辰').click()
  await page.waitForURL(/talent_keywords/)
  expect(await dialog('星野辰的资料').isVisible()).toBe(true)
  await page.keyboard.press('Escape')
})

const realNamePage = () =>
  `${platform.url}/pages/real-name?uid=${accountOf(platform, 'customer').uid}`
const gate = (page: Page) => page.getByRole('dialog', { name: '实名认证' })

function askForRealName(path: string) {
  const data = { url: realNamePage(), expire_in: 60 }
  platform.control.break({ path, times: 1, code: 2001, msg: '请先完成实名认证', data })
}

test('a real name that the server asks for is verified by phone', async () => {
  const account = platform.world.accounts.get(accountOf(platform, 'customer').uid)
  if (account) account.auth_status = 0
  askForRealName('/user/inviteLink')
  await button('邀请好友').click()
  await gate(page).getByText('二维码将在 1:00 后失效').waitFor()
  await page.keyboard.press('Escape')
  await gate(page).waitFor({ state: 'detached' })
  await page.waitForFunction(() => document.activeElement?.ariaLabel === '关闭邀请好友弹窗')
  await page.keyboard.press('Escape')

  askForRealName('/user/inviteLink')
  await button('邀请好友').click()
  await gate(page).waitFor()
  await fetch(realNamePage())
  await toast('实名认证已完成').waitFor()
  await gate(page).waitFor({ state: 'detached' })
})

test('a session that the server has ended leads back to the sign-in window', async () => {
  const { uid, mobile, password } = accountOf(platform, 'customer')
  platform.control.revoke({ uid })
  await button('搜索').click()
  await page.keyboard.type('云')

  const auth = await client.window('auth')
  askForRealName('/user/login')
  await fillPasswordForm(auth, mobile, password)
  await auth.getByRole('button', { name: '登录', exact: true }).click()
  await gate(auth).waitFor()
  expect(await client.hasWindow('main')).toBe(false)
})
