import { mkdtempSync, readdirSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client, until } from './support/client'
import { hear } from './support/hear'
import { canOpenScreen, Screen } from './support/screen'
import { signIn } from './support/signIn'

describe.skipIf(!canOpenScreen)('on a screen', () => {
  let platform: Platform
  let screen: Screen
  let client: Client
  let main: Page
  let env: Record<string, string>

  beforeAll(async () => {
    platform = await startPlatform()
    platform.control.captcha({ behaviour: 'pass' })
    screen = await Screen.open()
    env = { LUMORA_HEADLESS: '', DISPLAY: screen.display }
    client = new Client(platform.url, { env })
    main = await signIn(client, platform, 'customer')
    await until('the main window', async () => (await client.look('main'))?.visible)
  })
  afterAll(async () => {
    await client.stop()
    screen.close()
    await platform.close()
  })

  test('push-to-talk follows the key while the client is behind', async () => {
    const downs = await hear(main, 'shortcut', 'onPttDown')
    const ups = await hear(main, 'shortcut', 'onPttUp')
    await main.evaluate(() => window.AppBridge?.window.minimizeToTray())
    await until('the key down', async () => {
      // Nobody hears it before the user's settings have come.
      screen.act('keyup', 'F2')
      screen.act('keydown', 'F2')
      await main.waitForTimeout(300)
      return (await downs()).length > (await ups()).length
    })
    screen.act('keyup', 'F2')
    await until('the key up', async () => (await ups()).length === (await downs()).length)

    const { length } = await ups()
    screen.act('keydown', 'F2')
    await until('the key down again', async () => (await downs()).length > length)
    await client.control.lockScreen()
    await until('the key let go', async () => (await ups()).length > length)
    screen.act('keyup', 'F2')
    await client.control.clickTray()
  })

  test('the shortcut for the whole screen saves what is on it', async () => {
    const folder = mkdtempSync(join(tmpdir(), 'screen-'))
    await main.evaluate(async (screenshotDir) => {
      const fullscreenScreenshotShortcut = 'Ctrl+F9'
      await window.AppBridge?.toolbox.patch({ screenshotDir, fullscreenScreenshotShortcut })
    }, folder)
    await until('the screenshot', async () => {
      // Nobody hears the keys until the window manager has given the window the focus, which it
      // may refuse to one that has just come back from the tray.
      await client.control.clickTray()
      screen.act('key', 'ctrl+F9')
      await main.waitForTimeout(300)
      return readdirSync(folder).length > 0
    })
  })

  const untilOnScreen = (...areas: string[]) =>
    until(areas.join(', '), async () => {
      const shown = screen.windowAreas()
      return areas.every((area) => shown.some((one) => one.startsWith(area)))
    })

  async function maximize(): Promise<void> {
    await main.evaluate(() => window.AppBridge?.window.maximize())
    // Until the window manager has made it large, the client may still hear that it isn't.
    await untilOnScreen('1920x')
    await until('the large window', async () => (await client.look('main'))?.maximized)
  }

  test('windows take their places, and a large one is large again after it was hidden', async () => {
    await main.evaluate(async () => {
      const { openFloating, openScreenSharePopup } = window.AppBridge?.window ?? {}
      await openFloating?.({ kind: 'voice', title: '夜话', roomId: 3 })
      await openScreenSharePopup?.({ subRoomId: 'r', userId: 'u' })
    })
    await untilOnScreen('1280x800 at 320,140', '420x264 at 1472,788', '180x80 at 0,500')
    // The window manager still draws how they come up.
    await main.waitForTimeout(400)
    screen.picture('screen-windows')

    const act = (name: 'unmaximize' | 'minimize' | 'show') =>
      main.evaluate((name) => window.AppBridge?.window[name](), name)
    await maximize()
    await act('minimize')
    await until('one window less', async () => screen.windowAreas().length === 2)
    await act('show')
    await untilOnScreen('1920x')
    await act('unmaximize')
    await untilOnScreen('1280x800 at 320,140')
  })

  test('a window that was left large comes up large, and stays so', async () => {
    await maximize()
    await client.stop()
    client = new Client(platform.url, { userData: client.userData, env })
    main = await client.window('main')
    const isLarge = async () => {
      const { visible, maximized } = (await client.look('main')) ?? {}
      return visible && maximized
    }
    await until('the large window', isLarge)
    await main.getByRole('button', { name: '林间小鹿，在线' }).waitFor()
    await untilOnScreen('1920x')
    expect(await isLarge()).toBe(true)
  })
})
