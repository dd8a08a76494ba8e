import vue from '@vitejs/plugin-vue'
import type { Page } from 'playwright-core'
import { build, type Rolldown } from 'vite'
import { Client } from '@/e2e/support/client'
import { type Person, signIn } from '@/e2e/support/signIn'
import { startPlatform } from '@/standins/platform/server'
import { crowdChannel } from './crowd'

/**
 * Measures how long it takes from the click on a voice room until the person who speaks there is
 * heard, and what it costs a page to show who speaks. `npm run bench` has built the client before.
 */
const rounds = 15
const roomId = 103
const reportsEachSecond = 1000 / 300

const [built] = (await build({
  configFile: false,
  plugins: [vue()],
  resolve: { alias: { '@': process.cwd() } },
  logLevel: 'warn',
  define: {
    __BUILD_SETTINGS__: 'globalThis.lumoraLocalSettings',
    'process.env.NODE_ENV': '"production"',
  },
  build: {
    write: false,
    lib: { entry: 'scripts/roomsInPage.ts', formats: ['iife'], name: 'bench' },
  },
})) as Rolldown.RolldownOutput[]

const platform = await startPlatform()
platform.control.captcha({ behaviour: 'pass' })
platform.world.files.set('rooms.js', {
  type: 'text/javascript',
  bytes: Buffer.from(built?.output[0].code ?? ''),
})

async function open(who: Person) {
  const client = new Client(platform.url)
  const page = await signIn(client, platform, who)
  // Until its own start is over, the page has other things to do.
  await page.waitForTimeout(2000)
  await page.addScriptTag({ url: `${platform.url}/storage/rooms.js` })
  return { client, page }
}

const [speaker, listener] = await Promise.all([open('talent'), open('customer')])
await speaker.page.evaluate((room) => window.rooms.speak(room), roomId)
const times: [number, number][] = []
for (let round = 0; round < rounds; round++) {
  times.push(await listener.page.evaluate((room) => window.rooms.timeEntry(room), roomId))
}

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0
const own = median(times.map(([heard, answers]) => heard - answers)).toFixed(0)
const answers = median(times.map((time) => time[1])).toFixed(0)
console.log(
  `${'\nclick on a room to hearing it, ms'.padEnd(39)} ${own} besides the platform's ${answers}`,
)

/** The milliseconds that a channel's page spends on each report of who is how loud. */
async function timeVolumeReports(page: Page): Promise<number[]> {
  const channel = '双排小屋'
  const lastSpeaker = crowdChannel(platform, channel, 200, 20).at(-1)
  const reports = await page.evaluateHandle(() => window.rooms.timeReports())
  await page.evaluate(() => location.assign('#/clubs/1/channel'))
  await page.getByRole('navigation', { name: '频道' }).getByText(channel).dblclick()
  await page.getByRole('main').getByRole('button', { name: lastSpeaker }).waitFor()
  // The user's entrance is celebrated first.
  await page.waitForTimeout(8000)
  await reports.evaluate(({ subscribeLast }) => subscribeLast())
  await page.waitForTimeout(10_000)
  return reports.evaluate(({ times }) => times)
}
const speaking = median(await timeVolumeReports(listener.page)) * reportsEachSecond
console.log(`${'20 of 200 speak, ms of each second'.padEnd(38)} ${speaking.toFixed(1)}`)

await Promise.all([speaker.client.stop(), listener.client.stop()])
await platform.close()
process.exit(0)
