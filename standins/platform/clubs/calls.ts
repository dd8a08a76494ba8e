import { type Calls, Refusal } from '../api/call'
import { briefOf } from '../people/views'
import type { Account, World } from '../world'
import type { Club, GroupChat } from './records'
import { clubOf } from './rules'

/** A club as lists and its page show it. */
const clubFor = (account: Account, club: Club) => {
  const { staff, notices, group_chats, games, ...shown } = club
  return { ...shown, is_follow: account.followed_clubs.has(club.id) ? 1 : 0 }
}

export const clubCalls: Calls = {
  'GET /club/index': ({ world, input, account }) => {
    if (input.has('id')) return clubFor(account, clubOf(world, input.number('id')))
    const keywords = input.text('keywords')
    const game = input.number('category_id')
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

  'GET /club/notices': ({ world, input }) => {
    const { notices } = clubOf(world, input.number('club_id'))
    if (input.has('id')) {
      const notice = notices.find(({ id }) => id === input.number('id'))
      if (!notice) throw new Refusal('公告不存在')
      return notice
    }
    const keywords = input.text('keywords')
    return input.page(notices.filter(({ title }) => title.includes(keywords)))
  },

  'GET /club/groupChats': ({ world, input }) =>
    input.page(clubOf(world, input.number('club_id')).group_chats.map(groupChatIn(world))),

  'GET /club/userGroupChats': ({ world, input, user }) => {
    const clubId = input.number('club_id')
    const chats = [...world.clubs.values()]
      .filter(({ id }) => !clubId || id === clubId)
      .flatMap(({ group_chats }) => group_chats)
      .filter(({ im_group_id }) => world.groups.get(im_group_id)?.members.has(user.uid))
    return input.page(chats.map(groupChatIn(world)))
  },

  'POST /club/groupChats': ({ world, input, user }) => {
    const chatId = input.number('group_chat_id')
    const chats = [...world.clubs.values()].flatMap(({ group_chats }) => group_chats)
    const chat = chats.find(({ id }) => id === chatId)
    if (!chat) throw new Refusal('群聊不存在')
    world.groups.get(chat.im_group_id)?.members.add(user.uid)
  },
}

const groupChatIn =
  ({ groups }: World) =>
  (chat: GroupChat) => ({
    ...chat,
    curr_member: groups.get(chat.im_group_id)?.members.size ?? 0,
  })
