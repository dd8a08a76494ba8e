/*
 * Tries the chat in one gallery page that all tests share, showing the chat again before each.
 * Helpers find things by their visible words, scroll, and measure how far a row has moved. Most of
 * what is tested is that the reader's place holds while messages arrive, a picture grows or
 * history loads; the rest is answering and the fit of media. Where timing matters, the page's
 * clock is driven by hand.
 */
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest'
import { openGallery } from '@/client/gallery/openGallery'
import { eventually } from '@/standins/eventually'

/** In a real browser: it's the browser that holds a chat's rows in their place. */
let gallery: Awaited<ReturnType<typeof openGallery>>
let page: Page
beforeAll(async () => {
  gallery = await openGallery({ width: 1280, height: 1000 })
  page = gallery.page
})
afterAll(() => gallery.close())
beforeEach(() => gallery.show('chat'))

const chat = () => page.getByRole('log').first()
const button = (name: string) => page.getByRole('button', { name, exact: true }).first()
const words = (text: string) => chat().getByText(text, { exact: true }).first()

/**
 * The wheel acts on what lies under the pointer, so the pointer has to be over the chat first.
 */
const turnWheel = async (distance: number) => {
  await page.mouse.move(300, 400)
  await page.mouse.wheel(0, distance)
}

/** Ends when the chat stands again. */
async function scrollBy(distance: number) {
  // The listener must be there before the wheel turns, or a quick end would be missed. The promise
  // is wrapped in an object because `evaluateHandle` would wait for a bare one.
  const end = await chat().evaluateHandle(({ parentElement: list }) => ({
    come: new Promise<void>((resolve) => {
      list?.addEventListener('scrollend', () => resolve(), { once: true })
    }),
  }))
  await turnWheel(distance)
  await end.evaluate(({ come }) => come)
}

/** Of those that are drawn. Unlike a wheel's turn it's over at once. */
const scrollToOldest = () =>
  chat().evaluate(({ parentElement }) => parentElement?.scrollTo({ top: -1e6 }))

/**
 * Something invisible has no box. NaN then fails any "less than" check, where 0 might pass it.
 */
const placeOf = async (text: string) => (await words(text).boundingBox())?.y ?? Number.NaN

/** How far something has moved while something else happened. */
async function movement(text: string, act: () => Promise<void>): Promise<number> {
  const before = await placeOf(text)
  await act()
  return Math.abs((await placeOf(text)) - before)
}

test('messages stay where they are read, and what comes meanwhile is counted', async () => {
  await page.waitForLoadState('networkidle')
  // 300 pixels are well beyond the 80 within which the reader still counts as being at the newest
  // message.
  await scrollBy(-300)
  await button('回到底部').waitFor()
  const moved = await movement('消息已过期', async () => {
    for (let count = 1; count <= 3; count++) await button('别人说').click()
    await button('3 条新消息').waitFor()
    // A mention takes the place of the count in the button's label.
    await button('别人@我').click()
    await button('有人@我').waitFor()
    await words('@林间小鹿 在吗').waitFor()
  })
  expect(moved).toBeLessThan(1)

  // One's own message jumps to the bottom, which also clears the count and the mention.
  await button('我说').click()
  await words('我来了').waitFor()
  await button('有人@我').waitFor({ state: 'detached' })
})

test('a picture that grows late keeps nobody from the newest message', async () => {
  await page.waitForLoadState('networkidle')
  await page.clock.install()
  // 30 pixels are within the 80 that count as the newest message, but any step up suspends this
  // for 300 ms. The clock is installed before, so that `runFor` can end that time.
  await scrollBy(-30)
  // By then nobody is on the way to older messages.
  await page.clock.runFor(500)
  const newest = '晚安，明天还是老时间？'
  const before = await placeOf(newest)
  // The padding pushes the row's text down unless the list holds on to its lower end.
  await chat().evaluate(({ lastElementChild: row }) => {
    if (row instanceof HTMLElement) row.style.paddingTop = '400px'
  })
  await eventually(async () => expect(Math.abs((await placeOf(newest)) - before)).toBeLessThan(1))
})

