import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { resolveChatBubbleAsset } from './resolve'
import { useAppearanceStore } from './store'

const platform = await openPlatform()

test('what the user wears is found in the platform’s catalogue', async () => {
  checkCalls(platform).as(people.customer)
  setActivePinia(createPinia())
  const store = useAppearanceStore()
  await store.refresh()
  const { avatar_frame_id, chat_bubble_id } =
    platform.world.accounts.get(people.customer)?.equipped ?? {}
  expect(store.equippedAvatarFrame?.staticUrl).toContain(avatar_frame_id)
  const bubble = resolveChatBubbleAsset(chat_bubble_id, store.publishedItemMap)
  expect(bubble.left).toContain(chat_bubble_id)
  expect(bubble.textColor).toMatch(/^#/)
})
