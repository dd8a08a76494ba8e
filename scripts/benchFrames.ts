import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Readable } from 'node:stream'
import { setTimeout as delay } from 'node:timers/promises'
import { build, Client } from '@/e2e/support/client'
import { enterMediaRoom, screenPlace, shareScreen, showScreen } from '@/e2e/support/sharedScreen'
import { accountOf, signIn } from '@/e2e/support/signIn'
import { startPlatform } from '@/standins/platform/server'
import { buildClient } from './build.mjs'
import { processTree, readProcess } from './processTree'

/**
 * Measures how a shared screen of 1920 x 1080, which moves 60 times a second, comes from the engine
 * to a page and is shown there; and beside it how fast the same page reads frames of that size from
 * a bare streamed answer, without showing them.
 */
const seconds = 8
const frameBytes = 1920 * 1080 * 1.5

/** Milliseconds of processor time that this process and all below it have taken so far. */
function processorTime(): number {
  const [userTicks, systemTicks] = [11, 12]
  return processTree(process.pid)
    .map((pid) =>
      readProcess(pid, 'stat')
        .replace(/^.*\) /, '')
        .split(' '),
    )
    .reduce((sum, field) => sum + 10 * (Number(field[userTicks]) + Number(field[systemTicks])), 0)
}

async function measure(name: string, countFrames: () => Promise<number>) {
  const [start, framesBefore, timeBefore] = [Date.now(), await countFrames(), processorTime()]
  await delay(seconds * 1000)
  const frames = (await countFrames()) - framesBefore
  const rate = (frames * 1000) / (Date.now() - start)
  const time = (processorTime() - timeBefore) / frames
  // Only Linux tells what other processes have taken.
  const each = process.platform === 'linux' ? `, ${time.toFixed(1)} ms of processor time each` : ''
  console.log(`${name.padEnd(38)} ${rate.toFixed(0)} frames a second${each}`)
}

/** Frames that differ, as fast as they are read. */
async function startBareStream() {
  const frames = [0, 1].map((shade) => Buffer.alloc(frameBytes, shade))
  const server = createServer((_request, response) => {
    response.setHeader('Access-Control-Allow-Origin', '*')
    const endless = function* () {
      for (;;) yield* frames
    }
    Readable.from(endless()).pipe(response)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}

await buildClient({ outDir: build })
const platform = await startPlatform()
platform.control.captcha({ behaviour: 'pass' })
const client = new Client(platform.url)
const page = await signIn(client, platform, 'customer')
const userId = await enterMediaRoom(page, accountOf(platform, 'customer').uid)
await shareScreen(page)
const answer = await showScreen(page, userId, true)
if (!answer?.success) throw new Error(`The shared screen can't be seen: ${answer?.error}`)

// The driver of the browser hears of all that a page loads, which would be measured along.
await page.context().browser()?.close()
const { id = 0 } = (await client.look('main')) ?? {}
const runInPage = (code: string) => client.control.runInPage(id, code)

console.log('\nVideo frames of 1920 x 1080 to a page')
await measure('shared screen, shown', async () =>
  Number(
    await runInPage(
      `document.querySelector('#${screenPlace} video').getVideoPlaybackQuality().totalVideoFrames`,
    ),
  ),
)

await runInPage('AppBridge.trtc.stopScreenShare()')
await runInPage(`(async () => {
  framesRead = 0
  const { body } = await fetch('${await startBareStream()}')
  const reader = body.getReader({ mode: 'byob' })
  const read = async (memory) => {
    const { value } = await reader.read(new Uint8Array(memory), { min: ${frameBytes} })
    framesRead++
    read(value.buffer)
  }
  read(new ArrayBuffer(${frameBytes}))
})()`)
await measure('bare streamed answer, only read', async () => Number(await runInPage('framesRead')))

await client.stop()
await platform.close()
process.exit(0)
