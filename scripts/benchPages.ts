import { chromium, type Page } from 'playwright-core'
import { Client } from '@/e2e/support/client'
import { accountOf, fillPasswordForm, signIn } from '@/e2e/support/signIn'
import { startPlatform } from '@/standins/platform/server'
import { findChromium } from './chromium.mjs'

/**
 * Compares how long a page takes to be complete with a bare page that makes the same calls in the same
 * order, and then shows the same pictures. `npm run bench` has built the client before.
 */
const rounds = 7

const platform = await startPlatform()
platform.control.captcha({ behaviour: 'pass' })
const browser = await chromium.launch({ executablePath: findChromium() })
const barePage = await browser.newPage()

/** Resolves with the frame that shows such an element and every picture in view. */
const untilComplete = (selector: string) => `new Promise((resolve) => {
  const isSeen = (picture) => {
    const { top, bottom, width } = picture.getBoundingClientRect()
    return width > 0 && bottom > 0 && top < innerHeight
  }
  const look = () => {
    const isThere = document.querySelector('${selector}')
    const isLoaded = [...document.images].filter(isSeen).every(({ complete }) => complete)
    if (isThere && isLoaded) resolve()
    else requestAnimationFrame(look)
  }
  requestAnimationFrame(look)
})`

/** What a page has fetched from the platform since its list was last cleared. */
async function fetchedBy(page: Page) {
  const { token, entries } = await page.evaluate(() => ({
    token: window.AppBridge?.auth.getSessionSync()?.token ?? '',
    entries: performance
      .getEntriesByType('resource')
      .map((entry): PerformanceResourceTiming => entry.toJSON()),
  }))
  const fetched = entries.filter(({ name }) => name.startsWith(platform.url))
  const [calls, others] = [true, false].map((isCall) =>
    fetched.filter(({ initiatorType }) => (initiatorType === 'fetch') === isCall),
  )
  return { token, turns: inTurns(calls ?? []), pictures: (others ?? []).map(({ name }) => name) }
}

/** A call that began after another had been answered may have waited for it: it has a later turn. */
function inTurns(calls: PerformanceResourceTiming[]): string[][] {
  const turns: string[][] = []
  let firstAnswer = 0
  for (const { name, startTime, responseEnd } of calls) {
    if (startTime >= firstAnswer) {
      turns.push([])
      firstAnswer = responseEnd
    }
    turns.at(-1)?.push(name)
    firstAnswer = Math.min(firstAnswer, responseEnd)
  }
  return turns
}

const showBare = (fetched: Awaited<ReturnType<typeof fetchedBy>>) =>
  barePage.evaluate(async ({ token, turns, pictures }) => {
    document.body.replaceChildren()
    const start = performance.now()
    const headers = { 'x-token': token }
    for (const calls of turns) {
      await Promise.all(calls.map(async (call) => (await fetch(call, { headers })).json()))
    }
    const images = pictures.map((src) => Object.assign(new Image(200), { src }))
    document.body.append(...images)
    await Promise.all(images.map((image) => image.decode()))
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  }, fetched)

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0

/** `open` answers the milliseconds that its page took. */
async function compare(name: string, open: (round: number) => Promise<[Page, number]>) {
  const times: [number, number][] = []
  for (let round = 0; round < rounds; round++) {
    const [page, time] = await open(round)
    times.push([time, await showBare(await fetchedBy(page))])
  }
  const [client, bare] = [0, 1].map((side) => median(times.map((time) => time[side] ?? 0)))
  const ratio = ((client ?? 0) / (bare ?? 1)).toFixed(2)
  console.log(`${name.padEnd(38)} ${ratio}   (${client?.toFixed(0)} against ${bare?.toFixed(0)})`)
}

console.log('\nPages against a bare page with the same calls and pictures')

const client = new Client(platform.url)
let main = await signIn(client, platform, 'customer')
await compare('sign-in to a complete home page, ms', async () => {
  await main.evaluate('void AppBridge.auth.logout().then(AppBridge.auth.returnToAuth)')
  const form = await client.window('auth')
  const { mobile, password } = accountOf(platform, 'customer')
  await fillPasswordForm(form, mobile, password)
  // Nobody types so fast that the main window isn't prepared yet.
  await form.waitForTimeout(1500)
  main =
    form
      .context()
      .pages()
      .find((page) => page.url().endsWith('#/prepared')) ?? main
  const complete = main.evaluate<number>(
    `${untilComplete('[aria-label="进入 云屿电竞"]')}.then(() => Date.now())`,
  )
  const start = await form.evaluate<number>(`(() => {
    setTimeout(() => document.querySelector('[type=submit]').click())
    return Date.now()
  })()`)
  return [main, (await complete) - start]
})
await compare('click on a club to its talents, ms', async (round) => {
  // The page keeps the club that it shows, and Chromium the pictures.
  for (const user of platform.world.users.values()) user.avatar = `${user.avatar}?${round}`
  await main.evaluate(() => location.assign('#/clubs/2'))
  await main.getByRole('heading', { name: '糖罐子俱乐部' }).waitFor()
  await main.evaluate(() => location.assign('#/'))
  await main.getByRole('button', { name: '进入 云屿电竞' }).waitFor()
  await main.waitForTimeout(500)
  const time = await main.evaluate<number>(`(async () => {
    performance.clearResourceTimings()
    const start = performance.now()
    document.querySelector('[aria-label="进入 云屿电竞"]').click()
    await ${untilComplete('[aria-label=关注达人]')}
    return performance.now() - start
  })()`)
  return [main, time]
})

// However long the list has grown, it has to scroll smoothly.
const { clubs } = platform.world
const known = [...clubs.values()]
for (let id = 1001; clubs.size < 1000; id++) {
  const club = known[id % known.length]
  if (club) clubs.set(id, { ...club, id })
}
await main.evaluate(() => location.assign('#/'))
await main.reload()
await main.getByRole('button', { name: '进入 云屿电竞' }).hover()
await main.waitForTimeout(2000)
await main.evaluate(`
  globalThis.longTasks = []
  new PerformanceObserver((list) => longTasks.push(...list.getEntries())).observe({ type: 'longtask' })
`)
while (!(await main.getByText('没有更多了').isVisible())) await main.mouse.wheel(0, 300)
const longest = await main.evaluate<number>(
  'Math.max(0, ...longTasks.map((task) => task.duration))',
)
console.log(`${'longest task along 1000 clubs, ms'.padEnd(38)} ${longest || 'under 50'}`)
await client.stop()

await browser.close()
await platform.close()
process.exit(0)
