import type { Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client } from './support/client'
import { hear } from './support/hear'

let platform: Platform
let client: Client
let page: Page

beforeAll(async () => {
  platform = await startPlatform()
})
afterEach(() => client.stop())
afterAll(() => platform.close())

/** An installed client that has found no update and waits for somebody to sign in. */
async function startInstalled(env = {}) {
  platform.control.update({ version: 'same' })
  client = new Client(platform.url, { env: { LUMORA_PACKAGED: '1', ...env } })
  page = await client.window('auth')
  await page.getByLabel('手机号').waitFor()
}

function update(offer: Parameters<typeof platform.control.update>[0]) {
  platform.control.update({ version: 'newer', ...offer })
  return page.evaluate(async () => {
    await window.AppBridge?.update.check()
    return window.AppBridge?.update.download().catch(({ message }: Error) => message)
  })
}

test('only a whole package from an allowed address is opened', async () => {
  await startInstalled()
  const progress = await hear(page, 'update', 'onProgress')
  expect(await update({ package: 'elsewhere' })).toBe('更新地址不在白名单内')
  expect(await update({ package: 'broken' })).toBe('更新包 sha512 校验失败')
  expect(await client.control.opened()).toEqual([])
  expect((await progress()).at(-1)).toMatchObject({ status: 'error', progress: 0 })

  update({ package: 'good' }).catch(() => undefined)
  expect(await client.exit()).toBe(0)
  expect(client.log()).toContain('更新包下载完成，打开安装程序')
})

test('on macOS an update leads to its page, and the client runs on', async () => {
  await startInstalled({ LUMORA_SYSTEM: 'darwin' })
  expect(await update({ package: 'none' })).toBeUndefined()
  const address = `${platform.url}/updates/pages/darwin-${process.arch}`
  expect(await client.control.opened()).toEqual([address])
})
