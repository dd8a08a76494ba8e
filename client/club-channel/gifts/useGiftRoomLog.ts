import { ref, shallowRef } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { getGiftRoomLog } from '@/client/wallet/gifts/giftApi'
import type { GiftRoomLogEntry } from '@/client/wallet/gifts/records'

/** What was given in a room. */
export function useGiftRoomLog() {
  const items = shallowRef<readonly GiftRoomLogEntry[]>([])
  const loading = ref(false)
  const error = ref('')
  const latest = latestOnly()

  async function load(roomId: number): Promise<void> {
    loading.value = true
    error.value = ''
    try {
      const answer = await latest(getGiftRoomLog({ room_id: roomId }, { silent: true }), () =>
        load(roomId),
      )
      if (!answer) return
      items.value = answer.list
    } catch (failure) {
      items.value = []
      error.value = getRequestErrorMessage(failure)
    }
    loading.value = false
  }

  /** For another room. */
  function reset(): void {
    latest.drop()
    items.value = []
    loading.value = false
    error.value = ''
  }

  return { items, loading, error, load, reset }
}
