import { deflateSync } from 'node:zlib'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openGallery } from '@/client/gallery/openGallery'
import { writeSvga } from '@/standins/platform/effects/svga'

/** Canvases and pictures are the browser's own, so the player runs in one. */
let gallery: Awaited<ReturnType<typeof openGallery>>
const files = new Map<string, Buffer>()

beforeAll(async () => {
  gallery = await openGallery()
  await gallery.page.route('**/trial/*', (route) => {
    const name = route.request().url().split('/').at(-1) ?? ''
    return route.fulfill({ body: files.get(name) })
  })
  await gallery.show('states')
})
afterAll(() => gallery.close())

const square = (background: string) =>
  sharp({ create: { width: 20, height: 20, channels: 4, background } })

/** Squares of 20 pixels in a row, the fifth one in the second half only. */
async function makeFile() {
  const images = new Map([
    ['a.png', await square('#f00').png().toBuffer()],
    ['b.png', await square('#0f0').webp({ lossless: true }).toBuffer()],
    ['img_03', await square('#fff').png().toBuffer()],
    ['img_04', await square('#fff').png().toBuffer()],
    ['c.png', await square('#00f').jpeg().toBuffer()],
  ])
  const sprite = (imageKey: string, place: number, width = 20) => ({
    imageKey,
    width,
    height: 20,
    frames: Array.from({ length: 20 }, (_, index) => ({
      alpha: place !== 4 || index >= 10 ? 1 : 0,
      matrix: [1, 0, 0, 1, place * 20, 0] as const,
    })),
  })
  return writeSvga({
    width: 140,
    height: 20,
    frameRate: 10,
    frameCount: 20,
    images,
    sprites: [
      ...[...images.keys()].map((imageKey, place) => sprite(imageKey, place)),
      // Of two places only the one under the matte is seen.
      sprite('b.png.matte', 6),
      { ...sprite('a.png', 5, 40), matteKey: 'b.png.matte' },
    ],
  })
}

test('an animation shows its pictures, whatever their kind, and the member in their places', async () => {
  files.set('good', await makeFile())
  const face = `data:image/png;base64,${(await square('#ff0').png().toBuffer()).toString('base64')}`
  const colours = await gallery.page.evaluate<string[][]>(`(async () => {
    const { createSvgaPlayer } = await import('/voice/effects/svgaPlayer.js')
    const { applyEntranceDynamicLayers } = await import('/voice/effects/entranceLayers.js')
    const host = Object.assign(document.createElement('div'), { style: 'width: 200px' })
    document.body.append(host)
    const player = await createSvgaPlayer('/trial/good')
    applyEntranceDynamicLayers(player, { avatarUrl: '${face}' }, { info() {}, warn() {} })
    let now = 0
    performance.now = () => now
    const frame = () => new Promise(requestAnimationFrame)
    const lookAt = async (time) => {
      now = time
      await frame()
      await frame()
      const canvas = host.querySelector('canvas')
      const context = canvas.getContext('2d')
      return [0, 1, 2, 3, 4, 5, 6].map((place) => {
        const data = context.getImageData(canvas.width * (place + 0.5) / 7, 20, 1, 1).data
        return [...data].map((value) => Math.round(value / 255)).join('')
      })
    }
    const end = player.play(host, 'width')
    let early
    let time = 800
    // The face comes when it has loaded, and is seen in another frame.
    do early = await lookAt((time = 1700 - time))
    while (early[2] === '1111')
    const late = await lookAt(1100)
    now = 2000
    await end
    player.destroy()
    return [early, late, [String(host.childElementCount)]]
  })()`)
  const [red, green, yellow, blue, nothing] = ['1001', '0101', '1101', '0011', '0000']
  expect(colours).toEqual([
    [red, green, yellow, nothing, nothing, nothing, red],
    [red, green, yellow, nothing, blue, nothing, red],
    ['0'],
  ])
})

test('at the edge nothing of earlier frames stays', async () => {
  const veil = await square('#f008').png().toBuffer()
  const frames = Array.from({ length: 20 }, () => ({
    alpha: 1,
    matrix: [1, 0, 0, 1, 0, 0] as const,
  }))
  const sprites = [{ imageKey: 'veil', width: 20, height: 20, frames }]
  const images = new Map([['veil', veil]])
  // Shown 25 pixels wide it's 11.25 high, and its picture reaches further.
  const movie = { width: 20, height: 9, frameRate: 40, frameCount: 20 }
  files.set('veil', writeSvga({ ...movie, images, sprites }))
  const opacities = await gallery.page.evaluate(`(async () => {
    const { createSvgaPlayer } = await import('/voice/effects/svgaPlayer.js')
    performance.now = Date.now
    const host = Object.assign(document.createElement('div'), { style: 'width: 25px' })
    document.body.append(host)
    const player = await createSvgaPlayer('/trial/veil')
    await player.play(host, 'width')
    const canvas = host.querySelector('canvas')
    const { data } = canvas.getContext('2d').getImageData(9, 0, 1, canvas.height)
    player.destroy()
    return [data[3], data.at(-1)]
  })()`)
  expect(opacities).toEqual([136, 136])
})

test.each(['cut', 'foreign', 'broken picture'])('a file that is %s fails', async (name) => {
  const good = await makeFile()
  const bad = { cut: good.subarray(0, good.length / 2), foreign: Buffer.from('<html>404</html>') }
  const picture = { imageKey: 'a', width: 9, height: 9, frames: [] }
  const movie = { width: 9, height: 9, frameRate: 1, frameCount: 1, sprites: [picture] }
  const broken = writeSvga({ ...movie, images: new Map([['a', Buffer.from('no picture')]]) })
  files.set('bad', { ...bad, 'broken picture': broken }[name] ?? good)
  const script = `import('/voice/effects/svgaPlayer.js').then((it) => it.createSvgaPlayer('/trial/bad'))`
  await expect(gallery.page.evaluate(script)).rejects.toThrow()
})

test('a small file that unpacks to a huge one fails', async () => {
  files.set('huge', deflateSync(Buffer.alloc(65 * 1024 * 1024)))
  const script = `import('/voice/effects/svgaPlayer.js').then((it) => it.createSvgaPlayer('/trial/huge'))`
  await expect(gallery.page.evaluate(script)).rejects.toThrow('too large')
})
