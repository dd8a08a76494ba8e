import { createPinia } from 'pinia'
import { type App, createApp, h, nextTick, shallowRef } from 'vue'
import { sampleTalk } from '@/client/gallery/chatSamples'
import RoomFeedList from '@/client/im/feed/RoomFeedList.vue'
import type { FeedItem } from '@/client/im/model/chatTypes'
import { delay } from '@/shared/utils/delay'

/** Shows chats in the gallery's page, over everything else. */
const place = document.body.appendChild(document.createElement('div'))
place.className = 'fixed inset-0 z-top flex bg-page'
const items = shallowRef<FeedItem[]>([])
const own = { selfMemberIds: ['t_9'], selfMentionNames: ['林间小鹿'] }
let app: App | undefined

const tasks: number[] = []
new PerformanceObserver((list) => {
  tasks.push(...list.getEntries().map(({ duration }) => duration))
}).observe({ type: 'longtask' })
export const forgetTasks = (): void => void tasks.splice(0)
/** Milliseconds; 0 when none was longer than 50. */
export const longestTask = (): number => Math.max(0, ...tasks)

/** With pictures as people have them: drawings would cost the page more. */
const talk = (count: number): FeedItem[] =>
  JSON.parse(JSON.stringify(sampleTalk(count)).replaceAll('.svg', '.png'))

const painted = () =>
  new Promise<void>((resolve) => requestAnimationFrame(() => setTimeout(resolve)))

/** Milliseconds until the chat can be seen. */
export async function open(count: number): Promise<number> {
  app?.unmount()
  items.value = talk(count)
  await painted()
  const start = performance.now()
  app = createApp(() => h(RoomFeedList, { items: items.value, ...own }))
  app.use(createPinia()).mount(place)
  await painted()
  return performance.now() - start
}

/** Answers how many of the messages that came were drawn. */
export async function receive(count: number, perSecond: number): Promise<number> {
  let drawn = 0
  const watcher = new MutationObserver((changes) => {
    for (const { addedNodes, nextSibling } of changes) {
      // Older ones are put before a row.
      if (nextSibling instanceof HTMLElement) continue
      drawn += [...addedNodes].filter((node) => node instanceof HTMLElement).length
    }
  })
  watcher.observe(place.querySelector('[role=log]') ?? place, { childList: true })
  const coming = talk(count)
  const start = performance.now()
  while (coming.length) {
    await delay(0)
    const due = ((performance.now() - start) / 1000) * perSecond
    for (const message of coming.splice(0, due - (count - coming.length))) {
      items.value = [...items.value, message]
      await nextTick()
    }
  }
  await delay(500)
  watcher.disconnect()
  return drawn
}
