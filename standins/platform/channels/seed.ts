import { beijingTime } from '../clock'
import type { Room } from '../rooms/records'
import { addRoom } from '../rooms/rules'
import { clubTalents } from '../talents/people'
import type { World } from '../world'

interface ChannelRow extends Partial<Pick<Room, 'password' | 'voice_mode' | 'announcement'>> {
  name: string
  /** How many talents are there already, and how many of them sit. */
  visitors?: number
  seated?: number
  /** The channel was made, its room wasn't. */
  isUnfinished?: boolean
}

/** Every club has these; the channels of the first group are text channels. */
const groups: [name: string, channels: ChannelRow[]][] = [
  [
    '大厅',
    [
      {
        name: '接待大厅',
        announcement:
          '欢迎来到接待大厅！第一次来的朋友先看看置顶的点单指南，有任何问题直接 @客服，早九点到凌晨两点都在。\n\n请文明交流，不要在公屏留下联系方式。',
      },
      { name: '点单处' },
    ],
  ],
  ['开黑房', [{ name: '开黑一号' }, { name: '开黑二号' }, { name: '双排小屋' }]],
  ['贵宾间', [{ name: '星港包间', password: '8888' }]],
]

/** And these only the first, where developers look around. */
const busyGroups: typeof groups = [
  [
    '休闲放松',
    [
      {
        name: '深夜树洞',
        visitors: 9,
        seated: 7,
        announcement: '今晚九点冰湖杯选拔赛，报名的小伙伴提前十分钟进房试麦，语音请保持安静。',
      },
      { name: '周五歌会', voice_mode: 'host', visitors: 24, seated: 3 },
      { name: '王者集训房（教练带队，仅限已报名学员）', password: '8888', visitors: 3, seated: 3 },
      { name: '装修中的小剧场', isUnfinished: true },
    ],
  ],
  ['活动筹备', []],
]

export function addChannels(world: World) {
  const talents = clubTalents.map(({ uid }) => uid)
  for (const { id: club_id } of world.clubs.values()) {
    let number = club_id * 100
    const rows = club_id === 1 ? [...groups, ...busyGroups] : groups
    for (const [sort, [name, channels]] of rows.entries()) {
      const type = sort === 0 ? 1 : 2
      world.channelGroups.push({
        id: club_id * 10 + sort,
        club_id,
        name,
        sort,
        channels: channels.map((channel, place) => {
          const id = ++number
          const { name, isUnfinished, visitors = 0, seated, ...details } = channel
          const crowd = crowdOf(talents.splice(0, visitors), seated, details.voice_mode)
          if (!isUnfinished) {
            addRoom(world, { room_id: id, room_name: name, club_id, ...details, ...crowd })
          }
          return {
            id,
            name,
            type,
            is_private: details.password ? 1 : 0,
            is_default: type === 1 && place === 0 ? 1 : 0,
            max_count: type === 1 ? 500 : 20 + visitors,
            sort: place,
            room_id: isUnfinished ? 0 : id,
          }
        }),
      })
    }
  }
}

/** Where a host decides, two of those who don't sit ask for a seat. */
const crowdOf = (uids: number[], seated = 0, mode: Room['voice_mode'] = 'free') => ({
  members: new Map(uids.map((uid) => [uid, beijingTime(-20)])),
  seats: uids.slice(0, seated),
  queue: mode === 'host' ? uids.slice(seated, seated + 2) : [],
})
