import { ref } from 'vue'
import { pending } from '@/client/core/pending'
import type { GiftRoomLogEntry } from '@/client/wallet/gifts/records'

/** What was given in a room. */
export const useGiftRoomLog = pending(() => ({
  items: ref<GiftRoomLogEntry[]>([]),
  loading: ref(false),
  error: ref(''),
  async load(_roomId: number): Promise<void> {},
  /** For another room. */
  reset(): void {},
}))
