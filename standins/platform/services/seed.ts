/*
 * Turns a small table of games into the world's games and into one service for each club, game,
 * mode, level and offer. `addGames` has to run first, then the clubs must be there with their
 * lists of game ids, and `addServices` combines the two. A game's id is its place in `gameRows`
 * plus one, which is how `addServices` finds the row again, so the rows and the ids must stay in
 * step.
 */
import type { World } from '../world'

interface GameRow {
  name: string
  emblem: string
  modes: string[]
  /** Names with the price of a unit. */
  levels: [name: string, price: number][]
}

const gameRows: GameRow[] = [
  {
    name: '群星峡谷',
    emblem: 'sword',
    modes: ['排位赛', '娱乐模式'],
    levels: [
      ['星钻以下', 28],
      ['星耀', 42],
      ['王冠', 68],
    ],
  },
  {
    name: '荒野猎场',
    emblem: 'target',
    modes: ['四人小队', '双人组队'],
    levels: [
      ['青铜至黄金', 30],
      ['铂金以上', 48],
    ],
  },
  {
    name: '霓虹枪线',
    emblem: 'bolt',
    modes: ['竞技模式'],
    levels: [
      ['新兵', 32],
      ['精英', 58],
    ],
  },
  { name: '云上棋局', emblem: 'crown', modes: ['标准对局'], levels: [['不限段位', 25]] },
  { name: '深海列车', emblem: 'wave', modes: ['剧情陪伴'], levels: [['不限进度', 35]] },
]

/** [name, share of the level's price, 1 a round or 2 an hour] */
const offers: [name: string, share: number, priceType: number][] = [
  ['技术上分', 1, 1],
  ['娱乐陪玩', 0.8, 2],
]

/**
 * For the first game this gives "/images/emblem/sword-game.svg" below the origin.
 */
const emblemOf = ({ origin }: World, name: string) => `${origin}/images/emblem/${name}.svg`

export function addGames(world: World) {
  world.games = gameRows.map(({ name, emblem }, place) => ({
    id: place + 1,
    name,
    icon: emblemOf(world, `${emblem}-game`),
  }))
}

/** What the clubs sell; the service's number begins with that of its club. */
export function addServices(world: World) {
  for (const club of world.clubs.values()) {
    for (const game of world.games.filter(({ id }) => club.games.includes(id))) {
      const { modes, levels } = gameRows[game.id - 1] as GameRow
      // Club 1 and game 1 start at 1100; two modes, three levels and two offers make twelve
      // services, 1100 to 1111. A game has room for 100 numbers and a club for game ids up to 9
      // before they run into the next.
      let number = club.id * 1000 + game.id * 100
      for (const [modePlace, mode_name] of modes.entries()) {
        for (const [levelPlace, [level_name, price]] of levels.entries()) {
          for (const [name, share, price_type] of offers) {
            const id = number++
            // In game 1, the second mode's third level gets `level_id` 112. `levelWeightOf` reads
            // the last digit as the rank, so levels must be listed from low to high, ten at most.
            // Prices are rounded to whole units: 28 at a share of 0.8 becomes 22.
            world.services.set(id, {
              id,
              club_id: club.id,
              game_id: game.id,
              game_name: game.name,
              game_icon: game.icon,
              mode_id: game.id * 10 + modePlace,
              mode_name,
              level_id: game.id * 100 + modePlace * 10 + levelPlace,
              level_name,
              name,
              price: Math.round(price * share),
              price_type,
            })
          }
        }
      }
    }
  }
}
