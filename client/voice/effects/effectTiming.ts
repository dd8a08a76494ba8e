import { delay } from '@/shared/utils/delay'

/** All times are in milliseconds. */

interface Movie {
  frameRate: number
  frameCount: number
}

/** Nothing when the animation doesn't tell its length. */
export const svgaDurationMs = ({ movie }: { movie: Movie }): number | undefined =>
  movie.frameRate > 0 && movie.frameCount > 0
    ? (movie.frameCount / movie.frameRate) * 1000
    : undefined

const longestEffectMs = 30_000

/** When an animation is over at the latest, whether or not its player says so. */
export const effectEndTimeoutMs = (duration = 0): number =>
  duration > 0 ? Math.min(longestEffectMs, Math.max(1200, duration + 400)) : 12_000

/** How long a player may take to read a file of so many bytes. */
export const svgaInitTimeoutMs = (bytes: number): number =>
  Math.min(60_000, Math.max(15_000, Math.ceil(bytes / 400) + 8000))

export const isHeavySvga = (bytes: number): boolean => bytes > 1_500_000

/** Fails with the message when the player takes too long; a player that comes later is destroyed. */
export function raceInitTimeout<Player extends { destroy(): void }>(
  start: Promise<Player>,
  limit: number,
  message: string,
): Promise<Player> {
  let timer: ReturnType<typeof setTimeout>
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      start.then(
        (player) => player.destroy(),
        () => undefined,
      )
      reject(new Error(message))
    }, limit)
  })
  return Promise.race([start, late]).finally(() => clearTimeout(timer))
}

/** Waits a few steps for the element's size, and gives it a height when it gets none. */
export async function waitForSizedHost(host: HTMLElement, signal?: AbortSignal): Promise<void> {
  for (let step = 0; step < 8; step++) {
    if (signal?.aborted || (host.offsetWidth > 0 && host.offsetHeight > 0)) return
    // Not the next frame: a minimised window gets none.
    await delay(16)
  }
  if (!signal?.aborted && host.offsetHeight < 1) host.style.minHeight = '10rem'
}
