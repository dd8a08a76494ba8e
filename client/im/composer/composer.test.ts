import type { CDPSession, Page } from 'playwright-core'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openGallery } from '@/client/gallery/openGallery'
import { eventually } from '@/standins/eventually'

/** In a real browser: only there are compositions, carets and clipboards what users have. */
let gallery: Awaited<ReturnType<typeof openGallery>>
let page: Page
let devTools: CDPSession
// Each test has a page of its own, for a clock that was stopped once goes wrong from then on.
beforeEach(async () => {
  gallery = await openGallery()
  page = gallery.page
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  devTools = await page.context().newCDPSession(page)
  await gallery.show('composer')
  await editor().click()
})
afterEach(() => gallery.close())

const editor = () => page.getByRole('textbox').first()
const button = (name: string) => page.getByRole('button', { name, exact: true }).first()
const candidates = () => page.getByRole('option').allInnerTexts()
const files = () => page.getByRole('button', { name: /^删除 / })

/** What was handed over to be sent, without its empty lists. */
async function allSent() {
  const handed = await page.locator('output > p').allTextContents()
  return handed.map((message) =>
    JSON.parse(message, (_, value) => (value.length === 0 ? undefined : value)),
  )
}
const sent = async () => (await allSent()).at(-1)

test('while an input method composes, its keys neither mention nor send', async () => {
  await page.keyboard.type('来 @')
  expect(await candidates()).toHaveLength(5)
  const composed = { text: '北', selectionStart: 1, selectionEnd: 1 }
  await devTools.send('Input.imeSetComposition', composed)
  await eventually(async () => expect(await candidates()).toEqual(['北野']))
  for (const key of ['ArrowDown', 'Enter']) {
    // An input method keeps the key for itself: the page only hears of it.
    await devTools.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key, code: key })
  }
  expect(await editor().innerText()).toBe('来 @北')

  await devTools.send('Input.insertText', { text: '北' })
  await page.keyboard.press('Enter')
  expect(await editor().innerText()).toBe('来 @北野\u00a0')
  await page.keyboard.press('Enter')
  await eventually(async () =>
    expect(await sent()).toEqual({ text: '来 @北野\u00a0', atUserIds: ['t_3'] }),
  )
  expect(await editor().innerText()).toBe('')
})

test('a refused message stays as it was, and what is asked for meanwhile belongs to the next', async () => {
  const refuse = page.getByRole('switch', { name: '拒绝发送' })
  await refuse.click()
  await button('引用').click()
  await button('提及').click()
  await editor().press('End')
  await page.keyboard.type('看图')
  await attach('a.png')
  const written = await editor().innerHTML()
  await page.keyboard.press('Enter')
  await button('引用').click()
  await page.getByText('消息发送失败').waitFor()
  expect(await editor().innerHTML()).toBe(written)
  expect(await files().count()).toBe(1)

  await refuse.click()
  await button('发送').click()
  expect(await page.locator('form').first().getAttribute('aria-busy')).toBe('true')
  await button('提及').click()
  await eventually(async () => expect(await sent()).toMatchObject({ quote: { id: 'm1' } }))
  const { text, atUserIds, images } = await sent()
  expect([text, atUserIds, images]).toEqual([`${mentioned}看图`, ['t_5'], ['a.png']])
  await eventually(async () => expect(await editor().innerText()).toBe(mentioned))
  expect(await files().count()).toBe(0)
  expect(await button('取消引用').count()).toBe(0)
})

test('quick messages go one by one, and none overtakes a refused one: they come back together', async () => {
  // Sending takes as long as the test wants.
  await page.clock.install()
  await page.clock.pauseAt(Date.now() + 1000)
  const send = async (text: string) => {
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
  }
  const texts = ['一', '二', '三']
  for (const text of texts) await send(text)
  await page.keyboard.type('四')
  for (const text of texts) {
    await page.clock.runFor(300)
    expect(await sent()).toEqual({ text })
  }
  expect(await editor().innerText()).toBe('四')

  await page.getByRole('switch', { name: '拒绝发送' }).click()
  await editor().click()
  await page.keyboard.press('Enter')
  await send('五')
  await page.keyboard.type('六')
  await page.clock.runFor(400)
  await page.keyboard.type('七')
  expect(await editor().innerText()).toBe('四\n五\n六七')
  await page.clock.resume()
})

test('one goes on writing while a file is on its way, and what is refused meanwhile comes back later', async () => {
  await page.clock.install()
  await page.clock.pauseAt(Date.now() + 1000)
  await attach('a.png')
  await page.keyboard.type('看图')
  await page.keyboard.press('Enter')
  await page.keyboard.type('在吗')
  await button('发送').click()
  expect(await files().count()).toBe(0)
  await page.clock.runFor(300)
  await eventually(async () => expect(await sent()).toEqual({ text: '在吗' }))

  await page.getByRole('switch', { name: '拒绝发送' }).click()
  await attach('b.png')
  await button('引用').click()
  await editor().press('Enter')
  await page.keyboard.type('一')
  await page.keyboard.press('Enter')
  await page.keyboard.type('二')
  await button('离开').click()
  await page.clock.runFor(400)
  await button('返回').click()
  await page.clock.runFor(100)
  expect(await editor().innerText()).toBe('一\n二')
  expect([await files().count(), await button('取消引用').count()]).toEqual([1, 1])
  await page.clock.resume()
})

