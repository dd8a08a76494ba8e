import { addGroup } from '../messaging/conversations'
import type { World } from '../world'

type Row = [
  sign: string,
  name: string,
  emblem: string,
  intro: string,
  most: number,
  status?: number,
]

/** What the first club offers beside its customers' chat. */
const rows: Row[] = [
  ['night', '云屿 · 深夜车队', 'moon-a', '晚上九点以后开黑，缺人就喊。', 500],
  [
    'cup',
    '冰湖杯选拔赛报名与赛程通知（第三赛季）',
    'crown-a',
    '只发赛程和名单，聊天请去车队群。',
    500,
  ],
  ['songs', '唱歌点歌台', 'note-a', '每周五晚上轮流唱，听众也欢迎。', 200],
  ['photos', '云屿摄影角', 'mountain-a', '', 200],
  ['staff', '云屿达人内部群', 'house-a', '仅限签约达人。', 200, 2],
]

export function addGroupChats(world: World) {
  for (const { id, name, logo } of world.clubs.values()) {
    const intro = '约车队、聊战绩、抢福利，都在这里。'
    addGroupChat(world, id, `club-chat-${id}`, {
      id,
      name: `${name}老板群`,
      avatar: logo,
      intro,
      max_member: 500,
      status: 0,
    })
  }
  for (const [place, [sign, name, emblem, intro, max_member, status = 0]] of rows.entries()) {
    const avatar = `${world.origin}/images/emblem/${emblem}.svg`
    const chat = { id: 9100 + place, name, avatar, intro, max_member, status }
    addGroupChat(world, 1, `club-chat-1-${sign}`, chat)
  }
}

function addGroupChat(
  world: World,
  club_id: number,
  im_group_id: string,
  chat: Omit<World['groupChats'][number], 'club_id' | 'im_group_id'>,
) {
  const talents = [...world.users.values()].filter((user) => user.club_id === club_id)
  const members = new Set(talents.map(({ uid }) => uid))
  addGroup(world, { im_group_id, name: chat.name, avatar: chat.avatar, members, open: false })
  world.groupChats.push({ ...chat, club_id, im_group_id })
}
