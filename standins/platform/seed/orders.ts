/*
 * Fills a world with past orders, requests, wallet movements and notifications. Orders go through
 * the functions of the orders module and are then dated back, so that they look as if they had
 * happened over the last hours. Accounts and services must exist beforehand, since prices,
 * balances and logs are read from them.
 */
import { Input } from '../api/call'
import { beijingTime } from '../clock'
import { addOrder, addRequest, finishOrder, startService } from '../orders'
import type { Notification } from '../records/orders'
import { book, bookOnCard } from '../wallet'
import type { World } from '../world'

/** What has happened before the platform started, so that no screen begins empty. */
export function addHistory(world: World) {
  addOrders(world)
  addWallets(world)
  addNotifications(world)
}

function addOrders(world: World) {
  // Counts places among the services of club 1 only, in the order they were added; a place that's
  // missing gives id 0.
  const serviceAt = (place: number) =>
    [...world.services.values()].filter(({ club_id }) => club_id === 1)[place]?.id ?? 0

  const rows: [service: number, uid: number, talent: number, state: 'new' | 'running' | 'done'][] =
    [
      [0, 10001, 10003, 'done'],
      [3, 10021, 10002, 'done'],
      [4, 10001, 10002, 'running'],
      [2, 10022, 10002, 'new'],
      [6, 10023, 10003, 'new'],
    ]
  for (const [place, [service, uid, talent, state]] of rows.entries()) {
    // The first of five rows lies 275 minutes back, the last 55. The first is thus accepted 273
    // and finished 225 minutes ago.
    const minutesAgo = (rows.length - place) * 55
    const price = world.services.get(serviceAt(service))?.price ?? 0
    const order = addOrder(world, {
      uid,
      service_id: serviceAt(service),
      talent_uids: [talent],
      quantity: 2,
      price,
      pay_price: price * 2,
      remark: '请带麦，谢谢～',
    })
    order.order_time = beijingTime(-minutesAgo)
    order.pay_time = order.order_time
    // Each state stops the row at its stage: a new order is only placed, a running one also
    // started, a done one finished too. The times are written after each call, so that these are
    // the ones that stand.
    if (state === 'new') continue
    startService(world, order)
    order.accept_time = beijingTime(2 - minutesAgo)
    if (state === 'running') continue
    finishOrder(world, order)
    order.finish_time = beijingTime(50 - minutesAgo)
  }

  addRequest(
    world,
    10022,
    new Input({ service_id: serviceAt(1), quantity: 3, remark: '想找会报点的' }),
  )
  addRequest(world, 10023, new Input({ service_id: serviceAt(8), quantity: 1, companion_type: 2 }))
}

type Movement = [code: 'zs' | 'ml', amount: number, action: string, remark?: string]

const movements: Movement[] = [
  ['zs', 300, '钻石充值'],
  ['zs', -84, '下单', '群星峡谷 · 技术上分'],
  ['zs', -66, '赠送礼物', '玫瑰花束'],
  ['ml', 168, '订单结算', '群星峡谷 · 技术上分'],
]

function addWallets(world: World) {
  for (const [uid, account] of world.accounts) {
    // Chosen before any balance changes. The zs movements add up to 150 and the ml one to 168, so
    // a balance above 300 stays positive when they're taken off.
    const past = movements.filter(([code]) => account[code] > 300)
    // The balances stand at the end of these movements.
    for (const [code, amount] of past) account[code] -= amount
    for (const movement of past) book(account, ...movement)
    // Dates the whole log, not just what was booked here: entry 0 becomes 400 minutes old, entry 1
    // 800, so the newest is expected first.
    for (const [place, entry] of account.wallet_log.entries()) {
      entry.created_at = beijingTime(-(place + 1) * 400)
    }

    account.photos = [1, 2, 3, 4].map((place) => ({
      id: ++world.lastId,
      url: `${world.origin}/images/scene/photo-${uid}-${place}.png`,
      audit_status: place === 4 ? 1 : 2,
      audit_error: '',
    }))
  }

  const customer = world.accounts.get(10001)
  if (!customer) return
  const card = { user_card_id: 9001, card_id: 11, balance: 5000, logs: [] }
  bookOnCard(world, card, -740, '下单')
  customer.store_cards = [card]
}

type NoticeRow = [
  type: string,
  title: string,
  content: string,
  jump: string,
  id?: string,
  role?: string,
]

const noticeRows: NoticeRow[] = [
  ['system', '欢迎来到澄野', '完善个人资料，让大神更懂你的口味。', 'none'],
  ['activity', '邀请有礼', '邀请好友注册并下单，双方各得五十颗钻石。', 'url'],
  ['club', '云屿电竞发布了新公告', '周末双倍积分，点击查看详情。', 'club', '1'],
  ['order', '订单状态更新', '你的订单有新的进展，点击查看。', 'talent_order', '', 'user'],
]

function addNotifications(world: World) {
  for (const uid of [10001, 10002, 10003, 10004, 10005, 10006]) {
    // Later rows are younger, from 760 minutes down to 190, and unshift puts each before the last,
    // so a person's newest notice comes first.
    for (const [place, row] of noticeRows.entries()) {
      const [type, title, content, jump_type, jump_id = '', role = ''] = row
      world.notifications.unshift({
        id: ++world.lastId,
        uid,
        type,
        title,
        content,
        is_read: place < 2 ? 1 : 0,
        created_at: beijingTime(-(noticeRows.length - place) * 190),
        jump_type,
        jump_id: jump_type === 'url' ? `${world.origin}/pages/activity` : jump_id,
        role,
        extra: {},
      } satisfies Notification)
    }
  }
}