test('a text that is too long for a message stays, with a word about it', async () => {
  const text = '长'.repeat(2001)
  await page.keyboard.insertText(text)
  await page.keyboard.press('Enter')
  await page.getByText('消息不能超过 2000 字').waitFor()
  expect(await editor().innerText()).toBe(text)
  await page.keyboard.press('Backspace')
  await page.keyboard.press('Enter')
  await eventually(async () => expect(await sent()).toEqual({ text: text.slice(1) }))
})

test('a dropped file waits its turn, and stays with the composer when it is refused', async () => {
  await page.keyboard.type('一')
  await page.keyboard.press('Enter')
  await button('投放').click()
  await eventually(async () =>
    expect(await allSent()).toEqual([{ text: '一' }, { images: ['z.png'] }]),
  )
  await page.getByRole('switch', { name: '拒绝发送' }).click()
  await button('投放').click()
  await files().first().waitFor()
})

test('files that no chat can carry are named, and one press takes one file away', async () => {
  await attach('a.png', 'b.pdf', 'c.jpg', 'd.webp')
  await page.getByText('不支持的文件类型：b.pdf').waitFor()
  expect(await files().count()).toBe(3)
  await page.keyboard.type('x')
  await page.keyboard.down('Backspace')
  await page.keyboard.down('Backspace')
  await page.keyboard.up('Backspace')
  expect(await files().count()).toBe(3)
  await page.keyboard.press('Backspace')
  expect(await files().count()).toBe(2)
})

test('a draft comes back whole, and can be written on', async () => {
  await page.keyboard.type('一 @北')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Shift+Enter')
  await button('表情').click()
  await button('嘿嘿').click()
  await page.keyboard.type('<b>')
  const written = await editor().innerText()
  await button('离开').click()
  await button('返回').click()
  expect(await editor().innerText()).toBe(written)
  await editor().press('Enter')
  const text = '一 @北野\u00a0\n[1f600]<b>'
  await eventually(async () => expect(await sent()).toEqual({ text, atUserIds: ['t_3'] }))
})

test('more emoji come as the list is scrolled, and picking them leaves the caret in the text', async () => {
  await page.keyboard.type('ab')
  await page.keyboard.press('ArrowLeft')
  await button('表情').click()
  const emoji = page.getByRole('tabpanel').getByRole('button')
  for (const count of [60, 120, 180]) {
    await eventually(async () => expect(await emoji.count()).toBe(count))
    await emoji.last().scrollIntoViewIfNeeded()
  }
  await emoji.first().click()
  await emoji.first().click()
  await page.keyboard.type('c')
  await page.keyboard.press('Enter')
  await eventually(async () => expect(await sent()).toEqual({ text: 'a[1f600][1f600]cb' }))
})

const pixel =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

test.each([
  ['<p>a</p>\n  <p>b <b>c</b>\n d</p>', 'a\nb c d'],
  ['<pre>a\n  b</pre><style>p {}</style>', 'a\n  b'],
  ['好 <img src="https://a.example/images/twemoji/1f602.svg" alt="笑哭">！', '好 [1f602]！'],
])('of the page %s its words are pasted', async (html, text) => {
  await paste({ 'text/html': html })
  await page.keyboard.press('Enter')
  await eventually(async () => expect(await sent()).toEqual({ text }))
})

test('pictures are pasted as files, in their order, without the words around them', async () => {
  await page.route('**/missing.png', (route) => route.fulfill({ status: 404 }))
  await page.route('**/slow.gif', async (route) => {
    await page.waitForTimeout(200)
    await route.fulfill({ contentType: 'image/gif', body: 'GIF89a' })
  })
  const { origin } = new URL(page.url())
  const sources = [`${origin}/slow.gif`, `${origin}/missing.png`, pixel, 'file:///c.png']
  const html = sources.map((source) => `words <img src="${source}">`).join('')
  await paste({ 'text/html': html })
  await page.getByText('图片读取失败：404').waitFor()
  await eventually(async () => expect(await files().count()).toBe(2))

  await paste({ 'image/png': pixel, 'text/plain': 'words' })
  await page.keyboard.press('Enter')
  await eventually(async () => expect(await sent()).toHaveProperty('images'))
  const { images, text } = await sent()
  expect(images).toEqual(
    [/-0.gif$/, /-2.png$/, 'image.png'].map((name) => expect.stringMatching(name)),
  )
  expect(text).toBeUndefined()
})

/** The name of several words that "提及" mentions. */
const mentioned = '@晚风和一整个夏天的橘子汽水都一起送给你呀好不好\u00a0'

async function attach(...names: string[]) {
  const chooser = page.waitForEvent('filechooser')
  await button('选择附件').click()
  const chosen = names.map((name) => ({ name, mimeType: '', buffer: Buffer.from('x') }))
  await (await chooser).setFiles(chosen)
  await files().first().waitFor()
}

/** Through the browser's own clipboard. */
async function paste(contents: Record<string, string>) {
  await page.evaluate(async (given) => {
    const blobs = Object.entries(given).map(async ([type, content]) => {
      const isData = content.startsWith('data:')
      return [type, isData ? await (await fetch(content)).blob() : new Blob([content], { type })]
    })
    const item = new ClipboardItem(Object.fromEntries(await Promise.all(blobs)))
    await navigator.clipboard.write([item])
  }, contents)
  await editor().press('Control+V')
}
