import { defineStore } from 'pinia'
import { ref } from 'vue'

export const useClubCustomerService = defineStore('clubCustomerService', () => {
  const modalOpen = ref(false)
  const modalClubId = ref<number | null>(null)

  function openCustomerService(clubId: number): void {
    modalClubId.value = clubId
    modalOpen.value = true
  }

  function closeCustomerService(): void {
    modalOpen.value = false
  }

  return { modalOpen, modalClubId, openCustomerService, closeCustomerService }
})

const refreshListeners = new Set<() => void>()

/** For the screen that opened the dialog: the user has picked somebody to write to. */
export function onCustomerServiceRefresh(listener: () => void): () => void {
  refreshListeners.add(listener)
  return () => refreshListeners.delete(listener)
}

export function notifyCustomerServiceRefresh(): void {
  for (const listener of refreshListeners) listener()
}
