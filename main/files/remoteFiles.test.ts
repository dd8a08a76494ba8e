/*
 * Runs the download functions against a small HTTP server on this machine, whose paths stand for
 * bodies that are too long, endless, broken off or absent. Reading is tested for its size limit
 * and its error texts, saving for the name it offers and the file it writes. The save dialog is a
 * fake that cancels unless a test says otherwise.
 */
import { readFileSync } from 'node:fs'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { app, dialog } from '../testing/fakeElectron'
import { readRemoteBytes, saveRemoteImageWithDialog } from './remoteFiles'

vi.mock('electron', () => import('../testing/fakeElectron'))

/**
 * The limit of 32 MiB written out, so that a change to it in the code shows up here.
 */
const mostBytes = 33_554_432

const answers: Record<string, RequestListener> = {
  '/longest': (_request, response) => response.end(Buffer.alloc(mostBytes, 7)),
  '/too-long': (_request, response) => response.end(Buffer.alloc(mostBytes + 1)),
  '/endless': (_request, response) =>
    Readable.from(
      (function* () {
        // Pieces of 1 MiB without end: 32 are exactly the limit and the next is over it. A reader
        // that waited for the end would never answer.
        while (true) yield Buffer.alloc(1 << 20)
      })(),
    ).pipe(response),
  '/cut': (_request, response) => response.destroy(),
  '/halfway': (_request, response) => response.write('picture', () => response.destroy()),
  '/missing': (_request, response) => response.writeHead(404).end(),
}

/**
 * Paths outside the table, such as '/a/photo', get a short body of the type JPEG.
 */
const server = createServer((request, response) => {
  const answer = answers[request.url ?? '']
  if (answer) answer(request, response)
  else response.writeHead(200, { 'content-type': 'image/jpeg' }).end('picture')
})
let address = ''

beforeAll(async () => {
  // Port 0 lets the system pick a free one. The address is known only from here on, so the test
  // tables hold paths alone.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})
afterAll(() => server.close())

test('a body of exactly the limit is read whole', async () => {
  const answer = await readRemoteBytes({ url: ` ${address}/longest ` })
  if (!answer.success) throw new Error(answer.error)
  // The buffer beneath must be as long as the bytes, so that nothing else travels with them.
  expect([answer.bytes.length, answer.bytes.buffer.byteLength]).toEqual([mostBytes, mostBytes])
  expect(answer.bytes.at(-1)).toBe(7)
})

// '/cut' ends before the headers and '/halfway' within the body; both read as a network failure.
test.each([
  ['/too-long', '资源过大'],
  ['/endless', '资源过大'],
  ['/missing', '资源下载失败：404'],
  ['/cut', '资源下载失败：网络异常'],
  ['/halfway', '资源下载失败：网络异常'],
])('reading %s is answered with %s', async (path, error) => {
  expect(await readRemoteBytes({ url: address + path })).toEqual({ success: false, error })
})

// Two of these parse as addresses but have another scheme; '' and 'photo.png' don't parse without
// a base.
test.each(['mailto:a@b.example', 'file:///etc/passwd', '', 'photo.png'])(
  '%o is no address of a file',
  async (url) => {
    expect(await readRemoteBytes({ url })).toEqual({ success: false, error: '资源地址无效' })
    expect(await saveRemoteImageWithDialog({ url })).toEqual({
      success: false,
      error: '图片地址无效',
    })
  },
)

// The extension in the path wins over the one in the given name; without one in the path, the
// content type decides. Case doesn't matter, so 'HOLIDAY.JPG' stays, and percent signs aren't
// decoded.
test.each([
  ['/a/photo.webp?x=1', undefined, 'photo.webp'],
  ['/a/photo', undefined, 'photo.jpg'],
  ['/a/photo.webp', '我的:图片.png', '我的-图片.webp'],
  ['/a/photo.jpg', 'HOLIDAY.JPG', 'HOLIDAY.JPG'],
  ['/a/%E5%9B%BE.png', undefined, '%E5%9B%BE.png'],
])('%s named %s is offered as %s', async (path, filename, defaultPath) => {
  const image = { url: address + path, filename }
  expect(await saveRemoteImageWithDialog(image)).toEqual({ success: false, canceled: true })
  expect(dialog.showSaveDialog).toHaveBeenLastCalledWith(expect.objectContaining({ defaultPath }))
})

test('a picture is written where the user says', async () => {
  const filePath = join(app.getPath(), 'chosen.jpg')
  dialog.showSaveDialog.mockResolvedValueOnce({ canceled: false, filePath })
  expect(await saveRemoteImageWithDialog({ url: `${address}/a` })).toEqual({
    success: true,
    filePath,
  })
  expect(readFileSync(filePath, 'utf8')).toBe('picture')
  // Nothing is left of ' #' after cleaning, and an empty name is refused.
  expect(await saveRemoteImageWithDialog({ url: `${address}/a`, filename: ' #' })).toEqual({
    success: false,
    error: '图片文件名无效',
  })
})
