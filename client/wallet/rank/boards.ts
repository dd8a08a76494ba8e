import { defineStore } from 'pinia'
import { ref, shallowReactive } from 'vue'
import { getRankConfig } from './rankApi'
import type { RankBoardConfig, RankScope } from './records'

const giftsToCome = '礼物玩法即将上线，暂无榜单数据'

const tycoon: RankBoardConfig = {
  board: 'tycoon',
  label: '神豪榜',
  periods: ['day', 'week'],
  hidesScore: true,
}

/** What the boards are while the server names none. */
const builtIn: Record<RankScope, RankBoardConfig[]> = {
  platform: [
    tycoon,
    { board: 'charm', label: '魅力榜', periods: ['day', 'week'], emptyHint: giftsToCome },
    { board: 'accept', label: '接单榜', periods: ['week'], supportsGameFilter: true },
    { board: 'good', label: '好评榜', periods: ['week'] },
    { board: 'active', label: '活跃榜', periods: ['week'] },
    {
      board: 'flow',
      label: '流水榜',
      periods: ['day', 'week'],
      supportsGameFilter: true,
      hidesScore: true,
    },
  ],
  club: [
    { board: 'accept', label: '接单榜', periods: ['day'] },
    { board: 'tycoon', label: '豪气榜', periods: ['day'], hidesScore: true },
    { board: 'popular', label: '人气榜', periods: ['day'], emptyHint: giftsToCome },
  ],
}

/** Which boards there are, for every page that shows some. */
export const useRankBoards = defineStore('rankBoards', () => {
  const tables = shallowReactive({ ...builtIn })
  const enabled = ref(true)

  async function refresh(scope: RankScope): Promise<void> {
    const config = await getRankConfig(scope)
    tables[scope] = config[scope].length ? config[scope] : builtIn[scope]
    enabled.value = config.ranking_enabled
  }

  /** The first of the wanted boards that a scope has, else the scope's own first. */
  function boardOf(scope: RankScope, ...wanted: (string | undefined)[]): RankBoardConfig {
    const known = new Map(tables[scope].map((one) => [one.board, one]))
    const found = wanted.find((board) => board && known.has(board))
    return known.get(found ?? '') ?? tables[scope][0] ?? tycoon
  }

  return { tables, enabled, refresh, boardOf }
})