test('history is put on top of what is read, page by page', async () => {
  // Otherwise the chat may have loaded it before anybody looks.
  await page.clock.install()
  // From here timers and animation frames move only when `runFor` moves them.
  await page.clock.pauseAt(Date.now() + 1000)
  // The page is shared, so a stopped clock would hold up the tests that follow.
  onTestFinished(() => page.clock.resume())
  // `count` answers at once, so each try first gives the page 50 ms to draw in.
  const comes = (text: string, act = async () => {}) =>
    eventually(async () => {
      await act()
      await page.clock.runFor(50)
      expect(await words(text).count()).toBe(1)
    })
  const asked = '还差一个打野，有没有能来的'
  for (const [oldest, older] of [
    ['林间小鹿 送给 糖豆不甜', `第 191 句：${asked}`],
    [`第 151 句：${asked}`, `第 141 句：${asked}`],
  ] as const) {
    await comes('加载更早消息...', scrollToOldest)
    // No more scrolling here: whatever moves the row now is the history itself.
    const moved = await movement(oldest, () => comes(older))
    expect(moved).toBeLessThan(1)
  }
})

test('the reader gets away from the newest message while many more come', async () => {
  // A click by script leaves the pointer over the chat, where the wheel needs it. The handle holds
  // the interval's id, which `clearInterval` gets below.
  const talk = await button('别人说').evaluateHandle((say: HTMLElement) =>
    setInterval(() => say.click(), 30),
  )
  // One turn of 20 pixels isn't enough to get away from the newest message, 20 turns make 400.
  // Were the reader pulled back between them, the count would never show.
  for (let turn = 0; turn < 20; turn++) await turnWheel(-20)
  await talk.evaluate(clearInterval)
  await page.getByText(/条新消息/).waitFor()
})

test('a message is answered by mouse or keyboard', async () => {
  const row = chat().locator('article', { hasText: '晚安，明天还是老时间？' }).first()
  await row.hover()
  await row.getByRole('button', { name: '引用消息' }).click()
  await words('说得对').waitFor()

  await row.getByRole('button', { name: '引用详情' }).focus()
  // Real key presses make this the keyboard's focus, which a focus set by script after a click
  // need not be.
  await page.keyboard.press('Shift+Tab')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  // `nth` counts from zero: this is the second answer, and the one below the third.
  await chat().getByText('说得对').nth(1).waitFor()
  await page.keyboard.press('Shift+F10')
  await page.getByRole('menuitem', { name: '引用' }).press('Enter')
  await chat().getByText('说得对').nth(2).waitFor()
})

test('a narrow chat shows pictures, videos and voices whole', async () => {
  const room = page.getByRole('log').nth(1)
  const media = room.getByRole('button', { name: /^(图片消息|播放视频|播放语音)$/ })
  await eventually(async () => {
    // Repeated with each try, since older rows are drawn only as the list is scrolled towards
    // them.
    await room.evaluate(({ parentElement: list }) => {
      if (list) list.style.width = '260px'
      list?.scrollTo({ top: -1e6 })
    })
    // Without a voice message in the list the check below could pass without having seen one.
    expect(await room.getByRole('button', { name: '播放语音' }).count()).toBeGreaterThan(0)
  })
  const cut = await media.evaluateAll((all) =>
    all
      .filter((one) => {
        const end = one.parentElement?.getBoundingClientRect().right ?? 0
        // One pixel is allowed for fractions in the layout.
        const isWider = one.getBoundingClientRect().right > end + 1
        return isWider || one.scrollWidth > one.clientWidth || one.scrollHeight > one.clientHeight
      })
      .map((one) => one.outerHTML),
  )
  // Comparing the markup itself makes a failure show which elements are cut.
  expect(cut).toEqual([])
})
