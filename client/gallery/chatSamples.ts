import type {
  ChatMessage,
  FeedItem,
  MessageContent,
  MessageQuote,
  RoomMemberView,
} from '@/client/im/model/chatTypes'
import { bean, mia, north, owl, picture, wind } from './samples'

const chatter = (uid: number, person: typeof mia, more?: Partial<RoomMemberView>) => ({
  ...person,
  id: `t_${uid}`,
  uid,
  role: '成员',
  avatar: person.avatar ?? '',
  presence: 'online' as const,
  ...more,
})

export const chatters = {
  bean: chatter(1, bean),
  owl: chatter(2, owl, { chatBubbleId: 'bubble-dusk' }),
  north: chatter(3, north),
  mia: chatter(4, mia, { isDev: true }),
  wind: chatter(5, wind),
  me: chatter(9, { ...north, name: '林间小鹿', memberLevel: 12 }, { chatBubbleId: 'bubble-mint' }),
}
export type Chatter = keyof typeof chatters

const hour = new Date(2027, 0, 1, 21).getTime()
let said = 0

/** Each thing said is half a minute later than the one before. */
export function say(
  who: Chatter,
  content: string | MessageContent,
  more: Partial<ChatMessage> = {},
): FeedItem {
  const id = `said-${++said}`
  const timestamp = hour + said * 30_000
  const message: ChatMessage = {
    id,
    member: chatters[who],
    timestamp,
    content: typeof content === 'string' ? { type: 'text', text: content } : content,
    ...more,
  }
  return { type: 'message', id, message }
}

const note = (text: string, tone: 'join' | 'system' | 'notice', who?: Chatter): FeedItem => ({
  type: 'notice',
  id: `note-${++said}`,
  tone,
  text,
  member: who && chatters[who],
})

const gift = (
  from: string,
  to: string,
  name: string,
  icon: string,
  quantity: number,
): FeedItem => ({
  type: 'gift',
  id: `gift-${++said}`,
  gift: {
    gift: { gift_catalog_id: 1, name, icon: picture(`gift/${icon}`) },
    sender: { nickname: from },
    receiver: { nickname: to },
    quantity,
  },
})

const quote = (user: string, text: string, more?: Partial<MessageQuote>): MessageQuote => ({
  id: 'gone',
  uid: 't_1',
  user,
  text,
  type: 'text',
  ...more,
})

const photo = (name: string, width?: number, height?: number): MessageContent => ({
  type: 'image',
  url: picture(`scene/${name}`),
  width,
  height,
  alt: '图片消息',
})
const film: MessageContent = {
  type: 'video',
  url: '/missing.mp4',
  coverUrl: picture('scene/lake-video'),
  duration: 48,
}
const nobody = '\u00a0'

