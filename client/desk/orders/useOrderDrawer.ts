import { ref } from 'vue'
import { useOrderUnreadStore } from '@/client/core/stores/orderUnread'

const visible = ref(false)

function openOrderDrawer(): void {
  visible.value = true
  useOrderUnreadStore().clearBadge()
}

function closeOrderDrawer(): void {
  visible.value = false
}

const toggleOrderDrawer = () => (visible.value ? closeOrderDrawer() : openOrderDrawer())

export const useOrderDrawer = () => ({
  visible,
  openOrderDrawer,
  closeOrderDrawer,
  toggleOrderDrawer,
})
