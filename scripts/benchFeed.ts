import type { Browser } from 'playwright-core'
import { openGallery } from '@/client/gallery/openGallery'

/**
 * Measures a chat of 10,000 messages: how it opens, scrolls and takes in what comes. On a busy
 * machine other programs hold its page up, so of several rounds the best counts, and an empty page
 * beside it tells how long it was held up itself.
 */
process.env.NODE_ENV = 'production'
const rounds = 3

const { page, show, close } = await openGallery()
await show('controls')
await page.evaluate(`(async () => {
  globalThis.chat = await import('/@fs${process.cwd()}/scripts/feedInPage.ts')
})()`)
const open = (count: number) => page.evaluate<number>(`chat.open(${count})`)

const opened: Record<number, number[]> = { 50: [], 10000: [] }
for (let round = 0; round <= rounds; round++) {
  for (const [count, times] of Object.entries(opened)) times.push(await open(Number(count)))
}

const browser = page.context().browser() as Browser
const empty = await browser.newPage()
await empty.evaluate(`
  let last = performance.now()
  globalThis.heldUp = 0
  setInterval(() => {
    const now = performance.now()
    heldUp = Math.max(heldUp, now - last)
    last = now
  })
`)

/** The longest task of the page while something is done. */
async function longestTask(act: () => Promise<void>): Promise<string> {
  const longest: [chat: number, empty: number][] = []
  for (let round = 0; round < rounds; round++) {
    await page.evaluate('chat.forgetTasks()')
    await empty.evaluate('heldUp = 0')
    await act()
    longest.push([await page.evaluate('chat.longestTask()'), await empty.evaluate('heldUp')])
  }
  const [task = 0, held = 0] = longest.toSorted(([one], [other]) => one - other)[0] ?? []
  return `${task || 'under 50'} (an empty page: ${held.toFixed(0)})`
}

async function scroll(turns: number, distance: number) {
  for (let turn = 0; turn < turns; turn++) {
    await page.mouse.wheel(0, distance)
    await page.waitForTimeout(10)
  }
}

await page.mouse.move(300, 300)
const scrolling = await longestTask(async () => {
  await scroll(100, -300)
  await scroll(50, 300)
})
await open(10_000)
// By then it has drawn what is above the newest, too.
await page.waitForTimeout(500)
let drawn = 0
const receiving = await longestTask(async () => {
  drawn += await page.evaluate<number>('chat.receive(400, 200)')
})
await close()

const tell = (name: string, text: string) => console.log(`${name.padEnd(38)} ${text}`)
const [short = 0, long = 0] = Object.values(opened).map((times) => Math.min(...times))
tell('\nA chat of 10,000 messages', '')
tell('opening it, ms', `${long.toFixed(0)} (${short.toFixed(0)} with 50 messages)`)
tell('longest task while it scrolls, ms', scrolling)
tell('longest task with 200 new ones a second', receiving)
tell('drawn of them', `${drawn} of ${400 * rounds}`)
