import type { SvgaFrame, SvgaMovie } from './svga'

/** Where a picture's middle stands; sizes and turns count from the picture as it's drawn. */
export interface Pose {
  x: number
  y: number
  scale?: number
  /** Radians. */
  turn?: number
  alpha?: number
}

export interface Actor {
  /** An SVG. Actors with the same one share it. */
  picture: string
  width: number
  height: number
  /** Under this name the client finds a picture that it replaces. */
  key?: string
  clip?: string
  /** Seconds since the beginning. */
  at: (time: number) => Pose
}

export interface Scene {
  width: number
  height: number
  seconds: number
  /** The lowest first. */
  actors: Actor[]
}

/** The zoom is that of the pictures; places and sizes stay those of the scene. */
export async function toMovie(
  { width, height, seconds, actors }: Scene,
  { frameRate = 30, zoom = 1 } = {},
): Promise<SvgaMovie> {
  const frameCount = Math.round(seconds * frameRate)
  const pictures = [...new Set(actors.map(({ picture }) => picture))]
  const keyOf = ({ key, picture }: Actor) => key ?? `art_${pictures.indexOf(picture)}`
  const images = [...new Map(actors.map((actor) => [keyOf(actor), actor.picture]))]
  return {
    width,
    height,
    frameRate,
    frameCount,
    images: new Map(
      await Promise.all(
        images.map(async ([key, picture]) => [key, await toPng(picture, zoom)] as const),
      ),
    ),
    sprites: actors.map((actor) => ({
      imageKey: keyOf(actor),
      width: actor.width,
      height: actor.height,
      clip: actor.clip,
      frames: Array.from({ length: frameCount }, (_, index) => frameOf(actor, index / frameRate)),
    })),
  }
}

function frameOf({ width, height, at }: Actor, time: number): SvgaFrame {
  const { x, y, scale = 1, turn = 0, alpha = 1 } = at(time)
  const [a, b] = [scale * Math.cos(turn), scale * Math.sin(turn)]
  const left = x - (a * width - b * height) / 2
  const top = y - (b * width + a * height) / 2
  return { alpha: Math.min(1, Math.max(0, alpha)), matrix: [a, b, -b, a, left, top] }
}

async function toPng(picture: string, zoom: number) {
  const { default: sharp } = await import('sharp')
  return sharp(Buffer.from(picture), { density: 72 * zoom })
    .png()
    .toBuffer()
}

/** From 0 to 1 between two moments, slow at both ends. */
export function ease(time: number, from: number, to: number): number {
  const share = Math.min(1, Math.max(0, (time - from) / (to - from)))
  return share * share * (3 - 2 * share)
}

/** From 0 to 1, beyond it and back. */
export function spring(time: number, from: number, to: number): number {
  const share = Math.min(1, Math.max(0, (time - from) / (to - from)))
  return 1 + 2.7 * (share - 1) ** 3 + 1.7 * (share - 1) ** 2
}
