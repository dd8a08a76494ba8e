import { mkdtempSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { app, BrowserWindow, type BrowserWindowConstructorOptions } from 'electron'
import { buildBridgeScript } from '@/scripts/buildBridgeScript.mjs'
import type { WebContents } from '../webContents'

const folder = mkdtempSync(join(tmpdir(), 'lumora-windows-'))
export const webPreferences = { preload: join(folder, 'bridge/index.cjs') }
const file = join(folder, 'page.html')

export async function prepareWindows(): Promise<void> {
  app.setPath('userData', join(folder, 'user'))
  writeFileSync(
    file,
    '<!doctype html><script>firstSeen = typeof ipc</script><title>Page</title><p>Hello</p>',
  )
  await buildBridgeScript({
    entry: join(import.meta.dirname, 'bridge.ts'),
    outDir: join(folder, 'bridge'),
    local: true,
  })
  // Without a listener the last window would take the test's process with it.
  app.on('window-all-closed', () => undefined)
  await app.whenReady()
}

/** A hidden window whose page gets `ipc` from its bridge script. */
export const newWindow = (options: BrowserWindowConstructorOptions = {}) =>
  new BrowserWindow({ show: false, webPreferences, ...options })

export async function openWindow(options?: BrowserWindowConstructorOptions) {
  const window = newWindow(options)
  await window.loadFile(file)
  return window
}

/** Resolves with what the code answers in the window's page. */
export const run = (window: BrowserWindow, code: string) =>
  window.webContents.executeJavaScript(`(async () => { ${code} })()`)

/** A web page that is none of the client's. */
export async function startOutsidePage() {
  const asked: string[] = []
  const server = createServer(({ url = '' }, response) => {
    asked.push(url)
    response.setHeader('Content-Type', 'text/html')
    response.end('<!doctype html><title>Outside</title><p>Outside</p>')
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  return { address: `http://127.0.0.1:${port}`, asked, stop: () => server.close() }
}

const pageOf = (window: BrowserWindow) =>
  (window as unknown as { webContents: WebContents }).webContents.page

/** Presses and releases a key in the window's page, as the user's keyboard would. */
export async function pressKey(window: BrowserWindow, key: string, modifiers = 0): Promise<void> {
  const page = await pageOf(window)
  for (const type of ['rawKeyDown', 'keyUp']) {
    await page.send('Input.dispatchKeyEvent', { type, key, code: key, modifiers })
  }
}

export async function rightClick(window: BrowserWindow, x: number, y: number): Promise<void> {
  const page = await pageOf(window)
  for (const type of ['mousePressed', 'mouseReleased']) {
    await page.send('Input.dispatchMouseEvent', { type, x, y, button: 'right', clickCount: 1 })
  }
}

/** Drops a file into the middle of the window's page. */
export async function dropFile(window: BrowserWindow): Promise<void> {
  const page = await pageOf(window)
  const [width = 0, height = 0] = window.getSize()
  const data = { items: [], files: [file], dragOperationsMask: 1 }
  for (const type of ['dragEnter', 'dragOver', 'drop']) {
    await page.send('Input.dispatchDragEvent', { type, x: width / 2, y: height / 2, data })
  }
}
