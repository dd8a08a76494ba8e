import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client, picture, until } from './support/client'
import { signIn } from './support/signIn'

let platform: Platform
let client: Client
let page: Page

beforeAll(async () => {
  platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
  client = new Client(platform.url, { env })
  page = await signIn(client, platform, 'customer')
})
// What a failed test has left open.
beforeEach(() => page.keyboard.press('Escape'))
afterAll(async () => {
  await client.stop()
  await platform.close()
})

/** A packaged client looks for updates. */
const env = { LUMORA_PACKAGED: '1' }
const button = (name: string) => page.getByRole('button', { name, exact: true })
const dialog = () => page.getByRole('dialog', { name: '设置' })
const toolbar = () => page.getByRole('complementary', { name: '右侧工具栏' })
const toast = (text: string) => page.locator('[data-sonner-toast]', { hasText: text })

async function openSettings(section: string) {
  await button('设置').click()
  await dialog().getByRole('navigation').getByRole('button', { name: section }).click()
}

test('what was chosen is there after quitting, which is not asked about again', async () => {
  await openSettings('语音设置')
  const key = () => page.getByRole('button', { name: '按键说话快捷键' })
  for (const { presses, name } of [
    { presses: ['Escape'], name: 'F2' },
    { presses: ['Space'], name: 'Space' },
    { presses: ['Control', 'Shift', 'KeyA'], name: 'Ctrl+Shift+A' },
  ]) {
    await key().click()
    for (const press of presses) await page.keyboard.down(press)
    for (const press of presses) await page.keyboard.up(press)
    await key().getByText(name, { exact: true }).waitFor()
  }

  // Else it would be written with whatever the volume is by then.
  await until('the key in the settings', async () => {
    const stored = await page.evaluate(() => window.AppBridge?.preferences.get())
    return stored?.voice.pushToTalkShortcut === 'Ctrl+Shift+A'
  })

  const written = await writtenVolumes(page)
  const volume = () => page.getByRole('slider', { name: '输出音量' })
  // However long the hand takes, it doesn't rest.
  await page.clock.install()
  await page.clock.pauseAt(Date.now() + 1000)
  await drag(page, volume(), -120)
  await page.clock.resume()
  const chosen = await volume().getAttribute('aria-valuenow')
  expect(Number(chosen)).toBeLessThan(80)
  await until('the write', async () => (await written()).includes(Number(chosen)))
  expect(await written()).toEqual([Number(chosen)])
  await picture(page, 'settings-voice')
  await page.keyboard.press('Escape')
  await dialog().waitFor({ state: 'detached' })

  await toolbar().getByRole('button', { name: '收起右侧栏' }).click()
  await button('关闭').click()
  await page.getByRole('radio', { name: '退出澄野' }).click()
  await page.getByRole('checkbox', { name: '下次不再询问' }).click()
  await picture(page, 'close')
  await button('确认').click()
  expect(await client.exit()).toBe(0)

  client = new Client(platform.url, { userData: client.userData, env })
  page = await client.window('main')
  await openSettings('语音设置')
  await until('the volume', async () => (await volume().getAttribute('aria-valuenow')) === chosen)
  expect(await key().textContent()).toBe('Ctrl+Shift+A')
  expect(await toolbar().count()).toBe(0)
  await dialog().getByRole('button', { name: '主题与交互' }).click()
  expect(await page.getByRole('radio', { name: '关闭按钮会结束客户端进程' }).isChecked()).toBe(true)
})

test('what is changed before the profile has come is kept beside the rest', async () => {
  platform.control.break({ path: '/user/userinfo', times: 1, held: true })
  await page.evaluate(() => window.AppBridge?.userContext.clear())
  await page.reload()
  await openSettings('通知设置')
  await page.getByRole('switch', { name: '订单提示音' }).click()
  platform.control.mend()
  await until('both settings', async () => {
    const stored = await page.evaluate(() => window.AppBridge?.preferences.get())
    const { notification, voice } = stored ?? {}
    return !notification?.orderSoundEnabled && voice?.pushToTalkShortcut === 'Ctrl+Shift+A'
  })
})

test('a switch can be pressed by its text', async () => {
  await openSettings('通知设置')
  const alert = page.getByRole('switch', { name: '礼物闪烁提醒' })
  expect(await alert.isChecked()).toBe(true)
  await dialog().getByText('礼物闪烁提醒').click()
  expect(await alert.isChecked()).toBe(false)
  await picture(page, 'settings-notification')
})

test('a choice is kept when the page goes right after it', async () => {
  const choice = page.getByRole('radio', { name: '浮窗' })
  await openSettings('主题与交互')
  await choice.click()
  await page.reload()
  await openSettings('主题与交互')
  expect(await choice.isChecked()).toBe(true)
})

test('a screenshot shortcut that is taken gives way to the one before', async () => {
  await openSettings('工具箱')
  const save = async (name: string, combination: string) => {
    await button(`设置${name}`).click()
    await page.keyboard.press(combination)
    await button('保存').click()
  }
  await save('截图快捷键', 'Control+Shift+KeyA')
  await save('全屏截图快捷键', 'F9')
  await button('关闭全屏截图快捷键').waitFor()
  await toast('快捷键已生效').first().waitFor()

  await save('全屏截图快捷键', 'Control+Shift+KeyA')
  await toast('全屏截图快捷键与截图快捷键相同，未注册').waitFor()
  await page.getByText('按下组合键…').waitFor()
  await page.keyboard.press('Escape')
  await dialog().getByText('F9').waitFor()
  const focused = page.locator(':focus')
  expect(await focused.getAttribute('aria-label')).toBe('设置全屏截图快捷键')
  await picture(page, 'settings-toolbox')
})

test('a failed update check says so, and an offered update can be installed', async () => {
  const logo = button('澄野')
  const card = page.getByRole('dialog', { name: '版本与更新' })

  platform.control.update({ version: 'missing' })
  for (const _time of ['asked', 'remembered']) {
    await logo.hover()
    await card.getByText('更新清单获取失败').waitFor()
    await page.mouse.move(700, 600)
    await card.waitFor({ state: 'detached' })
  }

  await logo.hover()
  await card.waitFor()
  const tabs = await page.getByRole('navigation', { name: '顶部导航' }).boundingBox()
  expect((await card.boundingBox())?.y).toBeGreaterThan((tabs?.y ?? 0) + (tabs?.height ?? 0))

  platform.control.update({ version: 'newer', package: 'slow' })
  await openSettings('关于我们')
  await button('检查更新').click()
  await button('下载更新').waitFor()
  await picture(page, 'settings-about')
  await page.keyboard.press('Escape')

  await logo.hover()
  await card.getByRole('button', { name: '立即更新' }).hover()
  await button('设置').press('Enter')
  await dialog().waitFor()
  await page.getByText('立即更新').click()
  await page.getByText(/正在下载更新…（\d+%）/).waitFor()
  expect(await dialog().isVisible()).toBe(true)
  await page.keyboard.press('Escape')
  await page.mouse.move(700, 600)
  await logo.hover()
  await card.getByText(/正在下载更新…（\d+%）/).waitFor()
  await picture(page, 'update-download')
  platform.control.update({ package: 'good' })
  expect(await client.exit()).toBe(0)
})

/** The output volume in every write of the preferences, which reaches every window. */
async function writtenVolumes(page: Page): Promise<() => Promise<number[]>> {
  const volumes = await page.evaluateHandle(() => {
    const volumes: number[] = []
    window.AppBridge?.preferences.onChanged(({ voice }) => volumes.push(voice.outputVolume))
    return volumes
  })
  return () => volumes.jsonValue()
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
