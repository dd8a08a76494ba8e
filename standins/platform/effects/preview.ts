/*
 * Turns a scene into a small animated WebP or a single PNG. Both go through `toMovie`, the same
 * step that gives the frames of a movie, and `frameOf` then lays the sprites of one frame into an
 * SVG that sharp draws.
 */
import { type Scene, toMovie } from './stage'
import type { SvgaMovie } from './svga'

const width = 240
const stepMs = 100

/** What catalogues show of an animation: a small one that repeats. */
export async function drawPreview(scene: Scene): Promise<Buffer> {
  const { default: sharp } = await import('sharp')
  // Pictures are drawn at the preview's size: a scene 1280 wide gets a zoom of 0.1875.
  const movie = await toMovie(scene, { frameRate: 1000 / stepMs, zoom: width / scene.width })
  const drawn = Array.from({ length: movie.frameCount }, (_, index) =>
    sharp(frameOf(movie, index)).png().toBuffer(),
  )
  return sharp(await Promise.all(drawn), { join: { animated: true } })
    .webp({ quality: 75, effort: 2, delay: drawn.map(() => stepMs) })
    .toBuffer()
}

/** A moment past the middle, when everything is there. */
export async function drawStill(scene: Scene): Promise<Buffer> {
  const { default: sharp } = await import('sharp')
  const movie = await toMovie(scene, { frameRate: 1000 / stepMs, zoom: width / scene.width })
  return sharp(frameOf(movie, Math.round(movie.frameCount * 0.55)))
    .png()
    .toBuffer()
}

function frameOf({ width: w, height: h, images, sprites }: SvgaMovie, index: number): Buffer {
  // This `width` is the sprite's and hides the preview's, which the closing template uses.
  const pictures = sprites.map(({ imageKey, width, height, clip, frames }, place) => {
    const { alpha = 0, matrix = [] } = frames[index] ?? {}
    // Leaves out invisible sprites, and those that have no such frame.
    if (!alpha) return ''
    const image = Buffer.from(images.get(imageKey) ?? []).toString('base64')
    // The place in the id keeps the clips apart, as all sprites share one SVG.
    return `<clipPath id="cut${place}"><path d="${clip ?? `M0 0h${width}v${height}H0z`}"/></clipPath>
      <image transform="matrix(${matrix.join(' ')})" opacity="${alpha}" clip-path="url(#cut${place})" preserveAspectRatio="none" width="${width}" height="${height}" href="data:image/png;base64,${image}"/>`
  })
  return Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${w} ${h}" width="${width}" height="${(width * h) / w}">${pictures.join('')}</svg>`,
  )
}
