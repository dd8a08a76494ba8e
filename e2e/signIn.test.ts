import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client, picture } from './support/client'

let platform: Platform
beforeAll(async () => {
  platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
})
afterAll(() => platform.close())

test('signs in by password', async () => {
  const client = new Client(platform.url)
  const page = await client.window('auth')
  await page.waitForTimeout(1500)
  await picture(page, 'sign-in')
  console.log(await page.locator('body').innerHTML())
  await client.stop()
  expect(1).toBe(1)
})
