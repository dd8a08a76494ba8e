import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { getHomeFeed, type HomeFeedItem } from './homeFeed'
import { useBroadcastRotation } from './useBroadcastRotation'

vi.mock('./homeFeed')

const tenFrom = (first: number) =>
  Array.from({ length: 10 }, (_, place) => ({ id: first + place }) as HomeFeedItem)
const feed = vi.mocked(getHomeFeed)

beforeEach(() => {
  vi.useFakeTimers()
  feed.mockReset()
})

async function startRotation() {
  const strip = effectScope().run(useBroadcastRotation) as ReturnType<typeof useBroadcastRotation>
  const shown = async (seconds: number) => {
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    return strip.currentEntry.value?.id
  }
  strip.start()
  return { ...strip, shown }
}

/** The next question waits until the answer is let go. */
function holdAnswer(list: HomeFeedItem[]) {
  let answer: () => void = () => undefined
  feed.mockImplementationOnce(
    () => new Promise((resolve) => (answer = () => resolve({ total: 35, list }))),
  )
  return () => answer()
}

test.each([
  ['news', async () => ({ total: 35, list: tenFrom(20) }), 20],
  ['nothing new', async () => ({ total: 0, list: [] }), 1],
  ['a failure', async () => Promise.reject(new Error('away')), 1],
])('each entry stays for 3 s, and after the tenth comes %s', async (_, answer, next) => {
  feed.mockResolvedValueOnce({ total: 35, list: tenFrom(1) }).mockImplementationOnce(answer)
  const { shown } = await startRotation()
  expect(await shown(0)).toBe(1)
  expect(await shown(2.9)).toBe(1)
  expect(await shown(0.2)).toBe(2)
  expect(await shown(26.8)).toBe(10)
  expect(feed).toHaveBeenCalledOnce()
  expect(await shown(0.2)).toBe(next)
  expect(await shown(3)).toBe(next + 1)
})

test.each(['before', 'after'])(
  'whoever leaves during a question and returns %s its end sees the strip roll within 3 s',
  async (moment) => {
    feed.mockResolvedValue({ total: 35, list: tenFrom(20) })
    const answer = holdAnswer(tenFrom(1))
    const { start, stop, shown } = await startRotation()
    stop()
    if (moment === 'after') answer()
    expect(await shown(60)).toBeUndefined()
    expect(feed).toHaveBeenCalledOnce()
    start()
    answer()
    expect(await shown(3)).toBeGreaterThanOrEqual(20)
  },
)
