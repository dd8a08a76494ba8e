/*
 * Answers the member calls about clubs: finding and following them, their notices, prices, reviews
 * and group chats, and the store cards a member buys from them. Handlers read and change the
 * shared world and the caller's account directly, so a change shows in the next call. Those that
 * write look up and check first and throw a Refusal before the first change, which keeps a refused
 * call from leaving half a purchase behind. Services are stored flat and are turned into filter
 * trees and price tables only when asked for. The club lookup, the review record and the staff
 * role are exported for use elsewhere.
 */
import { beijingTime } from '../clock'
import type { Club, Service } from '../records/clubs'
import type { Account, User } from '../records/people'
import { book, bookOnCard, storeCardOf } from '../wallet'
import type { World } from '../world'
import { type MemberCalls, Refusal } from './call'
import { groupBy } from './groupBy'
import { accountOf, appearanceOf, briefOf } from './people'

/**
 * Turns an unknown id into a Refusal, so the handlers can use the result without a check of their
 * own.
 */
export function clubOf({ clubs }: World, id: number) {
  const club = clubs.get(id)
  if (!club) throw new Refusal('俱乐部不存在')
  return club
}

/** A club as lists and its page show it. */
const clubFor = (account: Account, club: Club) => {
  // The names listed here are left out of the answer and everything else goes out. A field newly
  // added to Club therefore reaches the lists by itself unless it is named here too.
  const { staff, channel_groups, notices, store_cards, group_chats, games, ...shown } = club
  return { ...shown, is_follow: account.followed_clubs.has(club.id) ? 1 : 0 }
}

