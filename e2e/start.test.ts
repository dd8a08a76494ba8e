import { spawnSync } from 'node:child_process'
import { mkdtempSync, readdirSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { build, Client } from './support/client'
import { hear } from './support/hear'
import { signIn } from './support/signIn'

let platform: Platform

beforeAll(async () => {
  platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
})
afterAll(() => platform.close())

test('damaged settings are set aside, and the client starts without them', async () => {
  const userData = mkdtempSync(join(tmpdir(), 'client-'))
  const files = ['lumora-vovudur-user-data', 'lumora-vovudur-auth']
  for (const file of files) writeFileSync(join(userData, `${file}.json`), '{"users": {"1')

  const client = new Client(platform.url, { userData })
  await signIn(client, platform, 'customer')
  const kept = readdirSync(userData).filter((name) => name.includes('.damaged-'))
  expect(kept).toHaveLength(files.length)
  await client.stop()
})

test('without a Chromium the client says so and ends', async () => {
  const client = new Client(platform.url, { env: { LUMORA_CHROMIUM: '/nowhere' } })
  expect(await client.exit()).toBe(1)
  expect(client.output).toContain('No Chromium was found. Name one in LUMORA_CHROMIUM.\n')
})

test('a platform whose port is taken says so and ends', () => {
  const { status, stderr } = spawnSync(process.execPath, [join(build, 'platform/index.mjs')], {
    env: { ...process.env, LUMORA_PLATFORM_PORT: `${platform.port}` },
    encoding: 'utf8',
  })
  expect(status).toBe(1)
  expect(stderr).toBe(
    `Port ${platform.port} is taken by another program; name a free one in LUMORA_PLATFORM_PORT.\n`,
  )
})

test('only a whole package from an allowed address is opened', async () => {
  const client = new Client(platform.url, { env: { LUMORA_PACKAGED: '1' } })
  const page = await client.window('auth')
  const progress = await hear(page, 'update', 'onProgress')
  const update = async (offer: Parameters<typeof platform.control.update>[0]) => {
    platform.control.update({ version: 'newer', ...offer })
    return page.evaluate(async () => {
      await window.AppBridge?.update.check()
      return window.AppBridge?.update.download().catch(({ message }: Error) => message)
    })
  }

  expect(await update({ package: 'elsewhere' })).toBe('更新地址不在白名单内')
  expect(await update({ package: 'broken' })).toBe('更新包 sha512 校验失败')
  expect(await client.control.opened()).toEqual([])
  expect((await progress()).at(-1)).toMatchObject({ status: 'error', progress: 0 })

  void update({ package: 'good' }).catch(() => undefined)
  expect(await client.exit()).toBe(0)
  expect(client.log()).toContain('更新包下载完成，打开安装程序')
})
