import { type MaybeRefOrGetter, nextTick, onScopeDispose, type Ref, toValue, watch } from 'vue'
import type { Logger, LogLevel, LogMeta } from '@/shared/log/logRecord'
import {
  effectEndTimeoutMs,
  isHeavySvga,
  raceInitTimeout,
  svgaDurationMs,
  svgaInitTimeoutMs,
  waitForSizedHost,
} from './effectTiming'
import { createSvgaPlayer, type SvgaPlayer } from './svgaPlayer'
import { createSvgaPlayUrl } from './svgaResourceCache'

/** What the log says of each step; some kinds of effects leave some out. */
interface StepTexts {
  cached: string
  downloaded: string
  preparing?: string
  ready?: string
  endedByTime?: string
  cancelled?: string
  skipped: string
}

interface EffectPlaybackOptions<Item> {
  queue: MaybeRefOrGetter<{ current: Readonly<Ref<Item | undefined>>; advance: () => void }>
  active: MaybeRefOrGetter<boolean>
  host: Readonly<Ref<HTMLElement | null | undefined>>
  fit: 'host' | 'width'
  logger: Logger
  texts: StepTexts
  lateText: (limit: number) => string
  /** Called when an item begins; answers what to do when it ends. */
  onPlaying: (item: Item, player: SvgaPlayer) => () => void
  onPlayed?: (item: Item) => void
}

/** Plays the queue's first item and lets the queue advance; what can't be played is skipped. */
export function useEffectPlayback<Item extends { url: string; kind?: string }>(
  options: EffectPlaybackOptions<Item>,
): void {
  const { queue, active, host, fit, logger, texts } = options
  let playing: AbortController | undefined

  watch(
    () => (toValue(active) ? toValue(queue).current.value : undefined),
    (item) => {
      playing?.abort()
      if (item) void play(item)
    },
    { immediate: true },
  )
  onScopeDispose(() => playing?.abort())

  async function play(item: Item): Promise<void> {
    const run = new AbortController()
    playing = run
    const { advance } = toValue(queue)
    try {
      await show(item, run.signal)
      options.onPlayed?.(item)
    } catch (error) {
      if (run.signal.aborted) return tell('debug', 'cancelled', item)
      tell('warn', 'skipped', item, { error: String(error) })
    }
    run.abort()
    advance()
  }

  async function show(item: Item, signal: AbortSignal): Promise<void> {
    // The host may be about to appear or to move.
    await nextTick()
    const place = host.value
    if (!place) throw new Error('SVGA 容器不可用')
    const player = await prepare(item, place, signal)
    const end = options.onPlaying(item, player)
    try {
      const duration = svgaDurationMs(player)
      tell('info', 'ready', item, { durationMs: duration ?? 0 })
      // Without frames, as in a minimised window, the player never comes to its end.
      const limit = effectEndTimeoutMs(duration)
      const timeOut = pause(limit, signal).then(() =>
        tell('info', 'endedByTime', item, { durationMs: limit }),
      )
      await Promise.race([player.play(place, fit), timeOut])
    } finally {
      end()
      player.destroy()
    }
  }

  async function prepare(item: Item, place: HTMLElement, signal: AbortSignal) {
    const { playUrl, byteLength, fromCache, revoke } = await createSvgaPlayUrl(item.url)
    try {
      signal.throwIfAborted()
      tell('info', fromCache ? 'cached' : 'downloaded', item, { byteLength })
      await waitForSizedHost(place, signal)
      signal.throwIfAborted()
      tell('info', 'preparing', item, {
        byteLength,
        heavy: isHeavySvga(byteLength),
        hostWidth: place.offsetWidth,
        hostHeight: place.offsetHeight,
      })
      const limit = svgaInitTimeoutMs(byteLength)
      const player = await raceInitTimeout(
        createSvgaPlayer(playUrl),
        limit,
        options.lateText(limit),
      )
      if (signal.aborted) player.destroy()
      signal.throwIfAborted()
      return player
    } finally {
      revoke()
    }
  }

  function tell(level: LogLevel, step: keyof StepTexts, { url, kind }: Item, meta?: LogMeta): void {
    const text = texts[step]
    if (text) logger[level](text, { url, kind, ...meta })
  }
}

/** Fails as soon as the signal ends. */
const pause = (ms: number, signal: AbortSignal) =>
  new Promise<void>((resolve, reject) => {
    const timer = setTimeout(resolve, ms)
    signal.addEventListener('abort', () => {
      clearTimeout(timer)
      reject(signal.reason)
    })
  })
