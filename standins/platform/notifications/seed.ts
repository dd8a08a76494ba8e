import { beijingTime } from '../clock'
import { readyAccounts } from '../people/seed'
import type { World } from '../world'
import { addNotification } from './rules'

type Row = [type: string, title: string, content: string, jump: string, id?: string, role?: string]

const rows: Row[] = [
  ['system', '欢迎来到澄野', '完善个人资料，让大神更懂你的口味。', 'none'],
  ['activity', '邀请有礼', '邀请好友注册并下单，双方各得五十颗钻石。', 'url'],
  ['club', '云屿电竞发布了新公告', '周末双倍积分，点击查看详情。', 'club', '1'],
  ['order', '订单状态更新', '你的订单有新的进展，点击查看。', 'talent_order', '', 'user'],
]

export function addNotifications(world: World) {
  for (const { uid } of readyAccounts(world)) {
    for (const [
      place,
      [type, title, content, jump_type, jump_id = '', role = ''],
    ] of rows.entries()) {
      addNotification(world, {
        uid,
        type,
        title,
        content,
        is_read: place < 2 ? 1 : 0,
        created_at: beijingTime(-(rows.length - place) * 190),
        jump_type,
        jump_id: jump_type === 'url' ? `${world.origin}/pages/activity` : jump_id,
        role,
      })
    }
  }
}
