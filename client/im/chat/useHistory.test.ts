import { createPinia, setActivePinia } from 'pinia'
import { expect, onTestFinished, test, vi } from 'vitest'
import { shallowRef } from 'vue'
import { delay } from '@/shared/utils/delay'
import type { FeedItem } from '../model/chatTypes'
import { appendFeedItems, timeOf } from './feedItems'
import type { HistoryPage } from './newestPage'
import { openServerHistory } from './serverHistory'
import { useHistory } from './useHistory'

setActivePinia(createPinia())

/** The same throws in every run. */
function diceOf(seed: number) {
  let state = seed + 1
  return (sides: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % sides
  }
}

const signal = JSON.stringify({ type: 'voice_seat_audio' })

const member = { id: 't_2', uid: 2, name: '', role: '', avatar: '', presence: 'online' } as const

/** A chat in which somebody writes, takes back and sends signals, while the reader's line comes and goes. */
async function play(seed: number) {
  const throwDice = diceOf(seed)
  const lag = throwDice(2) * 1000 * throwDice(4)
  let rows: { id: number; im_msg_seq: number; uid: number; created_at: number; content: string }[] =
    []
  let lastId = 0
  let isAway = false

  async function read({ page, size }: { page: number; size: number }) {
    await delay(throwDice(500))
    if (throwDice(10) === 0) throw new Error('No answer')
    const known = rows.filter(({ created_at }) => created_at <= Date.now() - lag).reverse()
    await delay(throwDice(500))
    return { total: known.length, list: known.slice((page - 1) * size, page * size) }
  }
  const feed = shallowRef<readonly FeedItem[]>([])
  const history = useHistory({
    feed,
    show: (items) => {
      feed.value = items.toSorted((one, other) => timeOf(one) - timeOf(other))
    },
    open: () => openServerHistory(read, 5),
  })

  function write(content: string) {
    const id = ++lastId
    const timestamp = 1000 * Math.floor(Date.now() / 1000)
    rows.push({ id, im_msg_seq: id, uid: member.uid, created_at: timestamp, content })
    if (isAway || content === signal) return
    const text = { type: 'text', text: content } as const
    const message = { id: `live-${id}`, imMsgSeq: id, timestamp, member, content: text }
    feed.value = appendFeedItems(feed.value, [{ type: 'message', id: message.id, message }])
  }
  function takeBack() {
    const last = rows.findLast(({ content }) => content !== signal)
    if (!last || Date.now() - last.created_at > 100_000) return
    rows = rows.filter((row) => row !== last)
    if (!isAway) history.revoke({ id: `live-${last.id}`, imMsgSeq: last.id, member })
  }
  function changeLine() {
    isAway = !isAway
    if (!isAway) void history.catchUp()
  }
  const loadMore = () => void history.loadMore().catch(() => undefined)

  for (let count = throwDice(15); count; count--) write('before')
  await vi.advanceTimersByTimeAsync(throwDice(8000))
  void history.catchUp()
  const events = [() => write('then'), () => write(signal), takeBack, changeLine, loadMore]
  for (let count = 0; count < 30; count++) {
    events[throwDice(events.length)]?.()
    await vi.advanceTimersByTimeAsync(throwDice(2) * throwDice(4000))
  }
  if (isAway) changeLine()
  await vi.advanceTimersByTimeAsync(60_000)
  while (history.state.hasMore) {
    loadMore()
    await vi.advanceTimersByTimeAsync(30_000)
  }
  return {
    shown: feed.value.flatMap((item) =>
      item.type === 'message' && !item.message.revoked ? item.message.imMsgSeq : [],
    ),
    written: rows.filter(({ content }) => content !== signal).map(({ id }) => id),
  }
}

test('whatever happened meanwhile, at last the reader sees what the server has', async () => {
  vi.useFakeTimers({ now: 1.8e12 })
  onTestFinished(() => void vi.useRealTimers())
  for (let seed = 0; seed < 300; seed++) {
    const { shown, written } = await play(seed)
    expect(shown, `seed ${seed}`).toEqual(written)
  }
})

test('a room that is left while it is read doesn’t end the wait for the next one', async () => {
  const answers: ((page: HistoryPage) => void)[] = []
  const feed = shallowRef<readonly FeedItem[]>([])
  const onLook = vi.fn()
  const read = () => new Promise<HistoryPage>((resolve) => answers.push(resolve))
  const history = useHistory({ feed, show: () => {}, open: () => read, onLook })
  const said = { type: 'notice', id: '1', tone: 'system', text: '' } as const
  const page = { items: [said], since: 1, until: 2 }
  const first = history.load()
  history.reset()
  const second = history.load()
  answers[0]?.(page)
  await first
  expect([history.state.historyLoading, onLook.mock.calls]).toEqual([true, []])

  answers[1]?.(page)
  await second
  const older = history.loadMore()
  history.reset()
  const third = history.load()
  answers[3]?.(page)
  await third
  void history.loadMore()
  answers[2]?.(page)
  await older
  expect([history.state.loadingMore, answers.length]).toEqual([true, 5])
})
