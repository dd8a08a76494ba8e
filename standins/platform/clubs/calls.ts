/*
 * Answers the calls about finding, following and asking about clubs. Clubs go out through clubFor,
 * which adds the caller's own follow mark, so the same club can look different to two users.
 * Lookups by id rely on clubOf to refuse unknown clubs.
 */
import type { Calls } from '../api/call'
import { briefOf } from '../people/views'
import type { Account } from '../world'
import type { Club } from './records'
import { clubOf } from './rules'

/** A club as lists and its page show it. */
const clubFor = (account: Account, club: Club) => {
  // Staff and games are taken out here so that they don't reach the client.
  const { staff, games, ...shown } = club
  return { ...shown, is_follow: account.followed_clubs.has(club.id) ? 1 : 0 }
}

export const clubCalls: Calls = {
  'GET /club/index': ({ world, input, account }) => {
    // An id wins over the search and returns a single club instead of a page.
    if (input.has('id')) return clubFor(account, clubOf(world, input.number('id')))
    const keywords = input.text('keywords')
    const game = input.number('category_id')
    // Names match on a part, custom ids just as a whole. Empty keywords fit every name, and game 0
    // means any game.
    const found = [...world.clubs.values()].filter(
      ({ name, custom_id, games }) =>
        (name.includes(keywords) || custom_id === keywords) && (!game || games.includes(game)),
    )
    return input.page(found.map((club) => clubFor(account, club)))
  },

  'GET /club/recommend': ({ world, account }) => ({
    list: [...world.clubs.values()]
      .filter(({ recommended }) => recommended)
      .map((club) => clubFor(account, club)),
  }),

  'GET /club/follow': ({ world, account, input }) =>
    input.page([...account.followed_clubs].map((id) => clubFor(account, clubOf(world, id)))),

  'POST /club/follow': ({ world, account, input }) => {
    const club = clubOf(world, input.number('club_id'))
    // The call is a switch: delete says whether the club was followed, so a second call undoes the
    // first. Set and count must change together.
    if (account.followed_clubs.delete(club.id)) club.follow_count--
    else {
      account.followed_clubs.add(club.id)
      club.follow_count++
    }
  },

  'GET /club/customerServiceList': ({ world, input }) =>
    clubOf(world, input.number('club_id'))
      .staff.filter(({ role }) => role === 4)
      .map(({ uid, work_no }) => ({ ...briefOf(world, uid), id: uid, work_no })),

  'GET /club/orderNotice': ({ world, input }) => ({
    order_notice: clubOf(world, input.number('club_id')).order_notice,
  }),
}
