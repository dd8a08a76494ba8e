import { defineStore } from 'pinia'
import { ref } from 'vue'

export const useOrderManageDrawer = defineStore('orderManageDrawer', () => {
  const visible = ref(false)
  /** Whose requests and orders the dispatch centre lists. */
  const clubId = ref(0)
  /** An open dispatch centre loads its list again when this rises. */
  const dataVersion = ref(0)

  function openOrderManageDrawer(club?: number): void {
    if (!club) return
    clubId.value = club
    visible.value = true
  }

  function closeOrderManageDrawer(): void {
    visible.value = false
  }

  function bumpOrderManageDataVersion(): void {
    dataVersion.value += 1
  }

  return {
    visible,
    clubId,
    dataVersion,
    openOrderManageDrawer,
    closeOrderManageDrawer,
    bumpOrderManageDataVersion,
  }
})
