import type { RouteComponent, RouteLocationNormalizedLoaded, RouteRecordRaw } from 'vue-router'
import AuthLayout from '../core/auth/AuthLayout.vue'
import Login from '../core/auth/Login.vue'

type Pending = typeof import('../pending')

/** Screens that aren't built yet. */
const pending = (screen: keyof Pending) => () =>
  import('../pending').then((module) => module[screen] as RouteComponent)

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
    component: () => import('../layout/MainLayout.vue'),
    children: [
      { path: '', name: 'home', component: pending('HomeView') },
      { path: 'orders', name: 'orders', component: pending('OrdersView') },
      { path: 'wallet', name: 'wallet', component: pending('WalletView') },
      { path: 'shop', name: 'shop', component: pending('ShopView') },
      { path: 'rank', name: 'rank', component: pending('RankView') },
      { path: 'activity', name: 'activity', component: pending('ActivityView') },
      { path: 'mine', name: 'mine', component: pending('MineView') },
      { path: 'help', name: 'help', component: pending('HelpView') },
      {
        path: 'clubs/:clubId',
        meta: { titleNav: 'club' },
        children: [
          { path: '', name: 'club-home', component: pending('ClubHomeView') },
          {
            path: 'channel',
            name: 'club-channel',
            component: pending('ClubChannelView'),
            meta: { fullWidthContent: true },
          },
          { path: 'chat', name: 'club-chat', component: pending('ClubChatView') },
          { path: 'notice', name: 'club-notice', component: pending('ClubNoticeView') },
          { path: 'self-order', name: 'club-self-order', component: pending('ClubSelfOrderView') },
          { path: 'price-list', name: 'club-price-list', component: pending('ClubPriceListView') },
          { path: 'store-card', name: 'club-store-card', component: pending('ClubStoreCardView') },
          { path: 'rank', name: 'club-rank', component: pending('ClubRankView') },
          {
            path: 'users/:userId',
            name: 'club-talent-profile',
            component: pending('ClubTalentProfile'),
            meta: { resolveBackRoute: backFromTalentProfile },
          },
        ],
      },
      {
        path: 'order-rooms/:orderRoomId',
        name: 'order-room-home',
        component: pending('OrderRoomHomeView'),
        meta: { titleNav: 'orderRoom', fullWidthContent: true, hideRightSidebar: true },
      },
    ],
  },
  { path: '/im-host', name: 'im-host', component: () => import('../im/host/ImHost.vue') },
  { path: '/floating', name: 'floating', component: pending('FloatingWindowView') },
  {
    path: '/screen-share-popup',
    name: 'screen-share-popup',
    component: pending('ScreenSharePopupView'),
  },
  { path: '/message', name: 'message', component: pending('MessageWindowView') },
]
