/*
 * Checks windows and their pages against a running Chromium: showing, closing, loading, opening
 * further windows, menus, keys and dropped files. The tests share one browser and one outside
 * page, which are started before the first test and ended after the last. Windows of earlier tests
 * may still be open, so counts are compared with a count taken just before. A typical test makes a
 * window with a helper, changes it, and reads the result with `run`, which runs code in the page.
 */
import { once } from 'node:events'
import { app, BrowserWindow, type WebContents } from 'electron'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { eventually } from '@/standins/eventually'
import { chromium } from './chromium/chromium'
import {
  dropFile,
  newWindow,
  openWindow,
  prepareWindows,
  pressKey,
  rightClick,
  run,
  startOutsidePage,
  webPreferences,
} from './testing/pages'

let outside: Awaited<ReturnType<typeof startOutsidePage>>

beforeAll(async () => {
  await prepareWindows()
  outside = await startOutsidePage()
})
afterAll(async () => {
  outside.stop()
  await chromium.close()
})

test('a hidden window gets ready once, in its size, and works on unseen', async () => {
  const ready = vi.fn()
  const window = newWindow({ width: 500, height: 300 })
  window.on('ready-to-show', ready)
  await window.loadURL(outside.address)
  await eventually(() => expect(ready).toHaveBeenCalledOnce())
  // A second load must not bring `ready-to-show` again, which the last check of this test counts.
  await window.loadURL(`${outside.address}/again`)
  const page = await run(
    window,
    `await new Promise(requestAnimationFrame)
    return [innerWidth, innerHeight, document.visibilityState, document.hasFocus()]`,
  )
  // The page believes itself visible, so frames are drawn and scripts go on, while the window
  // itself is hidden and without focus.
  expect(page).toEqual([500, 300, 'visible', false])
  expect(window.isVisible()).toBe(false)
  expect(ready).toHaveBeenCalledOnce()
})

test("a page's first line finds the bridge script, whatever windows open beside it", async () => {
  // Eight windows start together so that a page that ran ahead of its bridge script would show up
  // as something other than `object`.
  const windows = await Promise.all(Array.from({ length: 8 }, () => openWindow()))
  const seen = await Promise.all(windows.map((window) => run(window, 'return firstSeen')))
  expect(seen).toEqual(windows.map(() => 'object'))
  for (const window of windows) window.destroy()
})

test('every change of a window has its event and its state', async () => {
  const window = await openWindow({ width: 500, height: 300 })
  const other = await openWindow()
  const happens = async (name: string, change: () => void) => {
    // The wait is set up before the change, as the event may come within the call itself and would
    // then be lost.
    const event = once(window, name)
    change()
    await event
    return [window.isVisible(), window.isFocused(), window.isMinimized(), window.isMaximized()]
  }
  expect(await happens('focus', () => window.show())).toEqual([true, true, false, false])
  expect(await happens('blur', () => other.show())).toEqual([true, false, false, false])
  expect(await happens('minimize', () => window.minimize())).toEqual([false, false, true, false])
  expect(await happens('restore', () => window.restore())).toEqual([true, true, false, false])
  expect(await happens('maximize', () => window.maximize())).toEqual([true, true, false, true])
  expect(await happens('unmaximize', () => window.unmaximize())).toEqual([true, true, false, false])
  expect(await happens('hide', () => window.hide())).toEqual([false, false, false, false])
  expect(window.getSize()).toEqual([500, 300])
})

test('closing can be stopped, destroying cannot, and a gone window refuses every call', async () => {
  const window = await openWindow()
  const closed = vi.fn()
  window.on('closed', closed)
  window.once('close', (event) => event.preventDefault())
  window.close()
  // `closed` would come later than the call, since the page is asked first, so the check waits a
  // little.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect([window.isDestroyed(), closed.mock.calls.length]).toEqual([false, 0])

  // `destroy` emits no `close`, so this listener isn't asked and can't hold the window.
  window.once('close', (event) => event.preventDefault())
  window.destroy()
  expect([window.isDestroyed(), closed.mock.calls.length]).toEqual([true, 1])
  expect(() => window.isVisible()).toThrow('Object has been destroyed')
  expect(() => window.webContents).toThrow('Object has been destroyed')
  expect(BrowserWindow.getAllWindows().includes(window)).toBe(false)
})

test('a page that asks to stay keeps its window, unless it is overruled', async () => {
  const window = await openWindow()
  await run(window, `onbeforeunload = () => 'Stay?'`)
  const asked = once(window.webContents, 'will-prevent-unload')
  window.close()
  await asked
  expect(await run(window, 'return document.title')).toBe('Page')
  // Here `preventDefault` works the other way round: it prevents the staying, and the window
  // closes.
  window.webContents.on('will-prevent-unload', (event) => event.preventDefault())
  const closed = once(window, 'closed')
  window.close()
  await closed
})

test('a page that cannot be loaded is told with its reason', async () => {
  const window = newWindow()
  const failed = vi.fn()
  window.webContents.on('did-fail-load', failed)
  // A page that was served and then stopped leaves an address at which nobody listens, so the
  // connection is refused.
  const nowhere = await startOutsidePage()
  nowhere.stop()
  const address = `${nowhere.address}/`
  await expect(window.loadURL(address)).rejects.toThrow(/^ERR_CONNECTION_REFUSED \(-102\) loading/)
  // The first argument, the event, is cut off; what remains is code, reason, address and whether
  // it was the main frame.
  expect(failed.mock.calls[0]?.slice(1, 5)).toEqual([-102, 'ERR_CONNECTION_REFUSED', address, true])
})

