import { mkdtempSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  app,
  desktopCapturer,
  globalShortcut,
  nativeImage,
  safeStorage,
  screen,
  session,
} from 'electron'
import jpeg from 'jpeg-js'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { chromium } from './chromium/chromium'
import { control } from './control'
import { newWindow, openWindow, prepareWindows, run, startOutsidePage } from './testing/pages'

beforeAll(prepareWindows)
afterAll(() => chromium.close())

/**
 * Colours are in the order of bitmaps: blue, green, red, alpha.
 */
const red = [0, 0, 255, 255]
const blue = [255, 0, 0, 255]
const dots = (...colours: number[][]) => Buffer.from(colours.flat())

test('pictures are read from PNG and JPEG alone, and scaled by their average', () => {
  const picture = nativeImage.createFromBitmap(dots(red, blue, blue, red), { width: 2, height: 2 })
  const again = nativeImage.createFromBuffer(picture.toPNG())
  expect(again.toBitmap()).toEqual(dots(red, blue, blue, red))
  // The missing height follows the width, so 2 by 2 becomes 1 by 1. Two of the four dots are red,
  // hence 510 / 4 = 127.5, which is stored as 127.
  expect(again.resize({ width: 1 }).toBitmap()).toEqual(dots([127, 0, 127, 255]))
  // JPEG loses detail, so only the size is compared and not the dots.
  const photograph = jpeg.encode({ width: 2, height: 1, data: dots(red, red) }, 90).data
  expect(nativeImage.createFromBuffer(photograph).getSize()).toEqual({ width: 2, height: 1 })
  expect(nativeImage.createFromBuffer(Buffer.from('<svg/>')).isEmpty()).toBe(true)
})

test('a secret is kept under a key that only its owner can read', () => {
  // A fresh folder keeps the key of this test apart from any other.
  app.setPath('userData', mkdtempSync(join(tmpdir(), 'lumora-safe-')))
  const hidden = safeStorage.encryptString('会话')
  expect(hidden.toString()).not.toContain('会话')
  expect(safeStorage.decryptString(hidden)).toBe('会话')
  expect(() => safeStorage.decryptString(hidden.subarray(1))).toThrow()
  if (process.platform !== 'win32') {
    const { mode } = statSync(join(app.getPath('userData'), 'safe-storage.key'))
    // The mask picks the rights of the group and of everyone else, none of which may be set.
    expect(mode & 0o077).toBe(0)
  }
})

// `Ctrl+` leaves no key after its last plus, and in `Ctrl+A+B` the `A` stands where only modifiers
// may. Each row has a combination of its own, because registrations stay from row to row.
test.each([
  ['Ctrl+Shift+A', true],
  ['Alt+Plus', true],
  ['F9', true],
  ['Ctrl+T', false],
  ['Ctrl+', 'throws'],
  ['Ctrl+A+B', 'throws'],
  ['空格', 'throws'],
])('registering %s for the whole system: %s', (accelerator, outcome) => {
  control.takeShortcut('Ctrl+T')
  const register = () => globalShortcut.register(accelerator, () => undefined)
  if (outcome === 'throws') return expect(register).toThrow(TypeError)
  expect(register()).toBe(outcome)
  // The second attempt fails in either case: the combination is now registered, or it was taken
  // from the start.
  expect(register()).toBe(false)
})

test('a picture of the screen shows the windows where they stand', async () => {
  // The window covers x from 100 to 499 and y from 50 to 349. The dots looked at below lie just
  // within its corners and just outside its left and right edges.
  const window = newWindow({ x: 100, y: 50, width: 400, height: 300, show: true })
  await window.loadURL('data:text/html,<body style="background: blue">')
  const { size } = screen.getPrimaryDisplay()
  const [whole] = await desktopCapturer.getSources({ types: ['screen'], thumbnailSize: size })
  const dotAt = (x: number, y: number) => {
    const bitmap = whole?.thumbnail.toBitmap() ?? Buffer.alloc(0)
    return [...bitmap.subarray((y * size.width + x) * 4, (y * size.width + x) * 4 + 4)]
  }
  expect(whole?.thumbnail.getSize()).toEqual(size)
  expect([dotAt(101, 51), dotAt(499, 349)]).toEqual([blue, blue])
  expect([dotAt(99, 51), dotAt(500, 349)]).not.toContainEqual(blue)

  const [small] = await desktopCapturer.getSources({
    types: ['window'],
    thumbnailSize: { width: 100, height: 100 },
  })
  // 400 by 300 into 100 by 100 gives the scales 0.25 and 0.33; the smaller one counts, so the
  // height is 75.
  expect(small?.thumbnail.getSize()).toEqual({ width: 100, height: 75 })
})

test('only the page that the desktop process chooses may capture the display', async () => {
  const [chosen, other] = [await openWindow(), await openWindow()]
  session.defaultSession.setDisplayMediaRequestHandler(async ({ frame }, answer) => {
    const [video] = await desktopCapturer.getSources({ types: ['screen'] })
    // Both pages run the same code, so only the frame that asks can make the difference.
    const isChosen = frame?.frameTreeNodeId === chosen.webContents.mainFrame.frameTreeNodeId
    answer(isChosen && video ? { video } : null)
  })
  const capture = `return navigator.mediaDevices.getDisplayMedia({ video: true }).then(
    (stream) => stream.getVideoTracks().length, (error) => error.name)`
  expect(await run(chosen, capture)).toBe(1)
  expect(await run(other, capture)).toBe('NotAllowedError')
})

test('the capture of a window comes with the sound there is, and ends with the window', async () => {
  const [page, filmed] = [await openWindow(), await openWindow({ show: true })]
  session.defaultSession.setDisplayMediaRequestHandler(async (_request, answer) => {
    const sources = await desktopCapturer.getSources({ types: ['window'] })
    answer({ video: sources.find(({ id }) => id === `window:${filmed.id}:0`), audio: 'loopback' })
  })
  // `ended` is left undeclared on purpose of scope: it becomes a global of the page, where the
  // last `run` of this test finds it.
  const countTracks = `return navigator.mediaDevices
    .getDisplayMedia({ video: true, audio: true }).then((stream) => {
      ended = new Promise((end) => { stream.getVideoTracks()[0].onended = () => end(true) })
      return stream.getTracks().length
    })`
  // One track is the picture and one the sound. After `loseSound` the same request still succeeds,
  // with the picture alone.
  expect(await run(page, countTracks)).toBe(2)
  control.loseSound()
  expect(await run(page, countTracks)).toBe(1)
  // The second capture has replaced `ended`, so the promise read below belongs to its track.
  filmed.close()
  expect(await run(page, 'return ended')).toBe(true)
})

test('a download goes where its listener says and tells its progress', async () => {
  const outside = await startOutsidePage()
  const file = join(mkdtempSync(join(tmpdir(), 'lumora-download-')), 'page.html')
  // The listener must be in place before `downloadURL` starts the download, and it has to name the
  // path for the file.
  const done = new Promise((resolve) => {
    session.defaultSession.once('will-download', (_event, item) => {
      item.setSavePath(file)
      item.once('done', (_done, state) => resolve([state, item.getReceivedBytes()]))
    })
  })
  newWindow().webContents.downloadURL(outside.address)
  expect(await done).toEqual(['completed', statSync(file).size])
  outside.stop()
})
