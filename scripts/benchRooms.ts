import { build, type Rolldown } from 'vite'
import { Client } from '@/e2e/support/client'
import { type Person, signIn } from '@/e2e/support/signIn'
import { startPlatform } from '@/standins/platform/server'

/**
 * Measures how long it takes from the click on a voice room until the person who speaks there is
 * heard. `npm run bench` has built the client before.
 */
const rounds = 15
const roomId = 103

const [built] = (await build({
  configFile: 'vite.config.ts',
  logLevel: 'warn',
  define: {
    __BUILD_SETTINGS__: 'globalThis.lumoraLocalSettings',
    'process.env.NODE_ENV': '"production"',
  },
  build: {
    write: false,
    lib: { entry: '../scripts/roomsInPage.ts', formats: ['iife'], name: 'bench' },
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

await Promise.all([speaker.client.stop(), listener.client.stop()])
await platform.close()
process.exit(0)