export const clubCalls: MemberCalls = {
  'GET /club/index': ({ world, input, account }) => {
    // With an id the answer is one bare club, without it a page of clubs.
    if (input.has('id')) return clubFor(account, clubOf(world, input.number('id')))
    const keywords = input.text('keywords')
    const game = input.number('category_id')
    // A name matches on any part, a custom_id only as a whole. Empty keywords are part of every
    // name and a category of 0 skips the game test, so neither narrows the list.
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
    // One call both follows and unfollows. Set.delete answers true only if the club was in the
    // set, so a first call adds it and raises follow_count, and a second removes it and lowers the
    // count again. Set and count have to change together.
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

  'GET /club/orderFilters': ({ world, input }) => ({
    games: orderFilters(servicesOf(world, input.number('club_id'))),
  }),

  'GET /club/orderNotice': ({ world, input }) => ({
    order_notice: clubOf(world, input.number('club_id')).order_notice,
  }),

  'GET /club/acceptOrderRoom': ({ world, input }) => ({
    im_group_id: clubOf(world, input.number('club_id')).hall_group_id,
  }),

  'GET /club/notices': ({ world, input }) => {
    // Both branches search this club's notices alone, so the id of another club's notice is
    // refused.
    const { notices } = clubOf(world, input.number('club_id'))
    if (input.has('id')) {
      const notice = notices.find(({ id }) => id === input.number('id'))
      if (!notice) throw new Refusal('公告不存在')
      return notice
    }
    const keywords = input.text('keywords')
    return input.page(notices.filter(({ title }) => title.includes(keywords)))
  },

  'GET /club/prices': ({ world, input }) => {
    // servicesOf does not refuse an unknown club; the answer is then an empty list.
    const services = servicesOf(world, input.number('club_id'))
    // One price sheet comes out for each game. groupBy never makes an empty group, which is why
    // offers[0] can be read without a check.
    return groupBy(services, ({ game_id }) => game_id).map((offers) => ({
      id: offers[0].game_id,
      title: offers[0].game_name,
      created_at: beijingTime(-3000),
      images: [],
      content: priceTable(offers),
    }))
  },

  'GET /club/reviewList': ({ world, input }) =>
    input.page(
      world.reviews
        .filter(({ club_id }) => club_id === input.number('club_id'))
        .map((review) => reviewOf(world, review)),
    ),

  'GET /club/groupChats': ({ world, input }) =>
    input.page(clubOf(world, input.number('club_id')).group_chats.map(groupChatIn(world))),

  'GET /club/userGroupChats': ({ world, input, user }) => {
    // A club_id of 0 takes in the chats of all clubs.
    const clubId = input.number('club_id')
    // Membership is read from world.groups, not from the club's own record, so a chat whose group
    // is not found there drops out.
    const chats = [...world.clubs.values()]
      .filter(({ id }) => !clubId || id === clubId)
      .flatMap(({ group_chats }) => group_chats)
      .filter(({ im_group_id }) => world.groups.get(im_group_id)?.members.has(user.uid))
    return input.page(chats.map(groupChatIn(world)))
  },

  'POST /club/groupChats': ({ world, input, user }) => {
    const chatId = input.number('group_chat_id')
    // The call names no club, so the chat is searched for across all of them. Chat ids have to be
    // unique over all clubs, or the first match wins.
    const chats = [...world.clubs.values()].flatMap(({ group_chats }) => group_chats)
    const chat = chats.find(({ id }) => id === chatId)
    if (!chat) throw new Refusal('群聊不存在')
    world.groups.get(chat.im_group_id)?.members.add(user.uid)
  },

  'GET /club/myStoreCards': ({ world, input, account }) => ({
    list: account.store_cards
      .map(({ user_card_id, card_id, balance }) => {
        // A card that is not found leaves its club fields undefined. Such a row still shows
        // without a club_id, but is filtered out once a club is asked for.
        const card = storeCardOf(world, card_id)
        return {
          user_card_id,
          club_id: card?.club_id,
          club_name: card?.club_name,
          card_name: card?.name,
          card_cover: card?.cover,
          discount: card?.discount,
          balance,
          status: 1,
        }
      })
      .filter(({ club_id }) => !input.number('club_id') || club_id === input.number('club_id')),
  }),

  'GET /club/storeCardList': ({ world, input, account }) => {
    // 0 keeps every card, 2 the owned ones, any other number those not owned. With type 1 and an
    // unowned card the test reads false === false, so the card stays; an owned card gives false
    // === true and goes.
    const wanted = input.number('type')
    return clubOf(world, input.number('club_id'))
      .store_cards.map((card) => {
        // A user_card_id of 0 marks a card the member does not own, and the filter below relies on
        // it.
        const owned = account.store_cards.find(({ card_id }) => card_id === card.id)
        return { ...card, balance: owned?.balance ?? 0, user_card_id: owned?.user_card_id ?? 0 }
      })
      .filter(({ user_card_id }) => wanted === 0 || (wanted === 2) === user_card_id > 0)
  },

  'POST /club/buyStoreCard': ({ world, input, account }) => {
    const card = storeCardOf(world, input.number('card_id'))
    if (!card) throw new Refusal('店存卡不存在')
    // A member can hold a card once. More diamonds go onto it through the recharge call.
    if (account.store_cards.some(({ card_id }) => card_id === card.id)) {
      throw new Refusal('你已经拥有这张店存卡')
    }
    // A balance equal to the price is enough: 100 diamonds buy a card that costs 100.
    if (account.zs < card.price) throw new Refusal('钻石余额不足')
    book(account, 'zs', -card.price, '购买店存卡', card.name)
    // The card starts with balance 0 and no logs because its diamonds go through bookOnCard in the
    // next step. Filling in the balance here as well would count them twice.
    const owned = { user_card_id: ++world.lastId, card_id: card.id, balance: 0, logs: [] }
    bookOnCard(world, owned, card.diamonds, '购卡')
    account.store_cards.push(owned)
  },

  'POST /club/rechargeStoreCard': ({ world, input, account }) => {
    const diamonds = input.number('diamonds')
    const owned = ownedCard(account, input.number('user_card_id'))
    // The minimum belongs to the kind of card, not to the member's copy. With a minimum of 100, 99
    // is refused and 100 accepted; a kind that is no longer found sets no minimum.
    const least = storeCardOf(world, owned.card_id)?.min_recharge ?? 0
    if (diamonds < least) throw new Refusal(`起充数量为 ${least} 钻石`)
    if (account.zs < diamonds) throw new Refusal('钻石余额不足')
    // The diamonds leave the wallet and go onto the card in two bookings of the same amount, which
    // have to stay a pair.
    book(account, 'zs', -diamonds, '充值店存卡')
    bookOnCard(world, owned, diamonds, '充值')
  },

  'GET /club/storeCardLogs': ({ input, account }) =>
    input.page(ownedCard(account, input.number('user_card_id')).logs),
}

const servicesOf = ({ services }: World, clubId: number) =>
  [...services.values()].filter(({ club_id }) => club_id === clubId)

/**
 * Searches the caller's own cards only, so the id of somebody else's card is refused like one that
 * does not exist.
 */
function ownedCard({ store_cards }: Account, id: number) {
  const card = store_cards.find(({ user_card_id }) => user_card_id === id)
  if (!card) throw new Refusal('店存卡不存在')
  return card
}

/**
 * Takes the world first and gives back a function of one chat, so it can be handed straight to
 * map. A chat without a group counts 0 members.
 */
const groupChatIn =
  ({ groups }: World) =>
  (chat: Club['group_chats'][number]) => ({
    ...chat,
    curr_member: groups.get(chat.im_group_id)?.members.size ?? 0,
  })

/** Games, their modes, the levels of a mode and the services of a level. */
function orderFilters(services: Service[]) {
  // Builds one layer of the tree. The part picks the fields, so 'mode' groups by mode_id and names
  // by mode_name, and childrenOf receives only the rows of that one group.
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
  // Each layer groups within the one above, so a level id that occurs under two modes gives two
  // separate branches.
  return branch(services, 'game', (rows) =>
    branch(rows, 'mode', (rows) => branch(rows, 'level', (rows) => rows.map(offerOf))),
  )
}

/**
 * Companion ids start at 1 and equal the head count, so 双陪 has id 2 and count 2. Gender ids are
 * the bare positions and start at 0 for 不限.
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
  // A price_type of 2 is priced by the hour and any other by the round: price 30 with type 2 reads
  // "30 钻石/小时".
  const rows = offers.map(
    ({ mode_name, level_name, name, price, price_type }) =>
      `<tr><td>${mode_name}</td><td>${level_name}</td><td>${name}</td><td>${price} 钻石/${price_type === 2 ? '小时' : '局'}</td></tr>`,
  )
  return `<table><tr><th>模式</th><th>段位</th><th>服务</th><th>价格</th></tr>${rows.join('')}</table>`
}

/**
 * The reviewer needs both a user and an account, as either lookup refuses otherwise and the whole
 * list fails with it.
 */
export function reviewOf(world: World, review: World['reviews'][number]) {
  const { nickname, avatar } = briefOf(world, review.uid)
  const { avatar_frame_static, avatar_frame_animated } = appearanceOf(
    world,
    accountOf(world, review.uid),
  )
  return {
    ...review,
    order_type: 2,
    nickname,
    avatar,
    avatar_frame_static,
    avatar_frame_animated,
    updated_at: review.created_at,
  }
}

/** 1 super admin, 2 admin, 4 customer service, 3 everybody else. */
export const roleIn = (club: Club | undefined, { uid }: Pick<User, 'uid'>) =>
  club?.staff.find((member) => member.uid === uid)?.role ?? 3
