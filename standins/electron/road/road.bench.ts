/*
 * Measures how fast a page gets large frames over a message port. Setup leaves askForFrames as a
 * global in the page; each run then posts all its requests at once and ends when the last answer
 * is in.
 */
import { type IpcMainEvent, ipcMain } from 'electron'
import { afterAll, beforeAll, bench } from 'vitest'
import { chromium } from '../chromium/chromium'
import { openWindow, prepareWindows, run } from '../testing/pages'

let window: Awaited<ReturnType<typeof openWindow>>

beforeAll(async () => {
  await prepareWindows()
  ipcMain.on('watch', ({ ports: [port] }: IpcMainEvent) => {
    // One and a half bytes for each pixel make 3,110,400 bytes, and the same array answers every
    // request.
    const frame = new Uint8Array(1920 * 1080 * 1.5)
    port?.on('message', () => port.postMessage(frame))
    port?.start()
  })
  window = await openWindow()
  await run(
    window,
    `
    const { port1, port2 } = new MessageChannel()
    ipc.postMessage('watch', {}, [port2])
    askForFrames = (count) => new Promise((resolve) => {
      port1.onmessage = () => --count || resolve()
      for (let asked = 0; asked < count; asked++) port1.postMessage('next')
    })`,
  )
})
afterAll(() => chromium.close())

// Screen shares need 60 frames a second, so this has to run more often than once a second.
bench('60 video frames of 1920 x 1080 to a page', () => run(window, 'await askForFrames(60)'), {
  time: 3000,
})
