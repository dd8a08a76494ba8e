import {
  Bell,
  ClipboardList,
  Headset,
  MessageCircle,
  Moon,
  PanelRightClose,
  PanelRightOpen,
  Settings,
  Sun,
} from '@lucide/vue'
import { type Component, computed } from 'vue'
import { useVoiceSettingDialog } from '@/client/core/dialogs/useVoiceSettingDialog'
import { SYSTEM_NOTICE_IM_USER_ID } from '@/client/core/im/ids'
import { openMessageWindowFor } from '@/client/core/im/messageWindow'
import { useTheme } from '@/client/core/theme/useTheme'
import { useOrderDrawer } from '@/client/desk/orders/useOrderDrawer'
import { useTitleBarIndicators } from '@/client/im/unread/useTitleBarIndicators'
import { useMainRightSidebar } from '../state/useMainRightSidebar'
import { usePlatformCustomerService } from '../state/usePlatformCustomerService'

export interface ToolbarItem {
  key: string
  label: string
  icon: Component
  unreadCount?: number
  pressed?: boolean
  onClick: () => void
}

const openSystemNotices = () =>
  openMessageWindowFor({
    kind: 'system',
    im_user_id: SYSTEM_NOTICE_IM_USER_ID,
    name: '系统通知',
  })

export function useTitleBarToolbar() {
  const counts = useTitleBarIndicators()
  const theme = useTheme()
  const rightSidebar = useMainRightSidebar()
  const { openOrderDrawer } = useOrderDrawer()
  const { openCustomerService } = usePlatformCustomerService()
  const { openSetting } = useVoiceSettingDialog()

  const toolbarItems = computed((): ToolbarItem[] => [
    {
      key: 'notification',
      label: '通知',
      icon: Bell,
      unreadCount: counts.notificationUnreadCount.value,
      onClick: openSystemNotices,
    },
    {
      key: 'message',
      label: '消息',
      icon: MessageCircle,
      unreadCount: counts.messageUnreadCount.value,
      onClick: () => openMessageWindowFor(),
    },
    {
      key: 'inbox',
      label: '订单',
      icon: ClipboardList,
      unreadCount: counts.orderUnreadCount.value,
      onClick: openOrderDrawer,
    },
    { key: 'customerService', label: '平台客服', icon: Headset, onClick: openCustomerService },
    {
      key: 'themeToggle',
      label: theme.isDark ? '切换为浅色' : '切换为深色',
      icon: theme.isDark ? Sun : Moon,
      onClick: theme.toggleTheme,
    },
    { key: 'settings', label: '设置', icon: Settings, onClick: () => openSetting() },
    {
      key: 'rightMenu',
      label: rightSidebar.isMainRightSidebarOpen ? '收起右侧栏' : '展开右侧栏',
      icon: rightSidebar.isMainRightSidebarOpen ? PanelRightClose : PanelRightOpen,
      pressed: rightSidebar.isMainRightSidebarOpen,
      onClick: rightSidebar.toggleMainRightSidebar,
    },
  ])

  return { toolbarItems }
}
