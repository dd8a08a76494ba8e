import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openGallery } from '@/client/gallery/openGallery'
import { eventually } from '@/standins/eventually'

/** In a real browser: who gets a key or a click is decided by focus, layers and hit testing. */
let gallery: Awaited<ReturnType<typeof openGallery>>
let page: Page
beforeAll(async () => {
  gallery = await openGallery()
  page = gallery.page
})
afterAll(() => gallery.close())
beforeEach(() => gallery.show('overlays'))

const button = (name: string) => page.getByRole('button', { name, exact: true })
const dialog = () => page.getByRole('dialog', { name: '创建频道' })
const question = () => page.getByRole('alertdialog', { name: '退出登录' })
const viewer = () => page.getByRole('dialog', { name: '查看图片' })
const toast = (text: string) => page.getByText(text)
const besideEverything = { x: 20, y: 700 }
const clickBeside = () => page.mouse.click(besideEverything.x, besideEverything.y)

test('Escape closes one layer at a time, and what is closed is gone', async () => {
  await button('Dialog').click()
  await dialog().getByRole('combobox').click()
  await page.getByRole('listbox').waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('listbox').waitFor({ state: 'detached' })

  await button('创建').click()
  await question().waitFor()
  await page.keyboard.press('Escape')
  await question().waitFor({ state: 'detached' })
  await toast('已取消').waitFor()
  expect(await dialog().isVisible()).toBe(true)

  await page.keyboard.press('Escape')
  await dialog().waitFor({ state: 'detached' })
})

test.each([
  ['mouse', false, () => button('Dialog').click()],
  ['keyboard', true, () => button('Dialog').press('Enter')],
])('a dialog opened by %s gives the focus back, with a ring: %s', async (_, ring, open) => {
  await open()
  await dialog().waitFor()
  await page.keyboard.press('Escape')
  await dialog().waitFor({ state: 'detached' })
  await page.waitForFunction(() => document.activeElement?.textContent?.trim() === 'Dialog')
  expect(await button('Dialog').evaluate((one) => one.matches(':focus-visible'))).toBe(ring)
})

test.each(['Drawer', 'ImageViewer'])(
  'the close button of the %s keeps clear of the title bar, where the window has its own',
  async (overlay) => {
    await button(overlay).click()
    // It stands still by then.
    await button('关闭').click({ trial: true })
    expect((await button('关闭').boundingBox())?.y).toBeGreaterThanOrEqual(48)
  },
)

test('what is opened last lies on top, whatever was open before', async () => {
  await button('AlertDialog').click()
  await button('取消').click()
  await question().waitFor({ state: 'detached' })
  await button('Dialog').click()
  await button('创建').click()
  await button('取消').last().click({ timeout: 5000 })
  await question().waitFor({ state: 'detached' })
  expect(await dialog().isVisible()).toBe(true)
})

test('a click beside it closes a dialog, but no question, and no dialog in which a text stands', async () => {
  await button('Dialog').click()
  const notice = page.getByLabel('频道公告')
  await notice.fill('今晚八点')
  await button('创建').click()
  await question().waitFor()
  await clickBeside()
  await page.waitForTimeout(300)
  expect(await question().isVisible()).toBe(true)

  // The second click falls on what is left of the question.
  await button('取消').last().dblclick()
  await question().waitFor({ state: 'detached' })
  await clickBeside()
  await page.waitForTimeout(300)
  expect(await dialog().isVisible()).toBe(true)
  await notice.fill('')
  await clickBeside()
  await dialog().waitFor({ state: 'detached' })
})

test('a double click opens a dialog, and does not close it again', async () => {
  await button('Dialog').dblclick({ delay: 50 })
  await page.waitForTimeout(300)
  expect(await dialog().isVisible()).toBe(true)
})

test.each(['no-preference', 'reduce'] as const)(
  'nothing is pressed in a dialog that comes or goes, nor by a key (motion: %s)',
  async (reducedMotion) => {
    await page.emulateMedia({ reducedMotion })
    const devTools = await page.context().newCDPSession(page)
    await devTools.send('Animation.enable')
    // However busy the machine is, they are pressed in time.
    await devTools.send('Animation.setPlaybackRate', { playbackRate: 0.1 })
    const pressInTurn = (...names: string[]) =>
      page.evaluate(async (names) => {
        for (const name of names) {
          const buttons = [...document.querySelectorAll('button')]
          buttons.findLast(({ textContent }) => textContent.trim() === name)?.click()
          for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
        }
      }, names)
    await pressInTurn('Dialog', '创建')
    await button('创建').click({ trial: true })
    await pressInTurn('取消', '创建')
    await dialog().waitFor({ state: 'detached' })
    expect(await question().count()).toBe(0)
    await devTools.detach()
    await page.emulateMedia({ reducedMotion: null })
  },
)

test('a newer question takes the place of the older one and gets its own answer', async () => {
  await button('AlertDialog').click()
  await question().waitFor()
  await page.getByText('AlertDialog', { exact: true }).dispatchEvent('click')
  await toast('已取消').waitFor()
  await page.waitForTimeout(300)
  await button('退出登录').click()
  await question().waitFor({ state: 'detached' })
  await toast('登录失败，请重试').waitFor()
  expect(await toast('已取消').count()).toBe(1)
})

test('a toast over a dialog can be clicked without closing it', async () => {
  await button('Dialog').click()
  await button('创建').click()
  await button('退出登录').click()
  await question().waitFor({ state: 'detached' })
  await toast('登录失败，请重试').click()
  await page.waitForTimeout(300)
  expect(await dialog().isVisible()).toBe(true)
})

