/*
 * Answers the requests about rankings and stores how a user wants to appear in them. Both rankings
 * come from the same function and differ in their scope and in who takes part.
 */
import { type Calls, open } from '../api/call'
import { accountOf } from '../people/rules'
import { configOf, rankingOf } from './views'

export const rankCalls: Calls = {
  'GET /rank/config': open(({ world: { ranking_enabled } }) => ({
    ranking_enabled,
    platform: configOf('platform'),
    club: configOf('club'),
  })),

  'GET /rank/platform': ({ world, input, user }) =>
    rankingOf(world, 'platform', input, { viewer: user, takesPart: () => true }),

  /** A club ranks those who work for it and those who follow it. */
  'GET /rank/club': ({ world, input, user }) => {
    const club = input.number('club_id')
    return rankingOf(world, 'club', input, {
      viewer: user,
      takesPart: ({ uid, club_id }) =>
        club_id === club || accountOf(world, uid).followed_clubs.has(club),
    })
  },

  'POST /user/setRankMode': ({ input, account }) => {
    // The boards read `counted_rank_mode`, so this shows only after `countRanks` has copied it.
    account.rank_mode = input.number('mode')
  },
}
