import { mkdtempSync, readdirSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { PNG } from 'pngjs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { TrtcScene } from '@/shared/ipc/TrtcIpc'
import { issueUserSig, messagingAppId } from '@/standins/platform/credentials'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client, until } from './support/client'
import { hear } from './support/hear'
import { accountOf, fillPasswordForm } from './support/signIn'

let platform: Platform
let client: Client
let main: Page
let folder: string

beforeAll(async () => {
  platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
  folder = mkdtempSync(join(tmpdir(), 'services-'))
  client = new Client(platform.url)
  main = await signInAfterMistake()
  await until("the user's own settings", async () => client.log().includes('"refreshUserProfile"'))
})
afterAll(async () => {
  await client.stop()
  await platform.close()
})

/** A wrong password first, then an SMS code: both leave their traces in the log. */
async function signInAfterMistake(): Promise<Page> {
  const page = await client.window('auth')
  const { mobile, password, code } = accountOf(platform, 'customer')
  await fillPasswordForm(page, mobile, `${password}-old`)
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.locator('[data-sonner-toast]').first().waitFor()
  await page.getByRole('button', { name: '使用短信登录' }).click()
  await page.getByRole('button', { name: '获取验证码' }).click()
  await page.getByLabel('验证码', { exact: true }).fill(code)
  await page.getByRole('button', { name: '登录/注册' }).click()
  return client.window('main')
}

const toast = (text: string) => main.locator('[data-sonner-toast]', { hasText: text }).first()

test('settings belong to the user, and every window follows them', async () => {
  await main.evaluate(() => window.AppBridge?.window.openMessageWindow())
  const changes = await hear(await client.window('message'), 'preferences', 'onChanged')
  const switchTo = (uid: string) =>
    main.evaluate(async (uid) => {
      await window.AppBridge?.userContext.switch(uid, false)
      return window.AppBridge?.preferences.get()
    }, uid)

  const own = await main.evaluate(() =>
    window.AppBridge?.preferences.patch({ voice: { inputVolume: 30 } }),
  )
  expect(own).toMatchObject({ voice: { inputVolume: 30, outputVolume: 100 } })
  await until('the change', async () => (await changes()).length > 0)
  expect((await changes()).at(-1)).toEqual(own)

  expect(await switchTo('10002')).toMatchObject({ voice: { inputVolume: 100 } })
  expect(await switchTo('10001')).toEqual(own)
})

test('screenshots are kept in the chosen folder, by shortcut and from a chat', async () => {
  await client.control.answerDialog(folder)
  await main.evaluate(async () => {
    await window.AppBridge?.toolbox.pickDirectory({ kind: 'screenshot' })
    await window.AppBridge?.toolbox.patch({
      screenshotShortcut: 'Ctrl+Shift+A',
      fullscreenScreenshotShortcut: 'F9',
    })
  })
  const done = await hear(main, 'screenshot', 'onDone')
  await main.evaluate(() => window.AppBridge?.screenshot.start({ requestId: 'chat' }))
  await until('the screenshot', async () => (await done()).length > 0)
  expect(await done()).toMatchObject([{ requestId: 'chat', canceled: false }])

  const told = toast('截图已保存并复制到剪贴板').waitFor()
  expect(await client.control.pressShortcut('F9')).toBe(true)
  await told
  const [name = ''] = readdirSync(folder)
  expect(name).toMatch(/^lumor-screenshot-\d{8}-\d{6}\.png$/)
  expect(PNG.sync.read(readFileSync(join(folder, name)))).toMatchObject({
    width: 1920,
    height: 1080,
  })
  expect(await client.control.clipboardTypes()).toEqual(['image/png'])
})

test('recordings are written, and shown in their folder', async () => {
  await main.evaluate(async (folder) => {
    await window.AppBridge?.toolbox.patch({ screenRecordDir: folder, voiceRecordDir: folder })
  }, folder)

  const saved = await main.evaluate(() => {
    const data = Uint8Array.from({ length: 2_500_000 }, (_, at) => at % 251)
    return window.AppBridge?.screenRecord.save({ fileName: 'lumor-screen-1.webm', data })
  })
  const bytes = readFileSync(join(folder, 'lumor-screen-1.webm'))
  expect([bytes.length, bytes.every((byte, at) => byte === at % 251)]).toEqual([2_500_000, true])

  const { user_id: userId, user_sig: userSig } = issueUserSig('t_10001')
  const room = { sdkAppId: messagingAppId, userId, userSig, scene: TrtcScene.LIVE, roomId: 3 }
  const recorded = await main.evaluate(async (room) => {
    const bridge = window.AppBridge
    await bridge?.trtc.enterRoom(room)
    await bridge?.voiceRecord.start()
    return bridge?.voiceRecord.stop()
  }, room)
  const path = recorded?.filePath ?? ''
  expect(readFileSync(path).length).toBeGreaterThan(0)
  expect(saved).toEqual({ success: true, path: join(folder, 'lumor-screen-1.webm') })

  await main.evaluate((path) => window.AppBridge?.voiceRecord.reveal({ path }), path)
  expect(await client.control.opened()).toEqual([folder])
})

test('pictures and files of the web are saved, copied and read', async () => {
  const url = `${platform.url}/images/level/Small_12.png`
  const path = join(folder, 'saved.png')
  await client.control.answerDialog(path)
  await main.evaluate((url) => window.AppBridge?.app.saveRemoteImage({ url }), url)
  const original = Buffer.from(await (await fetch(url)).arrayBuffer())
  expect(readFileSync(path).equals(original)).toBe(true)
  expect(await main.evaluate((url) => window.AppBridge?.app.copyRemoteImage({ url }), url)).toEqual(
    { success: true },
  )

  const read = (size: number) =>
    main.evaluate(async (url) => {
      const answer = await window.AppBridge?.app.readRemoteBytes({ url })
      return answer?.success ? answer.bytes.length : answer?.error
    }, `${platform.url}/files/bytes/${size}`)
  expect(await read(33_554_432)).toBe(33_554_432)
  expect(await read(33_554_433)).toBe('资源过大')
})

test('the log of all this holds no secret', async () => {
  const { password, code } = accountOf(platform, 'customer')
  const session = await main.evaluate(() => window.AppBridge?.auth.getSessionSync())
  const tickets = platform.control.received().flatMap(({ body }) => body.captcha_ticket ?? [])
  const secrets = [password, code, session?.token, ...tickets].map(String)
  expect(tickets.length).toBeGreaterThan(0)

  const log = client.log()
  expect(secrets.filter((secret) => log.includes(secret))).toEqual([])
  // The signature for messaging and voice.
  expect(log).not.toMatch(/t_10001\.\d{10}/)
})

test('nothing that stays on the disk opens the session or the messages again', async () => {
  const session = await main.evaluate(() => window.AppBridge?.auth.getSessionSync())
  await client.stop()
  const files = readdirSync(client.userData, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((file) => join(file.parentPath, file.name))
  const telling = files.filter((file) => {
    const content = readFileSync(file, 'latin1')
    return content.includes(String(session?.token)) || /t_10001\.\d{10}/.test(content)
  })
  expect(files.length).toBeGreaterThan(0)
  expect(telling).toEqual([])
})
