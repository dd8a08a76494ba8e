import { spawnSync } from 'node:child_process'
import { mkdtempSync, readdirSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { build, Client } from './support/client'

let platform: Platform

beforeAll(async () => {
  platform = await startPlatform()
})
afterAll(() => platform.close())

test('damaged settings are set aside, and the client starts without them', async () => {
  const userData = mkdtempSync(join(tmpdir(), 'client-'))
  const files = ['lumora-vovudur-user-data', 'lumora-vovudur-auth']
  for (const file of files) writeFileSync(join(userData, `${file}.json`), '{"users": {"1')

  const client = new Client(platform.url, { userData })
  const page = await client.window('auth')
  await page.getByLabel('手机号').waitFor()
  await client.stop()
  const kept = readdirSync(userData).filter((name) => name.includes('.damaged-'))
  expect(kept).toHaveLength(files.length)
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
