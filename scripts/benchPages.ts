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
/** Nobody signs in faster, so that the main window is prepared by then. */
const typingTime = 1500

const platform = await startPlatform()
platform.control.captcha({ behaviour: 'pass' })
const browser = await chromium.launch({ executablePath: findChromium() })
const context = await browser.newContext()
let barePage = await context.newPage()

const picturesInView = `[...document.images].filter((picture) => {
  const { top, bottom, width } = picture.getBoundingClientRect()
  return width > 0 && bottom > 0 && top < innerHeight
})`

/** Resolves with the frame that shows such an element and every picture in view. */
const untilComplete = (selector: string) => `new Promise((resolve) => {
  const look = () => {
    const isThere = document.querySelector('${selector}')?.checkVisibility()
    if (isThere && ${picturesInView}.every(({ complete }) => complete)) resolve()
    else requestAnimationFrame(look)
  }
  requestAnimationFrame(look)
})`

/** What a page has asked of the platform since its list was last cleared, and its pictures. */
async function fetchedBy(page: Page) {
  const token = await page.evaluate(() => window.AppBridge?.auth.getSessionSync().token ?? '')
  const addresses = await page.evaluate<string[][]>(`[
    performance.getEntriesByType('resource').filter((entry) => entry.initiatorType === 'fetch'),
    [...document.images].map(({ src }) => ({ name: src })),
    ${picturesInView}.map(({ src }) => ({ name: src })),
  ].map((all) => all.map(({ name }) => name))`)
  const [calls = [], pictures = [], seen = []] = addresses.map((all) => [
    ...new Set(all.filter((address) => address.startsWith(platform.url))),
  ])
  // The home page asks for its clubs when the rest has come; everything else is asked at once.
  const isLast = (call: string) => call.includes('/club/index?page=')
  const turns = [calls.filter((call) => !isLast(call)), calls.filter(isLast)]
  return { token, turns, pictures, seen }
}

const showBare = (fetched: Awaited<ReturnType<typeof fetchedBy>>) =>
  barePage.evaluate(async ({ token, turns, pictures, seen }) => {
    document.body.replaceChildren()
    const start = performance.now()
    const headers = { 'x-token': token }
    for (const calls of turns) {
      await Promise.all(calls.map(async (call) => (await fetch(call, { headers })).json()))
    }
    const images = pictures.map((src) => Object.assign(new Image(200), { src }))
    document.body.append(...images)
    const awaited = images.filter(({ src }) => seen.includes(src))
    await Promise.all(awaited.map((image) => new Promise((load) => (image.onload = load))))
    await new Promise(requestAnimationFrame)
    return performance.now() - start
  }, fetched)

/** The bare page is as new as the main window's, is prepared like it, and has to sign in as well. */
async function signInBare(): Promise<number> {
  await barePage.close()
  barePage = await context.newPage()
  await barePage.waitForTimeout(typingTime)
  const { mobile: username, password } = accountOf(platform, 'talent')
  return barePage.evaluate(
    async ([origin, account]) => {
      const start = performance.now()
      const captcha = await (await fetch(`${origin}/captcha/outcome`)).json()
      const { ticket: captcha_ticket, randstr: captcha_randstr } = captcha
      const body = JSON.stringify({ ...account, captcha_ticket, captcha_randstr })
      const headers = { 'content-type': 'application/json' }
      await (await fetch(`${origin}/api/user/login`, { method: 'POST', headers, body })).json()
      return performance.now() - start
    },
    [platform.url, { username, password, country_code: '86' }] as const,
  )
}

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0

/** `open` answers the milliseconds that its page took, `prepareBare` those of what came before. */
async function compare(
  name: string,
  open: (round: number) => Promise<[Page, number]>,
  prepareBare = async () => 0,
) {
  const times: [number, number][] = []
  for (let round = 0; round < rounds; round++) {
    const [page, time] = await open(round)
    const fetched = await fetchedBy(page)
    times.push([time, (await prepareBare()) + (await showBare(fetched))])
  }
  const [client, bare] = [0, 1].map((side) => median(times.map((time) => time[side] ?? 0)))
  const ratio = ((client ?? 0) / (bare ?? 1)).toFixed(2)
  console.log(`${name.padEnd(38)} ${ratio}   (${client?.toFixed(0)} against ${bare?.toFixed(0)})`)
}

console.log('\nPages against a bare page with the same calls and pictures')

const client = new Client(platform.url)
let main = await signIn(client, platform, 'customer')
await compare(
  'sign-in to a complete home page, ms',
  async () => {
    await main.evaluate('void AppBridge.auth.logout().then(AppBridge.auth.returnToAuth)')
    const form = await client.window('auth')
    const { mobile, password } = accountOf(platform, 'customer')
    await fillPasswordForm(form, mobile, password)
    await form.waitForTimeout(typingTime)
    main =
      form
        .context()
        .pages()
        .find((page) => page.url().endsWith('#/prepared')) ?? main
    const complete = main.evaluate<number>(
      `${untilComplete('main article:nth-child(8)')}.then(() => Date.now())`,
    )
    const start = await form.evaluate<number>(`(() => {
      setTimeout(() => document.querySelector('[type=submit]').click())
      return Date.now()
    })()`)
    return [main, (await complete) - start]
  },
  signInBare,
)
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
