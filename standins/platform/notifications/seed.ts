/*
 * Gives each ready account a history of notices: fixed rows that are the same for all, then some
 * derived from its recent orders, then one gift. Since addNotification puts each at the front, the
 * order of these calls decides the order of the list, whatever created_at says. Orders, gifts and
 * accounts must therefore be in the world before this runs.
 */
import { beijingTime } from '../clock'
import { readyAccounts } from '../people/seed'
import { briefOf } from '../people/views'
import { serviceOf } from '../services/rules'
import type { World } from '../world'
import { addNotification } from './rules'

/**
 * In minutes, the unit in which the rows and beijingTime count.
 */
const day = 24 * 60

type Row = [minutesAgo: number, type: string, title: string, content: string, ...jump: string[]]

/** What everybody was told; oldest first. */
const rowsOf = ({ origin }: World): Row[] => {
  const activity = `${origin}/pages/activity`
  return [
    [40 * day, 'system', '欢迎来到澄野', '完善个人资料，让大神更懂你的口味。'],
    [33 * day, 'system', '实名认证通过', '您的实名认证已通过，现在可以发布语音签名和申请提现。'],
    [26 * day, 'activity', '邀请有礼', '邀请好友注册并下单，双方各得五十颗钻石。', 'url', activity],
    [
      19 * day,
      'lottery_win',
      '',
      '恭喜您在月光转盘中抽中星愿瓶 × 1。',
      'lottery',
      `{"link": "${activity}"}`,
    ],
    [12 * day, 'system', '登录提醒', '您的账号在新设备上登录，如非本人操作请尽快修改密码。'],
    [9 * day, 'operate', '荣誉榜已结算', '看看谁是第一名。', 'native', '{"url": "app://rank",}'],
    [
      6 * day,
      'operate',
      '冰湖杯冬季选拔赛',
      '报名截止到本周日 22:00，每队五人，可带一名替补。冠军队伍每人可得一张云屿周年卡。',
      'h5',
      `{"url": "${activity}"}`,
    ],
    [4 * day, 'club', '俱乐部发布了新公告', '周末双倍积分，点击查看详情。', 'club', '1'],
    [
      day,
      'club',
      '群聊有新活动',
      '周六晚上八点内部赛，来群里报名。',
      'group_chat',
      '{"group_chat_id": 1, "club_id": 1,}',
    ],
  ]
}

export function addNotifications(world: World) {
  for (const { uid } of readyAccounts(world)) {
    for (const [minutesAgo, type, title, content, jump_type, jump_id] of rowsOf(world)) {
      const news = { uid, type, title, content, jump_type, jump_id }
      // Of the notices added here, only those of orders and gifts can count as unread.
      addNotification(world, { ...news, is_read: 1, created_at: beijingTime(-minutesAgo) })
    }
    addOrderNews(world, uid)
    addGiftNews(world, uid)
  }
}

/**
 * An order that is done gives a read notice that leads to the order; one still running gives an
 * unread notice that leads to its room, so room 7 and order LM9 make the target 7:LM9.
 */
function addOrderNews(world: World, uid: number) {
  const yesterday = beijingTime(-day)
  for (const order of world.orders.values()) {
    const { order_no, service_id, pay_price, room_id, status } = order
    const isOver = status === 3
    // Times compare as strings. An order that nobody has accepted has an empty accept_time, which
    // sorts before any date, so it is skipped like those accepted more than a day ago.
    if (![order.uid, ...order.talent_uids].includes(uid) || order.accept_time < yesterday) continue
    addNotification(world, {
      uid,
      type: 'order',
      title: isOver ? '订单已完成' : '订单房已开',
      content: '',
      is_read: isOver ? 1 : 0,
      created_at: isOver ? order.finish_time : order.accept_time,
      jump_type: isOver ? 'talent_order' : 'voice_room',
      jump_id: isOver ? order_no : `${room_id}:${order_no}`,
      role: order.uid === uid ? 'user' : 'talent',
      extra: {
        order_no,
        status: isOver ? '已完成' : '服务中',
        amount: `${pay_price} 钻石`,
        game: serviceOf(world, service_id).game_name,
      },
    })
  }
}

function addGiftNews(world: World, uid: number) {
  const gift = world.gifts.find(({ name }) => name === '星愿瓶')
  // Account 10002 gets the gift from 10001 and everybody else gets it from 10002, so nobody is
  // their own sender.
  const sender = briefOf(world, uid === 10_002 ? 10_001 : 10_002)
  addNotification(world, {
    uid,
    title: '收到礼物',
    content: `${sender.nickname} 送给您 星愿瓶 × 6`,
    created_at: beijingTime(-20),
    jump_type: 'gift',
    jump_id: JSON.stringify({ gift, sender, receiver: briefOf(world, uid), quantity: 6 }),
  })
}