/** Everything that can be seen in a chat. */
export const sampleChat = (): FeedItem[] => [
  note('', 'join', 'wind'),
  say('bean', '今天那把逆风翻盘太帅了，我截图了'),
  say('bean', photo('wave-match', 960, 600)),
  say('me', '哈哈哈收藏了😂，辅助给得好👍🏻 [2764]'),
  gift(chatters.me.name, chatters.bean.name, '星愿瓶', 'bottle', 6),
  say('bean', { type: 'audio', url: '/sounds/message-1.mp3', duration: 12, label: '语音消息' }),
  say('bean', {
    type: 'card',
    title: '王者峡谷 · 星耀双排',
    description: '糖豆不甜 邀请你进入订单房间「王者峡谷 · 星耀双排」',
    actionLabel: '进入房间',
    action: { kind: 'order_room_invite', roomId: 8, orderNo: '2027010100086' },
  }),
  say('me', '最后一局打完就睡', { quote: quote('糖豆不甜', '今天那把逆风翻盘太帅了，我截图了') }),
  say('owl', '一个字也能穿上漂亮的气泡'),
  say('owl', '好'),
  say(
    'owl',
    `带上漂亮的气泡说一段很长的话：今晚九点冰湖杯选拔赛，报名的小伙伴提前十分钟进房试麦，语音请保持安静，打完一起复盘。@林间小鹿${nobody}来吗`,
    { atUserIds: ['t_9'] },
  ),
  say('me', '来！我先去倒杯水'),
  say('wind', '名字再长，也不会把时间挤走'),
  say('wind', { type: 'sticker', kind: 'dice', value: '6', animate: true }),
  say('mia', { type: 'sticker', kind: 'rps', value: 'paper', animate: false }),
  say('mia', film),
  say('mia', { type: 'video', url: '/missing.mp4' }),
  say('north', '看看这个', {
    quote: quote('糖豆不甜', '[视频]', {
      type: 'video',
      videoUrl: '/missing.mp4',
      coverUrl: picture('scene/lake-video'),
      videoDuration: 48,
    }),
  }),
  say('north', '还有这个', {
    quote: quote('晚风和一整个夏天', '[图片]', {
      type: 'image',
      imageUrl: picture('scene/wave-match'),
    }),
  }),
  say('north', '再听一遍', {
    quote: quote('夜航船长', '[语音]', {
      type: 'audio',
      audioUrl: '/sounds/message-1.mp3',
      audioDuration: 12_000,
    }),
  }),
  say('north', '六点！', {
    quote: quote('小满', '[表情]', { type: 'face', faceIndex: 1, faceData: '[dice-6]' }),
  }),
  say('north', {
    type: 'file',
    name: '冰湖杯选拔赛报名表（最终版）（真的最终版）.xlsx',
    size: 48_640,
  }),
  say('north', { type: 'location', title: '江城大学体育馆', address: '江城市南岸区学府路 1 号' }),
  say('wind', '撤回的话', { revoked: true }),
  say('wind', { type: 'image', url: '/images/missing.png', alt: '图片消息' }),
  say('wind', { type: 'unsupported' }),
  say('wind', { type: 'expired' }),
  note('管理员执行了消息清屏', 'system'),
  note('欢迎来到深夜开黑，文明聊天，开心游戏。', 'notice'),
  say(
    'wind',
    'https://cup.example/rules/2027/winter/selection?round=first&language=zh-CN&room=late-night',
  ),
  say('bean', '晚安，明天还是老时间？', {
    quote: quote(
      '晚风和一整个夏天',
      '名字再长😂，也不会把时间挤走，不过引用的话就得剪短一点才放得下',
    ),
  }),
]

const turns: ((number: number) => FeedItem)[] = [
  (number) => say('bean', `第 ${number} 句：还差一个打野，有没有能来的`),
  (number) => say('north', `第 ${number} 句：钻石以上就行😂，语音正常聊`),
  (number) => say('owl', `第 ${number} 句：我我我，五分钟到，先把手上这把打完再说，别急着开`),
  () => say('mia', photo('wave-match', 960, 600)),
  (number) => say('me', `第 ${number} 句：来`, { quote: quote('糖豆不甜', '还差一个打野') }),
  () => gift(chatters.owl.name, chatters.bean.name, '星愿瓶', 'bottle', 6),
  (number) =>
    say('wind', `第 ${number} 句：@林间小鹿${nobody}你要不要来打辅助？`, { atUserIds: ['t_9'] }),
  () =>
    say('bean', { type: 'audio', url: '/sounds/message-1.mp3', duration: 12, label: '语音消息' }),
  (number) => say('north', `第 ${number} 句：${'这一句有点长，'.repeat(12)}说完了`),
  () => note('', 'join', 'wind'),
]

/** A long evening: every tenth line is of one kind. */
export const sampleTalk = (count: number, start = 0): FeedItem[] =>
  Array.from({ length: count }, (_, index) => {
    const turn = turns[(start + index) % turns.length]
    return turn ? turn(start + index + 1) : note('', 'notice')
  })
