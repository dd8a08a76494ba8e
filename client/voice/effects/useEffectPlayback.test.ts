import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref, shallowRef } from 'vue'
import { fetchRemoteBytes } from '@/client/im/media/remoteBytes'
import { toLogger } from '@/shared/log/logRecord'
import type { GiftEffectItem, GiftEffectTip } from './giftEffectItem'
import { useGiftEffectQueue } from './giftQueue'
import { createSvgaPlayer, type SvgaPlayer } from './svgaPlayer'
import { clearSvgaCache } from './svgaResourceCache'
import { useEffectPlayback } from './useEffectPlayback'

vi.mock('@/client/im/media/remoteBytes')
vi.mock('./svgaPlayer')

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** What is held and not given back yet; something given back twice counts below 0. */
const held = new Map<unknown, number>()
const hold = (thing: unknown, change: number) => held.set(thing, (held.get(thing) ?? 0) + change)

interface Behaviour {
  comesAfter?: number
  plays?: number
  damaged?: boolean
}
let nextPlayer: () => Behaviour

beforeEach(() => {
  vi.useFakeTimers()
  held.clear()
  clearSvgaCache()
  nextPlayer = () => ({})
  vi.mocked(fetchRemoteBytes).mockImplementation(async (url) => {
    await wait(50)
    if (url === 'missing') throw new Error('404')
    return new ArrayBuffer(1)
  })
  let addresses = 0
  vi.spyOn(URL, 'createObjectURL').mockImplementation(() => {
    const address = `blob:${++addresses}`
    hold(address, 1)
    return address
  })
  vi.spyOn(URL, 'revokeObjectURL').mockImplementation((address) => void hold(address, -1))
  vi.mocked(createSvgaPlayer).mockImplementation(async () => {
    const { comesAfter = 0, plays = 1000, damaged } = nextPlayer()
    await wait(comesAfter)
    if (damaged) throw new Error('damaged')
    const player = {
      movie: { frameRate: 30, frameCount: 30 },
      play: () => wait(plays),
      destroy: () => hold(player, -1),
    }
    hold(player, 1)
    return player as unknown as SvgaPlayer
  })
})
afterEach(() => vi.useRealTimers())

function startLayer() {
  const scope = effectScope()
  const queue = useGiftEffectQueue()
  const active = ref(true)
  const shown: string[] = []
  /** Those that began and didn't end. */
  const onStage = new Set<GiftEffectItem>()
  scope.run(() =>
    useEffectPlayback<GiftEffectItem>({
      queue: () => queue,
      active,
      host: shallowRef({ offsetWidth: 9, offsetHeight: 9 } as HTMLElement),
      fit: 'host',
      logger: toLogger(() => {}),
      texts: { cached: '', downloaded: '', skipped: '' },
      lateText: () => 'late',
      onPlaying: (item) => {
        shown.push(item.id)
        onStage.add(item)
        return () => void onStage.delete(item)
      },
    }),
  )
  const give = (id: string, ts = 0, url = 'a') =>
    queue.enqueue({ id, ts, url, playMode: 'normal', tip: {} as GiftEffectTip })
  return { scope, queue, active, shown, onStage, give }
}

test('a missing, a damaged and a late file are skipped', async () => {
  const { queue, shown, give } = startLayer()
  const players: Behaviour[] = [{}, { damaged: true }, { comesAfter: 20_000 }, {}]
  nextPlayer = () => players.shift() ?? {}
  for (const id of ['1', 'missing', 'damaged', 'late', '5']) {
    give(id, 0, id === 'missing' ? id : 'a')
  }
  await vi.runAllTimersAsync()
  expect([shown, queue.items.value]).toEqual([['1', '5'], []])
})

test('without frames, as in a minimised window, the queue still empties', async () => {
  const { queue, shown, give } = startLayer()
  nextPlayer = () => ({ plays: 1e9 })
  for (const id of ['1', '2', '3']) give(id)
  await vi.advanceTimersByTimeAsync(3 * 1500)
  expect([shown, queue.items.value]).toEqual([['1', '2', '3'], []])
})

test('an earlier gift interrupts, and what was interrupted begins anew', async () => {
  const { active, shown, onStage, give } = startLayer()
  give('late', 2)
  await vi.advanceTimersByTimeAsync(500)
  give('early', 1)
  await vi.advanceTimersByTimeAsync(1500)
  expect(shown).toEqual(['late', 'early', 'late'])
  active.value = false
  await nextTick()
  await vi.advanceTimersByTimeAsync(5000)
  expect(onStage.size).toBe(0)
  active.value = true
  await vi.advanceTimersByTimeAsync(500)
  expect(shown).toEqual(['late', 'early', 'late', 'late'])
})

test('whatever happens, everything is given back exactly once', async () => {
  for (let seed = 1; seed <= 200; seed++) {
    let state = seed
    const chance = (limit: number) => {
      state = (state * 48_271) % 2_147_483_647
      return state % limit
    }
    const pick = <Choice>(...choices: Choice[]) => choices[chance(choices.length)] as Choice
    nextPlayer = () => ({
      comesAfter: pick(0, 0, 300, 16_000),
      plays: pick(200, 1000, 1e9),
      damaged: pick(true, false, false, false),
    })
    const { scope, queue, active, onStage, give } = startLayer()
    for (let step = 0; step < 30; step++) {
      const deed = pick(
        () => give(`${step}`, chance(9), pick('a', 'b', 'missing')),
        () => give(`${step}`, step),
        () => give(`${step}`, step),
        () => {
          active.value = !active.value
        },
        () => queue.reset(),
      )
      deed()
      await vi.advanceTimersByTimeAsync(pick(0, 20, 300, 1500, 16_000))
      expect(onStage.size).toBeLessThan(2)
    }
    scope.stop()
    await vi.advanceTimersByTimeAsync(0)
    expect(onStage.size).toBe(0)
    await vi.runAllTimersAsync()
  }
  expect(held.size).toBeGreaterThan(1000)
  expect([...held.values()].filter((count) => count !== 0)).toEqual([])
})
