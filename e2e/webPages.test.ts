import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { webPageBridge } from '@/page-bridge/webPageBridge'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client, until } from './support/client'
import { signIn } from './support/signIn'

let platform: Platform
let stranger: Server
let client: Client
let main: Page

beforeAll(async () => {
  platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
  stranger = createServer((_request, response) => {
    response.setHeader('content-type', 'text/html')
    response.end(`<h1>Stranger</h1><iframe src="${platform.url}/pages/vip"></iframe>`)
  })
  await new Promise<void>((resolve) => stranger.listen(0, '127.0.0.1', resolve))
  client = new Client(platform.url)
  main = await signIn(client, platform, 'customer')
})
afterAll(async () => {
  await client.stop()
  stranger.close()
  await platform.close()
})

declare global {
  interface Window {
    LumoraBridge?: typeof webPageBridge
  }
}

const openWeb = (url: string) => main.evaluate((url) => window.AppBridge?.window.openWeb(url), url)
const isLogin = (page: Page) =>
  page.evaluate(() => window.LumoraBridge?.isLogin().catch((failure: Error) => failure.message))

test('a page that nobody answers for opens nothing, and its callers hear why', async () => {
  // The first click still waits for its page when the second one comes.
  const server = createServer(({ url }, response) => {
    if (url !== '/slow') response.destroy()
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  const open = (path: string) =>
    expect(openWeb(`http://127.0.0.1:${port}/${path}`)).rejects.toThrow('网页暂时无法访问')
  await Promise.all([open('slow'), open('')])
  server.close()
  const windows = await client.control.windows()
  expect(windows.filter(({ url }) => url.includes(`${port}`))).toEqual([])
})

test('a stranger learns nothing, whatever its address or its frames pretend', async () => {
  const { port } = stranger.address() as AddressInfo
  const address = `${platform.url}@localhost:${port}/`
  await openWeb(address)
  const page = await client.webPage(address)
  expect(await isLogin(page)).toBe('当前页面无权调用')
  expect(await page.evaluate(() => window.AppBridge)).toBeUndefined()

  const frame = page.frames()[1]
  await frame?.waitForSelector('h1')
  expect(frame?.url()).toContain('/pages/vip')
  expect(await frame?.evaluate(() => window.LumoraBridge)).toBeUndefined()

  const opened = await page.evaluateHandle(() => window.open('/'))
  await until('the refusal', () => opened.evaluate((window) => window?.closed))
})

test('a window that a page opens is an outside page', async () => {
  const address = `${platform.url}/pages/vip`
  await main.evaluate((address) => void window.open(address), address)
  const page = await client.webPage(address)
  await page.waitForLoadState()
  expect(await isLogin(page)).toMatchObject({ logged: true })
  expect(await page.evaluate(() => window.AppBridge)).toBeUndefined()
})

test('no page of the client opens a second client', async () => {
  const opened = await main.evaluateHandle(() => window.open('#/wallet'))
  await until('the refusal', () => opened.evaluate((window) => !window || window.closed))
})

test('the main window alone may record the screen', async () => {
  const capture = (page: Page) =>
    page.evaluate(async () => {
      try {
        const stream = await navigator.mediaDevices.getDisplayMedia({ video: true })
        return stream.getVideoTracks().length
      } catch (error) {
        return (error as Error).name
      }
    })
  expect(await capture(main)).toBe(1)
  expect(await capture(await client.webPage(`${platform.url}/pages/vip`))).toBe('NotAllowedError')
})

test("the platform's page greets the user, opens a chat and ends the session", async () => {
  await openWeb(`${platform.url}/pages/activity`)
  const page = await client.webPage(`${platform.url}/pages/activity`)
  await page.getByText('林间小鹿，欢迎回来').waitFor()

  await page.getByRole('button', { name: '联系客服领取' }).click()
  await client.window('message')

  await page.getByRole('button', { name: '重新登录' }).click()
  const auth = await client.window('auth')
  await auth.getByLabel('手机号').waitFor()
  await until('the other windows to close', async () => {
    const isOpen = await Promise.all([client.hasWindow('main'), client.hasWindow('message')])
    return page.isClosed() && !isOpen.includes(true)
  })
})
