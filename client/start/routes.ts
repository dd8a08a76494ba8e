import type { RouteLocationNormalizedLoaded, RouteRecordRaw } from 'vue-router'
import AuthLayout from '@/client/sign-in/AuthLayout.vue'
import Login from '@/client/sign-in/Login.vue'
import { preparedRoute } from '@/shared/windowRole'

function backFromTalentProfile({ params, query }: RouteLocationNormalizedLoaded) {
  const { clubId } = params
  if (typeof clubId !== 'string' || !clubId) return
  if (query.from === 'self-order') return { name: 'club-self-order', params: { clubId } }
  if (query.from === 'channel') return { name: 'club-channel', params: { clubId } }
  return { name: 'club-home', params: { clubId }, query }
}

/**
 * Every screen is loaded on first use, so a window carries only what it shows. The sign-in form is
 * there at once: somebody waits for it while everything else starts too.
 */
export const routes: RouteRecordRaw[] = [
  {
    path: '/auth',
    component: AuthLayout,
    children: [{ path: '', name: 'auth', component: Login }],
  },
  {
    path: '/',
    component: () => import('@/client/layout/MainLayout.vue'),
    children: [
      {
        path: '',
        alias: preparedRoute,
        name: 'home',
        component: () => import('@/client/clubs/home/HomeView.vue'),
      },
      {
        path: 'orders',
        name: 'orders',
        component: () => import('@/client/orders/centre/OrdersView.vue'),
      },
      {
        path: 'wallet',
        name: 'wallet',
        component: () => import('@/client/wallet/money/WalletView.vue'),
      },
      { path: 'shop', name: 'shop', component: () => import('@/client/wallet/shop/ShopView.vue') },
      { path: 'rank', name: 'rank', component: () => import('@/client/wallet/rank/RankView.vue') },
      {
        path: 'activity',
        name: 'activity',
        component: () => import('@/client/clubs/pages/ActivityView.vue'),
      },
      { path: 'mine', name: 'mine', component: () => import('@/client/profile/page/MineView.vue') },
      { path: 'help', name: 'help', component: () => import('@/client/clubs/pages/HelpView.vue') },
      {
        path: 'clubs/:clubId',
        meta: { titleNav: 'club' },
        children: [
          {
            path: '',
            name: 'club-home',
            component: () => import('@/client/clubs/club-home/ClubHomeView.vue'),
          },
          {
            path: 'channel',
            name: 'club-channel',
            component: () => import('@/client/club-channel/ClubChannelView.vue'),
            meta: { fullWidthContent: true },
          },
          {
            path: 'chat',
            name: 'club-chat',
            component: () => import('@/client/clubs/group-chats/ClubChatView.vue'),
          },
          {
            path: 'notice',
            name: 'club-notice',
            component: () => import('@/client/clubs/notices/ClubNoticeView.vue'),
          },
          {
            path: 'self-order',
            name: 'club-self-order',
            component: () => import('@/client/ordering/self-order/ClubSelfOrderView.vue'),
          },
          {
            path: 'price-list',
            name: 'club-price-list',
            component: () => import('@/client/clubs/prices/ClubPriceListView.vue'),
          },
          {
            path: 'store-card',
            name: 'club-store-card',
            component: () => import('@/client/clubs/store-cards/ClubStoreCardView.vue'),
          },
          {
            path: 'rank',
            name: 'club-rank',
            component: () => import('@/client/clubs/pages/ClubRankView.vue'),
          },
          {
            path: 'users/:userId',
            name: 'club-talent-profile',
            component: () => import('@/client/clubs/talent-profile/ClubTalentProfile.vue'),
            meta: { resolveBackRoute: backFromTalentProfile },
          },
        ],
      },
      {
        path: 'order-rooms/:orderRoomId',
        name: 'order-room-home',
        component: () => import('@/client/orders/room/OrderRoomHomeView.vue'),
        meta: { titleNav: 'orderRoom', fullWidthContent: true, hideRightSidebar: true },
      },
    ],
  },
  { path: '/im-host', name: 'im-host', component: () => import('@/client/im/host/ImHost.vue') },
  {
    path: '/floating',
    name: 'floating',
    component: () => import('@/client/voice/floating/FloatingWindowView.vue'),
  },
  {
    path: '/screen-share-popup',
    name: 'screen-share-popup',
    component: () => import('@/client/screen-share/popup/ScreenSharePopupView.vue'),
  },
  {
    path: '/message',
    name: 'message',
    component: () => import('@/client/im/message-window/MessageWindowView.vue'),
  },
]
