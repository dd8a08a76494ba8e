import { tryOnScopeDispose } from '@vueuse/core'
import { computed, type Ref, shallowReactive, watch } from 'vue'
import { createLogger } from '@/client/core/log/logger'
import { findGift } from '@/client/wallet/gifts/giftCatalog'
import { onGiftSent } from '@/client/wallet/gifts/giftWatcher'
import { toGiftEffectItem } from './giftEffectItem'
import { type GiftEffectQueue, useGiftEffectQueue } from './giftQueue'
import { prefetchSvga } from './svgaResourceCache'

const logger = createLogger('频道礼物特效')

/**
 * The animations of the room's gifts. Gifts may reach a room's messaging group before the page knows
 * it as its own, so each group has a queue.
 */
export function useRoomGiftEffects(activeRoomImGroupId: Readonly<Ref<string>>) {
  const queues = shallowReactive(new Map<string, GiftEffectQueue>())
  const noGifts = useGiftEffectQueue()

  tryOnScopeDispose(
    onGiftSent(async ({ fromServer, ...event }) => {
      const { groupId, payload, seq } = event
      if (!groupId) return
      const queue = queues.get(groupId) ?? useGiftEffectQueue()
      queues.set(groupId, queue)

      // A giver may name any file, one that covers the window for hours, too.
      const { gift: told } = payload
      const gift = fromServer ? told : await findGift(told.gift_catalog_id)
      const item = gift && toGiftEffectItem({ ...event, payload: { ...payload, gift } })
      if (!item) return logger.warn('礼物无广播动效资源，跳过特效', { gift: told.name })
      // The room may have been left meanwhile.
      if (queues.get(groupId) !== queue) return
      prefetchSvga(item.url)
      queue.enqueue(item, seq)
    }),
  )
  watch(activeRoomImGroupId, (_, left) => queues.delete(left))

  return computed(() => queues.get(activeRoomImGroupId.value) ?? noGifts)
}
