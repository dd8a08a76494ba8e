import { defineStore } from 'pinia'
import { ref } from 'vue'
import { useOrderUnreadStore } from '@/client/core/stores/orderUnread'

export const useOrderDrawer = defineStore('orderDrawer', () => {
  const visible = ref(false)

  function openOrderDrawer(): void {
    visible.value = true
    useOrderUnreadStore().clearBadge()
  }

  function closeOrderDrawer(): void {
    visible.value = false
  }

  const toggleOrderDrawer = () => (visible.value ? closeOrderDrawer() : openOrderDrawer())

  return { visible, openOrderDrawer, closeOrderDrawer, toggleOrderDrawer }
})
