import { ref } from 'vue'

const modalOpen = ref(false)
const modalClubId = ref<number | null>(null)
const refreshListeners = new Set<() => void>()

function openCustomerService(clubId: number): void {
  modalClubId.value = clubId
  modalOpen.value = true
}

function closeCustomerService(): void {
  modalOpen.value = false
}

export const useClubCustomerService = () => ({
  modalOpen,
  modalClubId,
  openCustomerService,
  closeCustomerService,
})

/** For the screen that opened the dialog: the user has picked somebody to write to. */
export function onCustomerServiceRefresh(listener: () => void): () => void {
  refreshListeners.add(listener)
  return () => refreshListeners.delete(listener)
}

export function notifyCustomerServiceRefresh(): void {
  for (const listener of refreshListeners) listener()
}
