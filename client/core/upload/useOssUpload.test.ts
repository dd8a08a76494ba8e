import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openGallery } from '@/client/gallery/openGallery'
import { localSettings } from '@/standins/platform/localSettings'
import { uploadSign } from '@/standins/platform/outside/storage'
import { type Platform, startPlatform } from '@/standins/platform/server'
import type { ImageUploadOptions, useOssUpload } from './useOssUpload'

// Progress, aborts and the file dialog are the browser's own, so the uploads run in one.
let platform: Platform
let gallery: Awaited<ReturnType<typeof openGallery>>

declare const uploads: ReturnType<typeof useOssUpload>

beforeAll(async () => {
  platform = await startPlatform()
  gallery = await openGallery()
  await gallery.show('controls')
  await gallery.page.addScriptTag({
    type: 'module',
    content: `
      import { useOssUpload } from '/core/upload/useOssUpload.js'
      Object.assign(__BUILD_SETTINGS__, ${JSON.stringify(localSettings(platform.url))})
      globalThis.uploads = useOssUpload()`,
  })
  await gallery.page.waitForFunction(() => 'uploads' in globalThis)
})

beforeEach(() => platform.control.reset())

afterAll(async () => {
  await gallery?.close()
  await platform?.close()
})

interface Try extends ImageUploadOptions {
  name?: string
  type?: string
  size?: number
  operation?: 'upload' | 'uploadImage'
}

/** Uploads in the page; answers the result or the failure, and the state around it. */
const upload = (attempt: Try) =>
  gallery.page.evaluate(
    async ({ name = 'a.png', type = 'image/png', size = 9, operation, ...options }) => {
      const file = new File([new Uint8Array(size)], name, { type })
      const running = uploads[operation ?? 'upload'](file, options)
      const busy = uploads.isUploading.value
      const { url, key, code, message } = await running.catch((failure) => failure)
      const { isUploading, progress } = uploads
      return { url, key, code, message, busy, after: isUploading.value, progress: progress.value }
    },
    attempt,
  )

test('an uploaded file can be read at its address', async () => {
  const { url, busy, after, progress } = await upload({ name: 'Voice.Line.MP3', size: 3_000_000 })
  expect({ busy, after, progress }).toEqual({ busy: true, after: false, progress: 100 })
  expect(url).toMatch(/\/uploads\/\d{8}\/[0-9a-f-]{36}\.mp3$/)
  expect((await (await fetch(url)).arrayBuffer()).byteLength).toBe(3_000_000)
})

test.each([
  [{ dir: 'voice' }, { name: 'plain' }, /^voice\/[0-9a-f-]{36}$/],
  [{ dir: 'voice/' }, { name: '.png' }, /^voice\/[0-9a-f-]{36}$/],
  [{ dir: '/voice' }, { filename: 'line.mp3' }, /^\/voice\/line\.mp3$/],
])('with %o the key of %o fits %o', async (sign, attempt, expected) => {
  answerSign({ ...sign, host: `${platform.url}/storage/` })
  const { url, key } = await upload(attempt)
  expect(key).toMatch(expected)
  expect(url).toBe(`${platform.url}/storage/${key.replace(/^\//, '')}`)
})

const tooLarge = 5 * 1024 * 1024 + 1
test.each<[string, Try, number, string | RegExp]>([
  ['no picture', { operation: 'uploadImage', type: 'text/plain' }, 1, '请选择图片文件'],
  [
    'a picture beyond the limit',
    { operation: 'uploadImage', size: tooLarge, maxBytes: tooLarge - 1 },
    1,
    '图片大小不能超过 5MB',
  ],
  ['an incomplete policy', {}, 1, '上传凭证无效，请重试'],
  ['a refusal', {}, 403, /<Code>AccessDenied<\/Code>/],
  ['a dead address', {}, -1, '网络异常，上传失败'],
])('%s fails with its own text', async (name, attempt, code, message) => {
  if (name === 'an incomplete policy') answerSign({ x_oss_date: ' ' })
  if (name === 'a refusal') platform.control.storage({ refuses: true })
  if (name === 'a dead address') answerSign({ host: 'http://127.0.0.1:9/' })
  const failure = await upload(attempt)
  expect(failure).toMatchObject({ code, after: false })
  expect(failure.message).toMatch(message)
})

test('a picture of exactly the limit is taken', async () => {
  const size = tooLarge - 1
  expect(await upload({ operation: 'uploadImage', size, maxBytes: size })).toHaveProperty('key')
})

test('the user picks a picture, or closes the dialog', async () => {
  const { page } = gallery
  const chooser = page.waitForEvent('filechooser')
  const picked = page.evaluate(() => uploads.pickAndUploadImage())
  await (await chooser).setFiles({ name: 'me.webp', mimeType: 'image/webp', buffer: Buffer.of(1) })
  expect((await picked)?.key).toMatch(/\.webp$/)

  // Without a screen the browser closes the dialog at once.
  expect(await page.evaluate(() => uploads.pickAndUploadImage())).toBeNull()
  expect(await page.locator('input[type=file]').count()).toBe(0)
})

test.each([
  ['the browser breaks off', '上传已取消', () => gallery.page.evaluate(() => window.stop())],
  ['gets nowhere', '网络异常，上传失败', () => gallery.page.clock.runFor(30_000)],
])('an upload that %s says so', async (_, message, end) => {
  const { page } = gallery
  await page.clock.install()
  const onItsWay = new Promise<void>((resolve) => page.route('**/storage', () => resolve()))
  const stopped = upload({})
  await onItsWay
  await end()
  expect(await stopped).toMatchObject({ code: -1, message, after: false })
})

const answerSign = (changes: object) =>
  platform.control.break({
    path: '/index/uploadSign',
    times: 1,
    code: 0,
    data: { ...uploadSign(platform.world), ...changes },
  })
