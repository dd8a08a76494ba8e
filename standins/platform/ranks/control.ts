import type { World } from '../world'

export const rankControl = (world: World) => ({
  /** From a count on, the boards show everybody as they have chosen. */
  countRanks: () => {
    for (const account of world.accounts.values()) account.counted_rank_mode = account.rank_mode
  },
  enableRanking: ({ enabled }: { enabled: boolean }) => {
    world.ranking_enabled = enabled
  },
})
