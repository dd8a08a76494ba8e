import type { Calls } from '../api/call'
import { briefOf } from '../people/views'

const platformStaff = [10031, 10032, 10033]

export const homeCalls: Calls = {
  'GET /home/banner': ({ world: { origin } }) => {
    const banner = (name: string, title: string, jump_type_v2: string, jump_url = '') => ({
      cover: name && `${origin}/images/banner/${name}.svg`,
      title,
      jump_type_v2,
      jump_url,
    })
    return [
      banner('aurora-cup', '冰湖杯冬季选拔赛', ' H5 ', `${origin}/pages/activity`),
      banner('city-radio', '深夜电台陪伴周', 'native', 'activity'),
      banner('clouds-gift', '新朋友见面礼', 'out', `${origin}/pages/vip`),
      banner('neon-season', '霓虹枪线赛季冲刺', 'none'),
      banner('', '还没有画好', 'none'),
    ]
  },

  'GET /home/kingkong': ({ world: { origin } }) => {
    const shortcut = (id: number, picture: string, name: string, type: string, url: string) => ({
      id,
      name,
      image: `${origin}/images/tile/${picture}.svg`,
      jump_type: type,
      jump_url: url,
    })
    return {
      list: [
        shortcut(1, 'rank', '大神榜单', '', 'rank'),
        shortcut(2, 'welcome', '新人福利', 'h5', `${origin}/pages/vip`),
        shortcut(3, 'party', '周末派对', 'native', 'activity'),
      ],
    }
  },

  'GET /home/gameCategory': ({ world, input }) => {
    const club = world.clubs.get(input.number('club_id'))
    return world.games.filter(({ id }) => !club || club.games.includes(id))
  },

  'GET /home/feed': ({ world: { feed }, input }) => {
    const type = input.number('type')
    return input.page(feed.filter((row) => !type || row.type === type))
  },

  'GET /home/customerServiceList': ({ world }) =>
    platformStaff.map((uid, place) => ({
      ...briefOf(world, uid),
      id: place + 1,
      work_no: `P0${place + 1}`,
    })),
}
