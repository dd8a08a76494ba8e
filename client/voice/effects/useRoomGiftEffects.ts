import { tryOnScopeDispose } from '@vueuse/core'
import { computed, type Ref, shallowReactive, watch } from 'vue'
import { createLogger } from '@/client/core/log/logger'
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
    onGiftSent((event) => {
      const { groupId, payload, seq } = event
      if (!groupId) return
      const item = toGiftEffectItem(event)
      if (!item) return logger.warn('礼物无广播动效资源，跳过特效', { gift: payload.gift.name })
      prefetchSvga(item.url)
      const queue = queues.get(groupId) ?? useGiftEffectQueue()
      queues.set(groupId, queue)
      queue.enqueue(item, seq)
    }),
  )
  watch(activeRoomImGroupId, (_, left) => queues.delete(left))

  return computed(() => queues.get(activeRoomImGroupId.value) ?? noGifts)
}
