/*
 * Renders the SVG texts of the picture modules and writes them below resources. Each module
 * exports a map from file name to picture; write() walks such a map one by one, lets the name's
 * extension choose the encoder, and stores the bytes. Rasters pass through draw(), animations
 * through film(), and the two icon containers are assembled by hand from PNGs of several sizes.
 * The work runs at import through top-level await, so a failing picture stops those after it.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { dirname, extname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { Resvg } from '@resvg/resvg-js'
import sharp from 'sharp'
import { banners, entries } from './pictures/banners.mjs'
import { appIcons, brand, trayIcons } from './pictures/brand.mjs'
import { frames } from './pictures/frames.mjs'
import { grabOrder, icons } from './pictures/icons.mjs'
import { currencies, dice, hands, medals, rolls } from './pictures/objects.mjs'
import { scenes } from './pictures/scenes.mjs'

/**
 * Draws the client's pictures: `node scripts/pictures.mjs`, then commit resources. A picture is an
 * SVG that scripts/pictures writes, with the `scale` at which it is stored; an animation also has
 * its `steps`.
 */

const boldFont = '/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc'
if (!existsSync(boldFont)) throw new Error(`Install fonts-noto-cjk first: no ${boldFont}`)

/**
 * With system fonts off, glyphs come from this one file, whatever else the machine has installed.
 */
const read = (svg, fitTo) =>
  new Resvg(svg, { fitTo, font: { loadSystemFonts: false, fontFiles: [boldFont] } })
const draw = (svg, scale = 1) => read(svg, { mode: 'zoom', value: scale }).render().asPng()
const drawIcon = (svg, width) => toPng(read(svg, { mode: 'width', value: width }).render().asPng())
const toPng = (drawn) =>
  sharp(drawn).png({ compressionLevel: 9, adaptiveFiltering: true }).toBuffer()

/**
 * Each step becomes a page of one animated image. Without steps the single drawing is used, which
 * suits .webp; the .gif encoder reads `steps` directly and so needs them.
 */
const film = ({ svg, scale, steps }) =>
  steps
    ? sharp(
        steps.map((step) => draw(step, scale)),
        { join: { animated: true } },
      )
    : sharp(draw(svg, scale))

const encoders = {
  '.png': ({ svg, scale }) => toPng(draw(svg, scale)),
  '.jpg': ({ svg, scale }) =>
    sharp(draw(svg, scale)).jpeg({ quality: 84, mozjpeg: true }).toBuffer(),
  '.webp': (picture) =>
    film(picture)
      .webp({ quality: 88, effort: 6, loop: 0, delay: picture.steps?.map(() => picture.stepMs) })
      .toBuffer(),
  '.gif': (picture) =>
    film(picture)
      .gif({ effort: 10, loop: 0, delay: picture.steps.map(() => picture.stepMs) })
      .toBuffer(),
  // The words become outlines: the reader's machine may lack the font.
  '.svg': ({ svg }) => read(svg).toString(),
  '.ico': async ({ svg }) => {
    const sizes = [16, 24, 32, 48, 64, 128, 256]
    const drawn = await Promise.all(sizes.map((size) => drawIcon(svg, size)))
    // Six bytes of header, then 16 for each size: seven sizes make 118, which is where the first
    // PNG starts.
    const head = Buffer.alloc(6 + 16 * sizes.length)
    head.writeUInt16LE(1, 2)
    head.writeUInt16LE(sizes.length, 4)
    let place = head.length
    for (const [index, size] of sizes.entries()) {
      const entry = 6 + 16 * index
      // A byte can't hold 256, so it is stored as 0, which the ICO format reads as 256.
      head.writeUInt8(size % 256, entry)
      head.writeUInt8(size % 256, entry + 1)
      head.writeUInt16LE(1, entry + 4)
      head.writeUInt16LE(32, entry + 6)
      head.writeUInt32LE(drawn[index].length, entry + 8)
      head.writeUInt32LE(place, entry + 12)
      place += drawn[index].length
    }
    return Buffer.concat([head, ...drawn])
  },
  '.icns': async ({ svg }) => {
    // Some sizes appear twice since a Retina kind, such as ic13 (128 at double scale), has the
    // pixels of a plain one, here ic08.
    const kinds = {
      ic11: 32,
      ic12: 64,
      ic07: 128,
      ic13: 256,
      ic08: 256,
      ic14: 512,
      ic09: 512,
      ic10: 1024,
    }
    const chunk = (kind, body) => {
      const head = Buffer.alloc(8)
      head.write(kind, 'latin1')
      // The length counts the 8 bytes of the head as well, and is big-endian, unlike in the ICO.
      head.writeUInt32BE(8 + body.length, 4)
      return Buffer.concat([head, body])
    }
    const drawn = Object.entries(kinds).map(async ([kind, size]) =>
      chunk(kind, await drawIcon(svg, size)),
    )
    return chunk('icns', Buffer.concat(await Promise.all(drawn)))
  },
}

async function write(folder, pictures) {
  for (const [name, picture] of Object.entries(pictures)) {
    const file = fileURLToPath(new URL(`../resources/${folder}${name}`, import.meta.url))
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, await encoders[extname(name)](picture))
  }
}

// Later maps win if two hold the same file name.
await write('images/', {
  ...brand,
  ...scenes,
  ...banners,
  ...entries,
  ...icons,
  ...grabOrder,
  ...currencies,
  ...medals,
  ...dice,
  ...hands,
  ...frames,
})
await write('', { ...trayIcons, ...appIcons, ...rolls })
