import type { Page } from 'playwright-core'
import { afterAll } from 'vitest'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client, until } from './client'

export type Person =
  'customer' | 'talent' | 'second talent' | 'customer service' | 'club owner' | 'developer'

export function accountOf(platform: Platform, who: Person) {
  const account = platform.control.accounts().find((one) => one.who === who)
  if (!account) throw new Error(`Nobody is "${who}"`)
  return account
}

export async function fillPasswordForm(page: Page, mobile: string, password: string) {
  await page.getByRole('button', { name: '使用密码登录' }).click()
  await page.getByLabel('手机号').fill(mobile)
  await page.getByLabel('密码', { exact: true }).fill(password)
  await page.getByRole('checkbox').check()
}

/** Signs in by password, as the person would, and gives the main window's page. */
export async function signIn(client: Client, platform: Platform, who: Person): Promise<Page> {
  const page = await client.window('auth')
  const { mobile, password } = accountOf(platform, who)
  await fillPasswordForm(page, mobile, password)
  await page.getByRole('button', { name: '登录', exact: true }).click()
  const main = await client.window('main')
  await until('the sign-in window to close', async () => page.isClosed())
  // Its page comes first, and shows the window once it's drawn.
  await until('the main window', async () => (await client.look('main'))?.visible)
  // Until then the desktop process keeps no settings, and drops what a test sends it.
  await until('the user’s settings', () =>
    main.evaluate(async () => (await window.AppBridge?.userContext.isEmpty()) === false),
  )
  return main
}

/** A platform and a client of each person beside it, for all tests of one file. */
export async function startTogether<Everybody extends Person[]>(...everybody: Everybody) {
  const platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
  const clients = everybody.map((who) => ({ who, client: new Client(platform.url) }))
  afterAll(async () => {
    await Promise.all(clients.map(({ client }) => client.stop()))
    await platform.close()
  })
  const people = await Promise.all(
    clients.map(async ({ who, client }) => ({ client, page: await signIn(client, platform, who) })),
  )
  return { platform, people: people as { [Place in keyof Everybody]: (typeof people)[number] } }
}

export async function startSignedIn(who: Person) {
  const { platform, people } = await startTogether(who)
  return { platform, ...people[0] }
}
