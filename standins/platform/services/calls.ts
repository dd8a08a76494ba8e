/*
 * Answers two questions about what a club sells, both from the flat list that `servicesOf` picks
 * out of the world. For the order filters, `orderFilters` folds the list into a tree of games,
 * modes, levels and offers. For the prices, the list is grouped by game and `priceTable` turns
 * each group into an HTML table; club 1 gets picture entries around these tables. Nothing is
 * stored, so each call shows the services as they are at that moment.
 */
import type { Calls } from '../api/call'
import { groupBy } from '../api/groupBy'
import { beijingTime } from '../clock'
import type { World } from '../world'
import type { Service } from './records'

export const serviceCalls: Calls = {
  'GET /club/orderFilters': ({ world, input }) => ({
    games: orderFilters(servicesOf(world, input.number('club_id'))),
  }),

  'GET /club/prices': ({ world, input }) => {
    const services = servicesOf(world, input.number('club_id'))
    const listed = groupBy(services, ({ game_id }) => game_id).map((offers) => ({
      id: offers[0].game_id,
      title: offers[0].game_name,
      created_at: beijingTime(-3000).slice(0, 16),
      images: [] as PricePicture[],
      content: priceTable(offers),
    }))
    // The first club draws its prices, and hasn't come to all of them.
    if (input.number('club_id') !== 1) return listed
    // The ids 901 and 902 keep clear of the listed entries, which use the game's id, 1 to 5 in the
    // seeded world.
    const drawn = {
      id: 901,
      title: '全部价目图',
      created_at: '',
      images: pictures(world),
      content: '',
    }
    return [drawn, ...listed, { ...drawn, id: 902, title: '冰湖杯陪练专场', images: [] }]
  },
}

interface PricePicture {
  url: string
  thumb: string
  title: string
}

/**
 * The keys become file names below "/images/price/", the values the titles shown with them.
 */
const sheets = {
  ranked: '排位价目',
  summit: '巅峰赛价目',
  team: '车队价目',
  lessons: '教学价目',
  festival: '',
}

const pictures = ({ origin }: World): PricePicture[] =>
  Object.entries(sheets).map(([name, title]) => ({
    url: `${origin}/images/price/${name}.svg`,
    thumb: '',
    title,
  }))

const servicesOf = ({ services }: World, clubId: number) =>
  [...services.values()].filter(({ club_id }) => club_id === clubId)

/** Games, their modes, the levels of a mode and the services of a level. */
function orderFilters(services: Service[]) {
  // Builds one level of the tree. `part` picks the fields, so 'mode' reads `mode_id` and
  // `mode_name`, and `childrenOf` gets only the rows of its group. A group's name comes from its
  // first row, so rows with one id must agree on the name.
  const branch = (
    rows: Service[],
    part: 'game' | 'mode' | 'level',
    childrenOf: (rows: Service[]) => unknown[],
  ) =>
    groupBy(rows, (row) => row[`${part}_id`]).map((group) => ({
      id: group[0][`${part}_id`],
      name: group[0][`${part}_name`],
      icon: part === 'game' ? group[0].game_icon : undefined,
      child: childrenOf(group),
    }))
  return branch(services, 'game', (rows) =>
    branch(rows, 'mode', (rows) => branch(rows, 'level', (rows) => rows.map(offerOf))),
  )
}

/**
 * A companion's id equals its head count, 1 to 3, while the gender ids are positions from 0, with
 * 0 for no preference.
 */
const offerOf = ({ id, name, price, price_type }: Service) => ({
  id,
  service_id: id,
  name,
  price,
  price_type,
  companion: ['单陪', '双陪', '三陪'].map((name, place) => ({
    id: place + 1,
    name,
    count: place + 1,
  })),
  gender: ['不限', '男陪', '女陪'].map((name, id) => ({ id, name })),
})

function priceTable(offers: Service[]) {
  const rows = offers.map(
    ({ mode_name, level_name, name, price, price_type }) =>
      `<tr><td>${mode_name}</td><td>${level_name}</td><td>${name}</td><td>${price} 钻石/${price_type === 2 ? '小时' : '局'}</td></tr>`,
  )
  return `<table><tr><th>模式</th><th>段位</th><th>服务</th><th>价格</th></tr>${rows.join('')}</table>`
}
