/*
 * Draws soft lights as SVG texts and scatters them as actors for the scenes. `halo`, `spark` and
 * `rays` all paint with the gradient from `softGlow`. `twinkles` and `burst` roll their dice while
 * the actors are made and not inside `at`, so each light keeps its place, size and path from frame
 * to frame.
 */
import { circle, diceOf, path, svg } from '../pictures/draw'
import { type Actor, ease, type Pose } from './stage'

/** A light that nobody sees the end of. */
export const softGlow = (id: string, colour: string, strength = 0.8, rest = '') =>
  `<radialGradient id="${id}" ${rest}>${[1, 0.78, 0.45, 0.2, 0.06, 0]
    .map(
      (share, place) =>
        `<stop offset="${place / 5}" stop-color="${colour}" stop-opacity="${share * strength}"/>`,
    )
    .join('')}</radialGradient>`

/**
 * The id `light` can be the same in every picture, since each becomes a PNG of its own before they
 * meet.
 */
export const halo = (colour: string, strength = 0.8) =>
  svg(256, 256, softGlow('light', colour, strength), circle(128, 128, 128, 'fill="url(#light)"'))

/** A star with four points. */
export const spark = (colour = '#ffffff') =>
  svg(
    64,
    64,
    softGlow('light', colour),
    circle(32, 32, 32, 'fill="url(#light)"'),
    path(
      'M32 2c2 22 8 28 30 30-22 2-28 8-30 30-2-22-8-28-30-30C24 30 30 24 32 2z',
      `fill="${colour}"`,
    ),
    circle(32, 32, 5, 'fill="#fff"'),
  )

/** Rays from one point, gone at the picture's edge. */
export const rays = (colour: string) =>
  svg(
    512,
    512,
    softGlow('light', colour, 0.7, 'gradientUnits="userSpaceOnUse" cx="256" cy="256" r="256"'),
    ...Array.from({ length: 12 }, (_, place) =>
      path(
        place % 2 ? 'M256 256 238 0h36z' : 'M256 256 218 0h76z',
        `fill="url(#light)" transform="rotate(${place * 30} 256 256)"`,
      ),
    ),
  )

interface Field {
  name: string
  count: number
  /** The area in which they appear. */
  area: readonly [x: number, y: number, width: number, height: number]
  seconds: number
  /**
   * The base size in pixels, from which each light gets its own.
   */
  size?: number
  picture?: string
}

/** Small lights that come and go, each in its own time. */
export function twinkles({ name, count, area, seconds, size = 26, picture = spark() }: Field) {
  const dice = diceOf(name)
  return Array.from({ length: count }, (): Actor => {
    const [x, y] = [area[0] + dice.roll(area[2]), area[1] + dice.roll(area[3])]
    // Starts are rolled from three quarters of the scene, to leave late lights time to shine.
    const [start, stay] = [dice.roll(seconds * 0.75), 0.5 + dice.roll(0.8)]
    const own = size * (0.4 + dice.roll(0.8))
    return {
      picture,
      width: own,
      height: own,
      at: (time) => {
        // Half a sine wave: 0 at the start, 1 halfway through the stay and 0 at the end. `ease`
        // stops at 0 and 1, so the light is also dark outside its stay without a further check.
        const shine = Math.sin(Math.PI * ease(time, start, start + stay))
        return { x, y, scale: 0.3 + shine, turn: time * 0.8, alpha: shine }
      },
    }
  })
}

interface Burst {
  name: string
  count: number
  from: readonly [x: number, y: number]
  reach: number
  start: number
  picture: string
  size: number
  /** Pixels that they sink in the end. */
  fall?: number
}

/** Things that fly apart from one point, slow down and fade. */
export function burst({ name, count, from, reach, start, picture, size, fall = 0 }: Burst) {
  const dice = diceOf(name)
  return Array.from({ length: count }, (_, place): Actor => {
    // Each thing keeps to its own slice of the circle, so no side stays empty. With a count of 12,
    // place 3 and a roll of 0.5 it flies at 3.5 / 12 of a turn, or 105 degrees.
    const angle = ((place + dice.roll(0.7)) / count) * 2 * Math.PI
    const far = reach * (0.6 + dice.roll(0.4))
    const [own, spin] = [size * (0.6 + dice.roll(0.6)), dice.roll(4) - 2]
    return {
      picture,
      width: own,
      height: own,
      at: (time): Pose => {
        // The flight takes 1.5 seconds whatever the scene's length, so `start` must leave room for
        // it.
        const share = Math.min(1, Math.max(0, (time - start) / 1.5))
        // Fast first, then slower: halfway through the time, 0.875 of the way is done.
        const out = far * (1 - (1 - share) ** 3)
        return {
          x: from[0] + Math.cos(angle) * out,
          y: from[1] + Math.sin(angle) * out + fall * share * share,
          scale: ease(share, 0, 0.15),
          turn: spin * share,
          alpha: time < start ? 0 : 1 - ease(share, 0.55, 1),
        }
      },
    }
  })
}
