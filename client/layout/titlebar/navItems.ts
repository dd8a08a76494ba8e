import type { RouteLocationNormalizedLoaded, RouteLocationRaw } from 'vue-router'

export interface TitleNavItem {
  /** The name of the route that the entry stands for. */
  key: string
  label: string
  /** Nothing when the current route doesn't say which club or room the entry is for. */
  resolveRoute: (current: Pick<RouteLocationNormalizedLoaded, 'params'>) => RouteLocationRaw | null
}

const mainItem = (key: string, label: string): TitleNavItem => ({
  key,
  label,
  resolveRoute: () => ({ name: key }),
})

const itemWithin =
  (param: 'clubId' | 'orderRoomId') =>
  (key: string, label: string): TitleNavItem => ({
    key,
    label,
    resolveRoute: ({ params }) =>
      params[param] ? { name: key, params: { [param]: params[param] } } : null,
  })
const clubItem = itemWithin('clubId')
const orderRoomItem = itemWithin('orderRoomId')

export const mainNavItems = [
  mainItem('home', '首页'),
  mainItem('rank', '排行榜'),
  mainItem('orders', '订单'),
  mainItem('wallet', '钱包'),
  mainItem('shop', '商城'),
  mainItem('mine', '我的'),
]

export const clubNavItems = [
  clubItem('club-home', '俱乐部首页'),
  clubItem('club-channel', '频道'),
  clubItem('club-chat', '群聊'),
  clubItem('club-notice', '公告'),
  clubItem('club-self-order', '自助下单'),
  clubItem('club-rank', '排行榜'),
  clubItem('club-price-list', '价格表'),
  clubItem('club-store-card', '店存卡'),
]

export const orderRoomNavItems = [orderRoomItem('order-room-home', '订单房首页')]