test('the image viewer over a dialog takes keys and clicks for itself', async () => {
  await page.evaluate(() => {
    window.addEventListener('keydown', (event) => {
      if (event.ctrlKey) document.title = 'a shortcut fired'
    })
  })
  await button('Dialog').click()

  await button('查看封面').click({ trial: true })
  await button('查看封面').evaluate((one: HTMLElement) => {
    one.click()
    one.click()
  })
  await viewer().locator('.viewer-canvas img').waitFor()
  expect(await page.locator('.image-viewer').count()).toBe(1)
  // The second click of a slow double click comes when the viewer is open.
  await page.mouse.move(besideEverything.x, besideEverything.y)
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  expect(await viewer().locator('.opacity-0').count()).toBe(0)
  await page.keyboard.press('Control+KeyK')
  await page.keyboard.press('Escape')
  await viewer().waitFor({ state: 'detached' })
  expect(await dialog().isVisible()).toBe(true)
  expect(await page.title()).not.toBe('a shortcut fired')

  // Without motion the viewer is gone at once, and the second click lands below it.
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await button('查看封面').click()
  await viewer().locator('.viewer-canvas img').waitFor()
  await page.mouse.dblclick(besideEverything.x, besideEverything.y, { delay: 100 })
  await viewer().waitFor({ state: 'detached' })
  expect(await dialog().isVisible()).toBe(true)

  await page.waitForTimeout(450)
  await clickBeside()
  await dialog().waitFor({ state: 'detached' })
})

test('by keyboard the image viewer is left by Escape alone, back to what opened it', async () => {
  await button('Dialog').press('Enter')
  await button('查看封面').click({ trial: true })
  await button('查看封面').press('Enter')
  await viewer().locator('.viewer-canvas img').waitFor()
  const isInside = () => viewer().evaluate((one) => one.contains(document.activeElement))
  for (let press = 0; press < 14; press++) {
    expect(await isInside()).toBe(true)
    await page.keyboard.press('Tab')
  }
  await page.keyboard.press('Escape')
  await viewer().waitFor({ state: 'detached' })
  await page.waitForFunction(() => document.activeElement?.textContent?.trim() === '查看封面')
})

test('a high-contrast theme shows whether a switch is on, and which choice has the focus', async () => {
  await page.emulateMedia({ forcedColors: 'active' })
  await gallery.show('controls')
  const look = (name: string) => page.getByRole('switch', { name }).screenshot()
  expect((await look('消息提示音')).equals(await look('订单提示音'))).toBe(false)

  await gallery.show('forms')
  await page.getByRole('combobox', { name: '输入设备' }).first().press('Enter')
  const choice = page.locator('[role=option][data-highlighted]')
  expect(await choice.evaluate((one) => getComputedStyle(one).outlineStyle)).toBe('solid')
  await page.emulateMedia({ forcedColors: 'none' })
})

test('a tooltip names what is pointed at or reached by keyboard, beside it and never in the way', async () => {
  const tooltip = page.getByRole('tooltip')
  await button('Tooltip').hover()
  await tooltip.waitFor()
  expect(await button('Tooltip').getAttribute('aria-describedby')).toBe(
    await tooltip.getAttribute('id'),
  )
  const [words, named] = [await tooltip.boundingBox(), await button('Tooltip').boundingBox()]
  expect(words && words.y + words.height).toBeLessThan(named?.y ?? 0)

  await button('Tooltip').click()
  await tooltip.waitFor({ state: 'detached' })
  await button('ContextMenu').focus()
  await page.keyboard.press('Tab')
  await page.keyboard.press('Tab')
  await tooltip.waitFor()
  await page.keyboard.press('Escape')
  await tooltip.waitFor({ state: 'detached' })
})

test('in a menu the arrow keys lead through a slider, which takes only left and right', async () => {
  await button('ContextMenu').click({ button: 'right' })
  const slider = page.getByRole('slider', { name: '用户音量' })
  const hasFocus = (one: HTMLElement | SVGElement) => one === document.activeElement
  for (let entry = 0; entry < 3; entry++) await page.keyboard.press('ArrowDown')
  expect(await slider.evaluate(hasFocus)).toBe(true)
  await page.keyboard.press('ArrowRight')
  expect(await slider.getAttribute('aria-valuenow')).toBe('69')
  await page.keyboard.press('ArrowDown')
  expect(await page.getByRole('menuitem', { name: '取消收听' }).evaluate(hasFocus)).toBe(true)
  expect(await slider.getAttribute('aria-valuenow')).toBe('69')
})

test('the buttons that a card shows to the pointer can be reached by keyboard', async () => {
  await gallery.show('pages')
  const action = button('找大神').first()
  const isSeen = () => action.evaluate((one) => one.checkVisibility({ opacityProperty: true }))
  expect(await isSeen()).toBe(false)
  await button('关注俱乐部').first().focus()
  await page.keyboard.press('Tab')
  expect(await action.evaluate((one) => one === document.activeElement)).toBe(true)
  await eventually(async () => expect(await isSeen()).toBe(true))
})

test('panes are resized by keyboard, within their limits, and keep their widths', async () => {
  await gallery.show('pages')
  const line = page.getByRole('separator', { name: '调整宽度' })
  const width = () => line.getAttribute('aria-valuenow')
  await line.press('ArrowRight')
  expect(await width()).toBe('32')
  await page.waitForFunction(() => localStorage.getItem('reka:gallery')?.includes('32'))
  await gallery.show('pages')
  expect(await width()).toBe('32')
  await line.press('End')
  expect(await width()).toBe('50')
})
