import type { Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client, picture, until } from './support/client'
import { signIn } from './support/signIn'

let platform: Platform
let client: Client

beforeAll(async () => {
  platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
})
afterEach(() => client.stop())
afterAll(() => platform.close())

const dialog = (page: Page) => page.getByRole('dialog', { name: '设置' })
const toast = (page: Page, text: string) => page.locator('[data-sonner-toast]', { hasText: text })

async function openSettings(page: Page, section: string) {
  await page.getByRole('button', { name: '设置', exact: true }).click()
  await dialog(page).getByRole('navigation').getByRole('button', { name: section }).click()
}

test('a key is chosen, a volume dragged, and both are there after a restart', async () => {
  client = new Client(platform.url)
  let page = await signIn(client, platform, 'customer')
  await openSettings(page, '语音设置')
  const key = () => page.getByRole('button', { name: '按键说话快捷键' })
  const choose = async (...presses: string[]) => {
    await key().click()
    for (const press of presses) await page.keyboard.down(press)
    for (const press of presses) await page.keyboard.up(press)
    return key().textContent()
  }

  expect(await choose('Escape')).toBe('F2')
  await page.keyboard.press('Escape')
  await dialog(page).waitFor({ state: 'detached' })

  await openSettings(page, '语音设置')
  expect(await choose('Space')).toBe('Space')
  expect(await choose('Control', 'Shift', 'KeyA')).toBe('Ctrl+Shift+A')

  await page.waitForTimeout(500)
  const writes = await countWrites(page)
  const volume = () => page.getByRole('slider', { name: '输出音量' })
  await drag(page, volume(), -120)
  await until('the write', async () => (await writes()) > 0)
  const chosen = await volume().getAttribute('aria-valuenow')
  expect(Number(chosen)).toBeLessThan(80)
  await page.waitForTimeout(500)
  expect(await writes()).toBe(1)
  await picture(page, 'settings-voice')
  await client.stop()

  client = new Client(platform.url, { userData: client.userData })
  page = await client.window('main')
  await openSettings(page, '语音设置')
  expect(await volume().getAttribute('aria-valuenow')).toBe(chosen)
  expect(await key().textContent()).toBe('Ctrl+Shift+A')
})

test('a screenshot shortcut that is taken gives way to the one before', async () => {
  client = new Client(platform.url)
  const page = await signIn(client, platform, 'customer')
  await openSettings(page, '工具箱')
  const save = async (name: string, combination: string) => {
    await page.getByRole('button', { name: `设置${name}` }).click()
    await page.keyboard.press(combination)
    await page.getByRole('button', { name: '保存', exact: true }).click()
  }
  await save('截图快捷键', 'Control+Shift+KeyA')
  await save('全屏截图快捷键', 'F9')
  await toast(page, '快捷键已生效').nth(1).waitFor()

  await save('全屏截图快捷键', 'Control+Shift+KeyA')
  await toast(page, '全屏截图快捷键与截图快捷键相同，未注册').waitFor()
  await page.getByText('按下组合键…').waitFor()
  await page.keyboard.press('Escape')
  await dialog(page).getByText('F9').waitFor()
  await picture(page, 'settings-toolbox')
})

test('a failed update check says so, and an offered update can be installed', async () => {
  client = new Client(platform.url, { env: { LUMORA_PACKAGED: '1' } })
  const page = await signIn(client, platform, 'customer')
  const logo = page.getByRole('button', { name: '澄野' })
  const card = page.getByRole('dialog', { name: '版本与更新' })

  platform.control.update({ version: 'missing' })
  for (const _time of ['asked', 'remembered']) {
    await logo.hover()
    await card.getByText('更新清单获取失败').waitFor()
    await page.mouse.move(700, 600)
    await card.waitFor({ state: 'detached' })
  }

  platform.control.update({ version: 'newer', package: 'slow' })
  await openSettings(page, '关于我们')
  await page.getByRole('button', { name: '检查更新' }).click()
  await page.getByRole('button', { name: '下载更新' }).waitFor()
  await picture(page, 'settings-about')
  await page.keyboard.press('Escape')

  await logo.hover()
  await card.getByRole('button', { name: '立即更新' }).click()
  await card.getByText(/正在下载更新…（\d+%）/).waitFor()
  await page.mouse.move(700, 600)
  await logo.hover()
  await card.getByText(/正在下载更新…（\d+%）/).waitFor()
  await picture(page, 'update-download')
  expect(await client.exit()).toBe(0)
})

/** Every write of the preferences reaches every window. */
async function countWrites(page: Page): Promise<() => Promise<number>> {
  const counter = await page.evaluateHandle(() => {
    const writes = { count: 0 }
    window.AppBridge?.preferences.onChanged(() => {
      writes.count += 1
    })
    return writes
  })
  return () => counter.evaluate(({ count }) => count)
}

async function drag(page: Page, thumb: ReturnType<Page['getByRole']>, distance: number) {
  await thumb.scrollIntoViewIfNeeded()
  const { x, y, width, height } = (await thumb.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 }
  const start = { x: x + width / 2, y: y + height / 2 }
  await page.mouse.move(start.x, start.y)
  await page.mouse.down()
  await page.mouse.move(start.x + distance, start.y, { steps: 20 })
  await page.mouse.up()
}
