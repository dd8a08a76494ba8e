export const initialRanks = () => ({
  /** Off while the boards are being repaired. */
  ranking_enabled: true,
})

/** Part of an account. */
export const initialRankMode = () => ({
  /** 0 takes part under the own name, 1 without it, 2 not at all. */
  rank_mode: 0,
  /** As the boards have it: a new mode waits for the next count. */
  counted_rank_mode: 0,
})
