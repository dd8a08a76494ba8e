/*
 * Seeds the private chats, the club group chats and the platform's notices. Scripted chats go
 * through addLines, which also marks them read for whoever writes; notices are added directly and
 * so stay unread. Groups and people have to be in the world beforehand, since members are added to
 * existing groups and notices are written for the accounts found there.
 */
import { readyAccounts } from '../people/seed'
import type { World } from '../world'
import { addMessage } from './conversations'
import { addLines, emoji, type Line, photo, smallTalk, sticker, text, voice } from './lines'

/**
 * Small talk has to end before the first scripted line: 34 lines from 5000 minutes reach down to
 * 4010, well ahead of 1510.
 */
const privateChats = (world: World): { between: [number, number]; lines: Line[] }[] => [
  {
    between: [10001, 10002],
    lines: [
      ...smallTalk(34, 5000, [10001, 10002]),
      [1510, 10002, '今天那把逆风翻盘太帅了，我截图了'],
      [1509, 10002, photo(world, 'review-map')],
      [1505, 10001, '哈哈哈收藏了，辅助给得好'],
      [1500, 10002, voice(world, 12)],
      [1498, 10001, '最后一局打完就睡[1f634]', 4],
      [190, 10002, '老板晚上好，今天还打排位吗？'],
      [182, 10001, '打！八点半左右上线'],
      [181, 10002, '收到，我先热热手'],
      [180, 10001, emoji('received')],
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
    between: [10001, 10012],
    lines: [
      [4400, 10001, '猜拳，输的请奶茶'],
      [4399, 10012, sticker('[rps-paper]')],
      [4398, 10001, sticker('[rps-rock]')],
      [4396, 10012, '承让承让'],
    ],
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

const groupChats = (world: World): Record<string, Line[]> => ({
  'club-chat-1': [
    ...smallTalk(20, 4000, [10003, 10012, 10014]),
    [95, 10005, '周六晚上八点内部赛，来的扣 1'],
    [93, 10012, '1'],
    [92, 10003, '1，给我留个辅助位', 2],
    [60, 10002, photo(world, 'lake-map')],
    [40, 10001, '周六我也来，求大佬带'],
    [32, 10002, text('@林间小鹿 上次的复盘图还在吗？发群里看看', 10001)],
    [14, 10014, '有没有人现在开一把，缺个打野'],
  ],
  'club-chat-3': [
    [300, 10019, '新来的朋友先看群公告哦[1f44b]'],
    [280, 10001, '好的老板'],
    [130, 10003, '今晚战术复盘，九点开麦'],
  ],
})

type NoticeLine = [from: string, minutesAgo: number, text: string]

/** The platform's notices come from one account that is known under several ids. */
const oldNotices: NoticeLine[] = [
  ['system_notice', 4000, '实名认证已通过。'],
  ['9000002', 9000, '欢迎来到这里，祝您玩得开心。'],
]

/** Whoever hasn't read a notice has been written to about it. */
function addNoticesOf(world: World, uid: number) {
  // Sorted by falling age, so the oldest notice is added first and gets the lowest sequence.
  const unread = world.notifications
    .filter((notice) => notice.uid === uid && notice.is_read === 0)
    .map(({ title, created_at }): NoticeLine => {
      // The stored time names no zone, so +08:00 is appended; without it the age would shift with
      // the time zone of the machine.
      const age = Date.now() - Date.parse(`${created_at}+08:00`)
      return ['t_9000002', Math.round(age / 60_000), title]
    })
    .sort(([, one], [, other]) => other - one)
  // The two old notices need no sorting among the others: their sender ids differ from each other
  // and from t_9000002, so each starts a thread of its own.
  for (const [from, minutesAgo, words] of [...oldNotices, ...unread]) {
    addMessage(world, from, { conversationType: 'C2C', to: `t_${uid}`, ...text(words) }, minutesAgo)
  }
}

export function addMessages(world: World) {
  for (const { between, lines } of privateChats(world)) {
    addLines(world, lines, (from) => {
      // Each pair names both people, so the one who isn't writing is the receiver.
      const peer = between.find((uid) => uid !== from)
      return { conversationType: 'C2C', to: `t_${peer}` }
    })
  }
  for (const [to, lines] of Object.entries(groupChats(world))) {
    // Whoever speaks in a group is made a member of it. The set takes repeated speakers without
    // harm, and a group that doesn't exist is passed over.
    for (const [, from] of lines) world.groups.get(to)?.members.add(from)
    addLines(world, lines, () => ({ conversationType: 'GROUP', to }))
  }
  for (const { uid } of readyAccounts(world)) addNoticesOf(world, uid)
}
