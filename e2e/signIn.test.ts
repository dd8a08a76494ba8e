import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client, picture, until } from './support/client'
import { accountOf, fillPasswordForm, signIn } from './support/signIn'

let platform: Platform
const clients: Client[] = []

beforeAll(async () => {
  platform = await startPlatform()
})
beforeEach(() => {
  platform.control.captcha({ behaviour: 'pass' })
  platform.control.update({ version: 'same' })
})
afterEach(async () => {
  platform.control.mend()
  await Promise.all(clients.splice(0).map((client) => client.stop()))
})
afterAll(() => platform.close())

function startClient(
  ...options: ConstructorParameters<typeof Client> extends [string, ...infer R] ? R : never
) {
  const client = new Client(platform.url, ...options)
  clients.push(client)
  return client
}

test('a customer signs in by SMS code and is remembered until the session ends', async () => {
  const { uid, mobile, code } = accountOf(platform, 'customer')
  const first = startClient()
  const page = await first.window('auth')
  await page.getByLabel('手机号').fill(mobile)
  await page.keyboard.press('Enter')
  await page.locator('[data-sonner-toast]', { hasText: '请先阅读并同意' }).waitFor()
  await page.getByRole('checkbox').check()
  await page.getByRole('button', { name: '获取验证码' }).click()
  await page.getByText('验证码已发送').waitFor()
  await page.getByLabel('验证码', { exact: true }).fill(code)
  await picture(page, 'sign-in')
  await page.getByRole('button', { name: '登录/注册' }).click()

  const main = await first.window('main')
  await main.getByRole('button', { name: '林间小鹿' }).waitFor()
  await picture(main, 'main-window')
  await until('the sign-in window to close', async () => !(await first.hasWindow('auth')))
  await first.stop()
  // What was typed must not lie in the files that Chromium keeps for its next start.
  const sessions = join(first.userData, 'chromium/Default/Sessions')
  const kept = readdirSync(sessions).map((file) => readFileSync(join(sessions, file)))
  expect(Buffer.concat(kept).includes(mobile, 0, 'utf16le')).toBe(false)

  const second = startClient({ userData: first.userData })
  await second.window('main')
  expect(second.output).not.toContain('认证窗已显示')
  await second.stop()

  platform.control.revoke({ uid })
  platform.control.update({ version: 'newer' })
  const third = startClient({ userData: first.userData, env: { LUMORA_PACKAGED: '1' } })
  const again = await third.window('auth')
  await again.getByText('发现新版本').waitFor()
  await again.getByRole('button', { name: '跳过' }).click()
  await again.getByLabel('手机号').waitFor()
  expect(await again.evaluate(() => window.AppBridge?.auth.getSessionSync())).toEqual({
    token: null,
  })
})

test('a second launch brings the running client forward, also from the tray', async () => {
  const client = startClient()
  const main = await signIn(client, platform, 'talent')
  await main.evaluate(() => window.AppBridge?.window.minimizeToTray())
  expect(await client.look('main')).toMatchObject({ visible: false })
  const second = startClient({ userData: client.userData })
  expect(await second.exit()).toBe(0)
  await until('the main window', async () => (await client.look('main'))?.visible)
})

test('whoever signs in finds no window of the user before', async () => {
  const client = startClient()
  const main = await signIn(client, platform, 'talent')
  await main.evaluate(() => window.AppBridge?.window.openMessageWindow())
  const messages = await client.window('message')
  // It would notice the end of its session by itself.
  await messages.waitForLoadState('networkidle')
  await client.control.closeWindow((await client.look('main'))?.id ?? 0)
  await until('the main window to be gone', async () => !(await client.hasWindow('main')))
  platform.control.revoke({ uid: accountOf(platform, 'talent').uid })
  await client.control.clickTray()
  await signIn(client, platform, 'customer')
  expect(messages.isClosed()).toBe(true)
})

test.each<[string, (client: Client, main: Page) => Promise<void>]>([
  ['closing', (_client, main) => main.evaluate(() => void window.AppBridge?.window.close())],
  ['signing out of Windows', (client) => client.control.endSession()],
  ['shutting a Mac down', (client) => client.control.shutDown()],
])('%s waits for the clean-up and ends everything', async (_how, leave) => {
  const client = startClient()
  const main = await signIn(client, platform, 'second talent')
  await until('the session', async () => client.log().includes('实时通信运行时已就绪'))
  const address = `${platform.url}/pages/vip`
  await main.evaluate((address) => window.AppBridge?.window.openWeb(address), address)
  const web = await client.webPage(address)
  await web.evaluate(() => {
    window.onbeforeunload = () => 'Stay?'
  })
  await leave(client, main)
  expect(await client.exit()).toBe(0)
  expect(client.log()).toMatch(/实时通信运行时已停止[\s\S]*退出前清理已完成/)
})

/** The main window's page, which asks whether to load the profile again. */
async function openWithoutProfile() {
  const client = startClient()
  const auth = await client.window('auth')
  platform.control.break({ path: '/user/userinfo', status: 502 })
  const { mobile, password } = accountOf(platform, 'customer')
  await fillPasswordForm(auth, mobile, password)
  await auth.getByRole('button', { name: '登录', exact: true }).click()

  const page = await client.window('main')
  await page.getByRole('alertdialog', { name: '账号资料加载失败' }).waitFor()
  platform.control.mend()
  return page
}

test('a main window that could not learn whose it is can be loaded again', async () => {
  const page = await openWithoutProfile()
  await page.getByRole('button', { name: '重新加载' }).click()
  await page.getByRole('button', { name: '林间小鹿' }).waitFor()
})

test('a main window before which nobody sits learns by and by whose it is, and asks no more', async () => {
  const page = await openWithoutProfile()
  await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  await page.getByRole('button', { name: '林间小鹿' }).waitFor()
})

test('trouble at sign-in says what is wrong, loses nothing and can be overcome', async () => {
  const client = startClient()
  const page = await client.window('auth')
  const { mobile, password } = accountOf(platform, 'customer')
  await fillPasswordForm(page, mobile, `${password} `)
  const submit = page.getByRole('button', { name: '登录', exact: true })
  const path = '/user/login'

  const troubles: [Parameters<Platform['control']['break']>[0] | null, string, string | null][] = [
    [null, '手机号或密码错误', 'true'],
    [{ path, status: 502 }, '请求失败（502）', null],
    [{ path, body: 'moved' }, '登录失败，请重试', null],
  ]
  for (const [broken, sentence, isPasswordWrong] of troubles) {
    platform.control.mend()
    if (broken) platform.control.break(broken)
    await submit.click()
    await page.locator('[data-sonner-toast]', { hasText: sentence }).waitFor()
    expect(await page.getByLabel('手机号').inputValue()).toBe(mobile)
    const field = page.getByLabel('密码', { exact: true })
    expect(await field.getAttribute('aria-invalid')).toBe(isPasswordWrong)
  }

  platform.control.mend()
  platform.control.captcha({ behaviour: 'throw' })
  await page.getByLabel('密码', { exact: true }).fill(password)
  await submit.click()
  await client.window('main')
})
