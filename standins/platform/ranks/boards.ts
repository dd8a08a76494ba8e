/*
 * Lists the boards of the platform and of clubs, each with its texts, its periods and a function
 * that scores a user. The functions share one signature and read totals from the world, and only
 * `orders` looks at the game. Cutting a total down to a day or a week, sorting and leaving users
 * out is up to the caller.
 */
import { vipOf } from '../people/levels'
import type { User } from '../people/records'
import { accountOf } from '../people/rules'
import type { World } from '../world'

type Score = (world: World, user: User, game: number) => number

/** What a user has done in all, in the unit of the board. */
const spent: Score = (world, user) => vipOf(world, user)?.exp ?? 0

const gifts: Score = (world, { uid }) => {
  const { received_gifts } = accountOf(world, uid)
  // Goes through the catalogue, so a received gift that is no longer in it counts for nothing. A
  // gift at 10 received three times adds 30.
  const worth = world.gifts.map(
    ({ gift_catalog_id, price }) => price * (received_gifts.get(gift_catalog_id) ?? 0),
  )
  return worth.reduce((sum, value) => sum + value, 0)
}

const orders: Score = (world, { uid }, game) => {
  const talent = world.talents.get(uid)
  // Game 0 stands for all games and takes the talent's own total. Whoever isn't a talent scores 0
  // with or without a game.
  if (!talent || !game) return talent?.order_count ?? 0
  // With a game, only the skills whose service belongs to it are added up; a service the world
  // doesn't know matches no game.
  return talent.skills
    .filter(({ service_id }) => world.services.get(service_id)?.game_id === game)
    .reduce((sum, { order_count }) => sum + order_count, 0)
}

/**
 * Counts the orders of all games, whatever game was asked for: 500 orders at a rate of 100 give
 * 200. The result may be a fraction.
 */
const praise: Score = (world, user) =>
  (orders(world, user, 0) * (world.talents.get(user.uid)?.good_rate ?? 0)) / 250

interface Board {
  board: string
  label: string
  periods: ('day' | 'week')[]
  /** By what it ranks, as its description says it. */
  by: string
  unit: string
  score: Score
  supports_game_filter?: boolean
  show_score?: boolean
}

/**
 * Within a scope a board's name must be unique, as a ranking takes the first match; the same name
 * may stand in both scopes.
 */
export const boards: Record<'platform' | 'club', Board[]> = {
  platform: [
    {
      ...{ board: 'tycoon', label: '神豪榜', periods: ['day', 'week'] },
      ...{ by: '消费的钻石', unit: '钻石', score: spent, show_score: false },
    },
    {
      ...{ board: 'charm', label: '魅力榜', periods: ['day', 'week'] },
      ...{ by: '收到的礼物价值', unit: '魅力', score: gifts },
    },
    {
      ...{ board: 'accept', label: '接单榜', periods: ['week'] },
      ...{ by: '完成的订单数', unit: '单', score: orders, supports_game_filter: true },
    },
    {
      ...{ board: 'good', label: '好评榜', periods: ['week'] },
      ...{ by: '收到的好评数', unit: '条', score: praise },
    },
    {
      ...{ board: 'active', label: '活跃榜', periods: ['week'] },
      ...{ by: '在线与互动的活跃值', unit: '活跃', score: (_, { level }) => level ** 2 },
    },
    {
      ...{ board: 'flow', label: '流水榜', periods: ['day', 'week'], show_score: false },
      ...{ by: '完成的订单金额', unit: '钻石', score: orders, supports_game_filter: true },
    },
  ],
  club: [
    {
      ...{ board: 'accept', label: '接单榜', periods: ['day'] },
      ...{ by: '完成的订单数', unit: '单', score: orders },
    },
    {
      ...{ board: 'tycoon', label: '豪气榜', periods: ['day'] },
      ...{ by: '消费的钻石', unit: '钻石', score: spent, show_score: false },
    },
    {
      ...{ board: 'popular', label: '人气榜', periods: ['day'] },
      ...{ by: '收到的礼物价值', unit: '人气', score: gifts },
    },
  ],
}
