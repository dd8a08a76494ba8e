import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client, until } from './support/client'
import { drawn } from './support/late'
import { accountOf } from './support/signIn'

let platform: Platform
let client: Client

beforeAll(async () => {
  platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
  client = new Client(platform.url)
})
afterAll(async () => {
  await client.stop()
  await platform.close()
})

/** What an input method does: a text that is being composed, or one that it enters. */
async function inputMethod(page: Page) {
  const session = await page.context().newCDPSession(page)
  return {
    compose: (text: string) =>
      session.send('Input.imeSetComposition', {
        text,
        selectionStart: text.length,
        selectionEnd: text.length,
      }),
    enter: (text: string) => session.send('Input.insertText', { text }),
  }
}
const inFullWidth = (digits: string) =>
  digits.replace(/\d/g, (digit) => String.fromCodePoint(0xff10 + Number(digit)))

test('somebody signs in and searches with the keyboard and an input method alone', async () => {
  const { mobile, code } = accountOf(platform, 'customer')
  const auth = await client.window('auth')
  const hasFocus = (label: string) =>
    until(`the focus on ${label}`, () =>
      auth.evaluate((text) => {
        const { activeElement } = document
        return [activeElement?.ariaLabel, activeElement?.textContent?.trim()].includes(text)
      }, label),
    )
  await hasFocus('手机号')
  await (await inputMethod(auth)).enter(inFullWidth(mobile))
  await until('plain digits', async () => (await auth.getByLabel('手机号').inputValue()) === mobile)
  await auth.getByRole('checkbox').press('Space')
  await auth.getByRole('button', { name: '获取验证码' }).press('Enter')
  await hasFocus('验证码')
  await auth.keyboard.type(code)

  const path = '/user/mobileLogin'
  platform.control.break({ path, held: true, times: 1, status: 502 })
  await auth.getByRole('button', { name: '登录/注册' }).press('Enter')
  await hasFocus('登录中...')
  await auth.keyboard.press('Enter')
  const calls = () => platform.control.received({ path }).length
  await until('the call', async () => calls() > 0)
  await drawn(auth)
  platform.control.mend()
  await hasFocus('登录/注册')
  expect(calls()).toBe(1)
  await auth.keyboard.press('Enter')

  const main = await client.window('main')
  await until('the sign-in window to close', async () => auth.isClosed())
  await main.getByRole('button', { name: '搜索' }).press('Enter')
  const search = main.getByRole('dialog', { name: '全局搜索' })
  await search.waitFor()
  const method = await inputMethod(main)
  await method.compose('yun')
  await main.keyboard.press('Escape')
  // Longer than the pause after which typed words are sent.
  await main.waitForTimeout(500)
  expect(await search.isVisible()).toBe(true)
  await method.enter('云')
  await search.getByRole('status').getByText('俱乐部（1）').waitFor({ state: 'attached' })
  const keywords = platform.control
    .received({ path: '/club/index' })
    .flatMap(({ query }) => query.keywords ?? [])
  expect(keywords).toEqual(['云'])
  await search.getByRole('button', { name: '云屿电竞 俱乐部主页' }).press('Enter')
  await search.waitFor({ state: 'detached' })
})
