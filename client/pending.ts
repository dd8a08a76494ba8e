import { whenever } from '@vueuse/core'
import { type Component, defineComponent, h, type Ref } from 'vue'
import { useRechargeDialog } from './core/dialogs/useRechargeDialog'
import { showToast } from './core/http/toast'
import PendingScreen from './core/ui/PendingScreen.vue'
import { useExamDrawer } from './layout/state/useExamDrawer'
import { useOrderDrawer } from './layout/state/useOrderDrawer'

/**
 * Neighbours that are called already and not built yet, each with its final name and the neutral
 * answer. Whoever builds one takes its lines out; when the client is complete, the file is gone.
 */

const screen = (name: string, title: string): Component =>
  defineComponent({ name, render: () => h(PendingScreen, { title }) })
const overlay = (name: string): Component => defineComponent({ name, render: () => null })

const tellPending = (title: string) => showToast(`${title}即将开放，敬请期待`, 'info')
/** What the user can open already: every click gets an answer. */
const openedByUser = (name: string, title: string, open: Ref<boolean>): Component =>
  defineComponent({
    name,
    setup() {
      whenever(open, () => {
        open.value = false
        tellPending(title)
      })
      return () => null
    },
  })

// Screens of the main window
export const HomeView = screen('HomeView', '首页')
export const OrdersView = screen('OrdersView', '订单中心')
export const WalletView = screen('WalletView', '我的钱包')
export const ShopView = screen('ShopView', '装扮商城')
export const RankView = screen('RankView', '排行榜')
export const ActivityView = screen('ActivityView', '活动中心')
export const MineView = screen('MineView', '个人中心')
export const HelpView = screen('HelpView', '帮助')
export const ClubHomeView = screen('ClubHomeView', '俱乐部')
export const ClubChannelView = screen('ClubChannelView', '俱乐部频道')
export const ClubChatView = screen('ClubChatView', '俱乐部群聊')
export const ClubNoticeView = screen('ClubNoticeView', '俱乐部公告')
export const ClubSelfOrderView = screen('ClubSelfOrderView', '自助下单')
export const ClubPriceListView = screen('ClubPriceListView', '价目表')
export const ClubStoreCardView = screen('ClubStoreCardView', '储值卡')
export const ClubRankView = screen('ClubRankView', '俱乐部榜单')
export const ClubTalentProfile = screen('ClubTalentProfile', '达人主页')
export const OrderRoomHomeView = screen('OrderRoomHomeView', '订单房间')

// Pages of other windows
export const FloatingWindowView = overlay('FloatingWindowView')
export const ScreenSharePopupView = screen('ScreenSharePopupView', '屏幕分享')
export const MessageWindowView = screen('MessageWindowView', '消息')

// Overlays that every window carries
export const OrderRoomNegotiationPrompt = overlay('OrderRoomNegotiationPrompt')
export const UserProfileCard = overlay('UserProfileCard')
export const UserReportDialog = overlay('UserReportDialog')
export const GiftPanel = overlay('GiftPanel')
export const GiftTipHost = overlay('GiftTipHost')
export const RechargeDialog = openedByUser(
  'RechargeDialog',
  '充值',
  useRechargeDialog().rechargeOpen,
)

// Drawers and hosts of the main window
export const GlobalRequestCardHost = overlay('GlobalRequestCardHost')
export const GlobalCustomerOrderConfirmHost = overlay('GlobalCustomerOrderConfirmHost')
export const TalentGrabOrderCenter = overlay('TalentGrabOrderCenter')
export const OrderDrawer = openedByUser('OrderDrawer', '订单', useOrderDrawer().visible)
export const OrderManageDrawer = overlay('OrderManageDrawer')
export const ExamDrawer = openedByUser('ExamDrawer', '考试', useExamDrawer().visible)

// Watchers, effects and the voice room
export function startGiftSendWatcher(): void {}
export function startTalentHallWatcher(): void {}
export function setGiftRechargeHandler(_handler: (() => void) | null): void {}
export async function preloadGiftEffectAssets(_options?: object): Promise<void> {}
export function clearSvgaCache(): void {}
export function clearNinePatchCache(): void {}
export function handleTrtcConnectionEvent(_event: { type: string; data?: unknown }): void {}
export async function voiceRoomLeaveGuard(): Promise<boolean> {
  return true
}
export async function leaveVoiceRoom(_options?: {
  skipLeaveMic?: boolean
  fast?: boolean
}): Promise<void> {}
export async function leaveCurrentVoiceRoom(): Promise<void> {}
export async function isScreenShareActive(): Promise<boolean> {
  return false
}
export async function stopScreenShareForLeave(_options?: {
  stopCapture?: boolean
}): Promise<void> {}

// Profile card
export interface UserProfileCardPayload {
  uid: number
  name?: string
  avatar?: string
  imUserId?: string
  role?: string
}
export function openUserProfileCard(_user: UserProfileCardPayload, _onClose?: () => void): void {
  tellPending('个人名片')
}

// The user's own look
export const useAppearanceStore = () => ({
  equippedAvatarFrame: undefined as { staticUrl?: string; animatedUrl?: string } | undefined,
  async refresh(_options?: object): Promise<void> {},
  reset(): void {},
})
