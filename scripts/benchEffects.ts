/*
 * Writes an animation of 40 drifting, noisy pictures to an SVGA file and hands it to a gallery
 * page through an intercepted request. The page then idles, reads the file and plays it, in that
 * order, and the browser's own count of task time is taken before and after each step. State
 * passes between the steps as globals of the page.
 */
import sharp from 'sharp'
import { openGallery } from '@/client/gallery/openGallery'
import { type Scene, toMovie } from '@/standins/platform/effects/stage'
import { writeSvga } from '@/standins/platform/effects/svga'

/** Measures what a heavy animation of a room costs its page, while it's read and while it plays. */
const seconds = 4

const side = 320
const grain = await sharp({
  create: {
    width: side,
    height: side,
    channels: 3,
    background: '#000',
    noise: { type: 'gaussian', mean: 128, sigma: 40 },
  },
})
  .png()
  .toBuffer()

/** Half transparent and too restless to be packed well. */
const picture = (place: number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${side}" height="${side}"><image width="${side}" height="${side}" opacity="${0.5 + place / 100}" href="data:image/png;base64,${grain.toString('base64')}"/></svg>`

const heavy: Scene = {
  width: 750,
  height: 1334,
  seconds,
  actors: Array.from({ length: 40 }, (_, place) => ({
    picture: picture(place),
    width: side,
    height: side,
    // `place` shifts the phase, so the pictures don't move as one. x stays within 75 to 675, y
    // within 167 to 1167 and alpha within 0.4 to 1.
    at: (time) => ({
      x: 375 + 300 * Math.sin(time + place),
      y: 667 + 500 * Math.cos(time / 2 + place * 2),
      turn: time,
      alpha: 0.4 + 0.6 * Math.sin(time + place) ** 2,
    }),
  })),
}

const file = writeSvga(await toMovie(heavy))
// As on a user's machine, a process of its own puts the pixels together.
const flags = ['--use-angle=swiftshader', '--ignore-gpu-blocklist', '--enable-gpu-rasterization']
const { page, show, close } = await openGallery(undefined, flags)
await page.route('**/heavy.svga', (route) => route.fulfill({ body: file }))
await show('effects')

const session = await page.context().newCDPSession(page)
await session.send('Performance.enable')
/**
 * `TaskDuration` is a running total in seconds, so only a difference of two readings, times 1000,
 * tells what a script cost. A promise that the script yields is awaited before the second reading.
 */
async function pageTime(script: string): Promise<number> {
  const spent = async () => {
    const { metrics } = await session.send('Performance.getMetrics')
    return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0)
  }
  const before = await spent()
  await page.evaluate(script)
  return (await spent()) - before
}

// Long tasks are reported from 50 ms on, so `longest` stays 0 if none takes that long.
await page.evaluate(`(async () => {
  const { createSvgaPlayer } = await import('/voice/effects/svgaPlayer.ts')
  const url = URL.createObjectURL(await (await fetch('/heavy.svga')).blob())
  Object.assign(globalThis, { createPlayer: () => createSvgaPlayer(url), longest: 0 })
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) longest = Math.max(longest, duration)
  }).observe({ type: 'longtask' })
})()`)
/**
 * As long as the animation lasts, so that what the page spends anyway can be taken off the playing
 * time.
 */
const idle = await pageTime(`new Promise((resolve) => setTimeout(resolve, ${1000 * seconds}))`)
/**
 * The player stays in the page as the global `heavy`, which the playing step needs.
 */
const reading = await pageTime('createPlayer().then((player) => { heavy = player })')
const longest = await page.evaluate('longest')
const playing = await pageTime(
  `heavy.play(document.getElementById('gift-fullscreen-host'), 'host')`,
)
await close()

const tell = (name: string, text: string) => console.log(`${name.padEnd(38)} ${text}`)
tell(`\nA room's animation of ${(file.length / 1e6).toFixed(0)} MB`, '')
tell(
  'reading it',
  `${reading.toFixed(0)} ms of the page's time, ${longest} ms at most at a stretch`,
)
// At 30 frames a second, 4 seconds make 120 frames: 600 ms of playing less 120 ms of idling would
// give 4.00 ms a frame.
tell(
  'playing it',
  `${((playing - idle) / (30 * seconds)).toFixed(2)} ms of the page's time a frame`,
)