// A window that can't take the focus has a page that no window shows.
test.each([true, false])('a page whose process dies can be loaded again: %s', async (focusable) => {
  const window = await openWindow({ focusable })
  const gone = once(window.webContents, 'render-process-gone')
  window.webContents.forcefullyCrashRenderer()
  await gone
  const loaded = once(window.webContents, 'did-finish-load')
  window.webContents.reload()
  await loaded
  expect(await run(window, 'return firstSeen')).toBe('object')
})

test('a client beside another has its name in its titles', async () => {
  vi.stubEnv('LUMORA_CLIENT_NAME', 'second')
  const window = await openWindow()
  // The name is taken back once the window is open, so later tests don't get it; the title keeps
  // it.
  vi.unstubAllEnvs()
  expect(await run(window, 'return document.title')).toBe('Page · second')
})

test('a page can be kept from going elsewhere', async () => {
  const window = newWindow()
  const asked = vi.fn((event: Electron.Event & { url: string }) => event.preventDefault())
  window.webContents.on('will-navigate', asked)
  await Promise.all([window.loadURL(outside.address), once(window, 'ready-to-show')])
  // The mark lives in the page's global scope, so it would vanish if another page took its place.
  await run(window, `globalThis.stays = true; location.href = '/elsewhere'`)
  await eventually(() => expect(asked).toHaveBeenCalledOnce())
  expect(asked.mock.calls[0]?.[0].url).toBe(`${outside.address}/elsewhere`)
  expect(await run(window, 'return [stays, location.pathname]')).toEqual([true, '/'])
})

test('a window that a page opens gets the bridge script and arguments that it is given', async () => {
  const window = await openWindow()
  window.webContents.setWindowOpenHandler(({ url }) =>
    url.startsWith(outside.address)
      ? {
          action: 'allow',
          overrideBrowserWindowOptions: {
            webPreferences: { ...webPreferences, additionalArguments: ['--opened'] },
          },
        }
      : { action: 'deny' },
  )
  const windows = BrowserWindow.getAllWindows().length
  const loaded = new Promise<WebContents>((resolve) => {
    // The listener must be there before the page calls `open`, or the new contents and its load
    // would be missed.
    app.once('web-contents-created', (_event, opened) =>
      opened.once('did-finish-load', () => resolve(opened)),
    )
  })
  await run(window, `open('${outside.address}/opened'); open('about:blank')`)
  const contents = await loaded
  expect(contents.getURL()).toBe(`${outside.address}/opened`)
  expect(await contents.executeJavaScript(`startArguments.includes('--opened')`)).toBe(true)
  // Of the two calls of `open` just one was allowed, the other got `deny`: one window more.
  expect(BrowserWindow.getAllWindows()).toHaveLength(windows + 1)
  window.destroy()
  // The opened window goes with its opener: from n + 1 windows two are gone, which leaves n - 1.
  expect(BrowserWindow.getAllWindows()).toHaveLength(windows - 1)
})

test('a window that is refused asks for nothing, and its opener works on', async () => {
  const window = await openWindow()
  window.webContents.setWindowOpenHandler(() => ({ action: 'deny' }))
  // Counts the targets in Chromium itself, where a refused window exists for a moment without ever
  // being a `BrowserWindow`.
  const countPages = async () =>
    (await chromium.send<{ targetInfos: unknown[] }>('Target.getTargets')).targetInfos.length
  const pages = await countPages()
  const address = `'${outside.address}/refused'`
  await run(window, `open(${address}); open(${address}, '_blank', 'noopener')`)
  await eventually(async () => expect(await countPages()).toBe(pages))
  expect(outside.asked).not.toContain('/refused')
})

test('a file that is dropped on a window is not opened, not even by a field', async () => {
  const window = await openWindow({ show: true })
  await run(
    window,
    `globalThis.events = []
    ondrop = ondragleave = ({ type }) => events.push(type)
    document.body.innerHTML = '<textarea style="position: fixed; inset: 0">'`,
  )
  // The field covers the whole page, so the file lands on it, and `dragleave` without `drop` shows
  // that the page was told the drag had gone.
  await dropFile(window)
  await eventually(async () => expect(await run(window, 'return events')).toEqual(['dragleave']))
})

test('only text has a menu, and the page may open its own', async () => {
  const window = await openWindow({ show: true })
  await run(
    window,
    `globalThis.menus = []
    oncontextmenu = ({ defaultPrevented }) => menus.push(!defaultPrevented)
    document.body.innerHTML = '<input style="position: fixed; inset: 0; height: 50px">' +
      '<p style="position: fixed; inset: 50px 0 0">Text</p>'`,
  )
  // The field takes up the top 50 pixels, so y = 9 hits it and y = 99 hits the plain text below.
  await rightClick(window, 9, 9)
  await rightClick(window, 9, 99)
  await run(
    window,
    `const text = document.querySelector('p')
    text.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }))
    getSelection().selectAllChildren(text)`,
  )
  // The same spot as before now lies on selected text, so the menu is allowed. The third entry
  // comes from the page's own event, which is left alone.
  await rightClick(window, 9, 99)
  await eventually(async () =>
    expect(await run(window, 'return menus')).toEqual([true, false, true, true]),
  )
})

test('a key that the desktop process takes never reaches the page', async () => {
  const window = await openWindow({ show: true })
  const keys: string[] = []
  window.webContents.on('before-input-event', (event, { type, key }) => {
    if (type === 'keyDown') keys.push(key)
    if (key === 'F12') event.preventDefault()
  })
  await run(window, `globalThis.seen = []; onkeydown = ({ key }) => seen.push(key)`)
  // `a` goes after `F12`, so once it's seen, a leaked `F12` would have been seen before it.
  for (const key of ['F12', 'a']) await pressKey(window, key)
  await eventually(() => expect(keys).toEqual(['F12', 'a']))
  expect(await run(window, 'return seen')).toEqual(['a'])
})
