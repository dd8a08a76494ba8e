/** The height of the land at a place. */
export type Line = (x: number) => number

/**
 * The line answers y, which grows downwards: with `detail` 2 it runs from `base` up to 1.5 times
 * `height` above it.
 */
export function skyline(
  seed: number,
  shape: { base: number; height: number; length: number; detail?: number },
): Line
export function land(width: number, depth: number, line: Line, fill: string): string
export function pines(
  seed: number,
  width: number,
  line: Line,
  trees: { height: number; gap: number; density: Line },
  fill: string,
): string
export function stars(seed: number, width: number, depth: number, count: number): string
/**
 * `strength` is the opacity at the thickest place, 65% of the way down.
 */
export function mist(y: number, width: number, height: number, strength: number): string
