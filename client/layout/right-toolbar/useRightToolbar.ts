import { ClipboardList, GraduationCap, Headset, LifeBuoy, MessageCircle, Store } from '@lucide/vue'
import { type Component, computed } from 'vue'
import { openMessageWindowFor } from '@/client/core/im/messageWindow'
import { useExamDrawer } from '@/client/desk/exam/useExamDrawer'
import { useOrderDrawer } from '@/client/desk/orders/useOrderDrawer'
import { useTitleBarIndicators } from '@/client/im/unread/useTitleBarIndicators'
import { useHelpCenter } from '../state/useHelpCenter'
import { usePlatformCustomerService } from '../state/usePlatformCustomerService'
import { openSettleInPage } from './openSettleInPage'

interface RightToolbarEntry {
  key: string
  label: string
  icon: Component
  unreadCount?: number
  /** Only for entries that open a drawer beside the page. */
  highlighted?: boolean
  onClick: () => void
}

export function useRightToolbar() {
  const { messageUnreadCount, orderUnreadCount } = useTitleBarIndicators()
  const { openHelpCenter } = useHelpCenter()
  const { openCustomerService } = usePlatformCustomerService()
  const orders = useOrderDrawer()
  const exams = useExamDrawer()

  function openOrders(): void {
    exams.closeExamDrawer()
    orders.openOrderDrawer()
  }
  function openExams(): void {
    orders.closeOrderDrawer()
    exams.openExamDrawer()
  }

  const entries = computed((): RightToolbarEntry[] => [
    {
      key: 'message',
      label: '消息',
      icon: MessageCircle,
      unreadCount: messageUnreadCount.value,
      onClick: () => openMessageWindowFor(),
    },
    { key: 'help', label: '帮助', icon: LifeBuoy, onClick: openHelpCenter },
    { key: 'customerService', label: '平台客服', icon: Headset, onClick: openCustomerService },
    {
      key: 'order',
      label: '订单',
      icon: ClipboardList,
      unreadCount: orderUnreadCount.value,
      highlighted: orders.visible,
      onClick: openOrders,
    },
    {
      key: 'exam',
      label: '考试',
      icon: GraduationCap,
      highlighted: exams.visible,
      onClick: openExams,
    },
    { key: 'settleIn', label: '入驻', icon: Store, onClick: openSettleInPage },
  ])

  return { entries }
}
