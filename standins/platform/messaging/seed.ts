import { readyAccounts } from '../people/seed'
import type { World } from '../world'
import { addMessage, markRead } from './conversations'
import type { ConversationType } from './records'

type Line = [minutesAgo: number, from: number, text: string]

const privateChats: { between: [number, number]; lines: Line[] }[] = [
  {
    between: [10001, 10002],
    lines: [
      [190, 10002, '老板晚上好，今天还打排位吗？'],
      [182, 10001, '打！八点半左右上线'],
      [181, 10002, '收到，我先热热手'],
      [6, 10002, '我到啦，拉你进房间？'],
      [5, 10002, '不急，你慢慢来～'],
    ],
  },
  {
    between: [10001, 10003],
    lines: [
      [1500, 10001, '昨晚那局辅助太稳了'],
      [1496, 10003, '嘿嘿，下次还给你当挂件'],
      [1495, 10001, '一言为定'],
    ],
  },
  {
    between: [10001, 10004],
    lines: [[320, 10004, '您好，您的包间已经准备好了，随时可以过来。']],
  },
  {
    between: [10002, 10005],
    lines: [
      [2900, 10005, '这个月的榜单看了吗？'],
      [2890, 10002, '看了看了，请大家喝奶茶'],
      [60, 10005, '周末活动你来带一队'],
    ],
  },
]

const groupChats: Record<string, Line[]> = {
  'club-chat-1': [
    [95, 10005, '周六晚上八点内部赛，来的扣 1'],
    [93, 10012, '1'],
    [92, 10003, '1，给我留个辅助位'],
    [40, 10001, '周六我也来，求大佬带'],
    [14, 10014, '有没有人现在开一把，缺个打野'],
  ],
}

/** The platform's notices come from one account that is known under several ids. */
const notices: { from: string; lines: [minutesAgo: number, text: string][] }[] = [
  {
    from: 't_9000002',
    lines: [
      [700, '您的订单已完成，记得给大神一个评价。'],
      [30, '本周荣誉值已结算，快去看看您的排名。'],
    ],
  },
  { from: 'system_notice', lines: [[4000, '实名认证已通过。']] },
  { from: '9000002', lines: [[9000, '欢迎来到这里，祝您玩得开心。']] },
]

export function addMessages(world: World) {
  const write = (from: string, type: ConversationType, to: string, ago: number, text: string) => {
    const draft = { conversationType: type, to, type: 'TIMTextElem', payload: { text } }
    addMessage(world, from, draft, ago)
    // Who writes has read what stood there.
    markRead(world, from, type + to)
  }

  for (const { between, lines } of privateChats) {
    for (const [ago, from, text] of lines) {
      const to = between.find((uid) => uid !== from)
      write(`t_${from}`, 'C2C', `t_${to}`, ago, text)
    }
  }
  for (const [group, lines] of Object.entries(groupChats)) {
    for (const [ago, from, text] of lines) {
      world.groups.get(group)?.members.add(from)
      write(`t_${from}`, 'GROUP', group, ago, text)
    }
  }
  for (const { uid } of readyAccounts(world)) {
    for (const { from, lines } of notices) {
      for (const [ago, text] of lines) write(from, 'C2C', `t_${uid}`, ago, text)
    }
  }
}
