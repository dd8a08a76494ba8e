/*
 * Runs two renderers in a real Chromium window and reads pixels back to see what they show. A
 * preload script, built into a temporary directory beforehand, gives the page access to them. Each
 * renderer draws a red frame, is taken out of the page with its element and put back, and then has
 * to show a blue one.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildBridgeScript } from '@/scripts/buildBridgeScript.mjs'
import { chromium } from '../../electron/chromium/chromium'
import { openWindow, prepareWindows, run } from '../../electron/testing/pages'

const outDir = mkdtempSync(join(tmpdir(), 'renderers-'))

beforeAll(async () => {
  const entry = join(import.meta.dirname, 'testing/bridge.ts')
  await Promise.all([prepareWindows(), buildBridgeScript({ entry, outDir, local: true })])
})
afterAll(() => chromium.close())

test.each(['VideoRenderer', 'Canvas2dRenderer'])(
  '%s shows its first frame at once, and goes on when its element was away',
  async (name) => {
    const window = await openWindow({ webPreferences: { preload: join(outDir, 'index.cjs') } })
    // A frame is 64 * 36 = 2304 bytes of luma followed by 576 each for U and V. After a single
    // draw, show waits up to ten seconds for a colour other than the last one; if none comes,
    // nothing is pushed and the comparison below fails.
    const seen = await run(
      window,
      `const element = document.body.appendChild(document.createElement('div'))
      const renderer = new renderers.${name}(1, element)
      const pixels = 64 * 36
      const seen = []
      const show = async (luma, u, v) => {
        const data = new Uint8Array(pixels * 1.5).fill(luma)
        data.fill(u, pixels, pixels * 1.25).fill(v, pixels * 1.25)
        await renderer.draw({ data, width: 64, height: 36, timestamp: seen.length, rotation: 0 })
        const look = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })
        const before = seen.at(-1)
        for (const end = Date.now() + 10_000; Date.now() < end; await new Promise(requestAnimationFrame)) {
          look.drawImage(element.firstElementChild, 0, 0, 1, 1)
          const [red, green, blue, alpha] = look.getImageData(0, 0, 1, 1).data
          const colour = red > 200 ? 'red' : blue > 200 ? 'blue' : green + ' green'
          if (alpha && colour !== before) return seen.push(colour)
        }
      }
      await show(81, 90, 240)
      element.remove()
      await new Promise((resolve) => setTimeout(resolve, 100))
      document.body.append(element)
      await show(41, 240, 110)
      renderer.destroy()
      return [...seen, element.childElementCount]`,
    )
    // The 0 says that destroy took the renderer's own element out of its parent.
    expect(seen).toEqual(['red', 'blue', 0])
  },
)
