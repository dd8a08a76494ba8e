import { expect, test } from 'vitest'
import * as club from './club'
import { checkCalls, openPlatform, people } from './testing/localPlatform'
import * as voice from './voice'

const platform = await openPlatform()
const { as, sends, passes } = checkCalls(platform)
const { customer, talent: talentUid, owner } = people

test('a visitor looks round a club and buys a card', async () => {
  as(customer)
  const club_id = 2
  const inClub = { club_id }
  const page = { ...inClub, page: 1, size: 10 }
  const search = { keywords: '糖罐子', page: 1, size: 20 }
  const found = await passes(club.getClubList, 'GET /club/index', search)
  expect(found.list).toMatchObject([{ id: club_id, is_follow: 0 }])
  const recommended = await sends(club.getRecommendedClubs(), 'GET /club/recommend', {})
  expect(recommended.list?.length).toBeGreaterThan(0)
  await sends(club.toggleClubFollow(club_id), 'POST /club/follow', inClub)
  const followed = club.getFollowedClubs({ size: 50 })
  expect(
    (await sends(followed, 'GET /club/follow', { page: 1, size: 50 })).list?.at(-1),
  ).toMatchObject({ id: club_id })
  expect(
    await sends(club.getClubDetail(club_id), 'GET /club/index', { id: club_id }),
  ).toMatchObject({ id: club_id, is_follow: 1 })

  const agents = club.getClubCustomerServiceList(club_id)
  expect(await sends(agents, 'GET /club/customerServiceList', inClub)).toMatchObject([
    { uid: 10018, work_no: '201' },
  ])
  const prices = await sends(club.getClubPrices(club_id), 'GET /club/prices', inClub)
  expect(prices[0]).toMatchObject({ title: '群星峡谷' })
  const filters = club.getClubOrderFilters(club_id)
  await sends(filters, 'GET /club/orderFilters', { ...inClub, level: 5 })
  const { order_notice } = await sends(
    club.getClubOrderNotice(club_id),
    'GET /club/orderNotice',
    inClub,
  )
  expect(order_notice).toBeTruthy()
  const hall = club.getAcceptOrderRoom(club_id)
  expect(await sends(hall, 'GET /club/acceptOrderRoom', inClub)).toEqual({ im_group_id: 'hall-2' })
  const reviews = await passes(club.getClubReviewList, 'GET /club/reviewList', page)
  expect(reviews.total).toBeGreaterThan(0)

  const notices = await club.getClubNotices(page)
  expect(notices.total).toBe(3)
  const id = (notices.list[0] as { id: number }).id
  const notice = club.getClubNotices({ club_id, id })
  expect(await sends(notice, 'GET /club/notices', { club_id, id })).toEqual(notices.list[0])

  const chats = await passes(club.getClubGroupChats, 'GET /club/groupChats', page)
  const application = { group_chat_id: chats.list[0]?.id ?? 0, apply_msg: '带带我' }
  await passes(club.applyToClubGroupChat, 'POST /club/groupChats', application)
  const joined = await passes(club.getUserGroupChats, 'GET /club/userGroupChats', page)
  expect(joined.list).toMatchObject([{ im_group_id: chats.list[0]?.im_group_id }])

  const cards = club.getStoreCardList(inClub)
  const [card] = await sends(cards, 'GET /club/storeCardList', { ...inClub, type: 0 })
  const { id: card_id } = card as { id: number }
  await sends(club.buyStoreCard(card_id), 'POST /club/buyStoreCard', { card_id })
  const { list } = await passes(club.getMyStoreCards, 'GET /club/myStoreCards', inClub)
  const { user_card_id = 0 } = list[0] ?? {}
  const topUp = { user_card_id, diamonds: 200 }
  await passes(club.rechargeStoreCard, 'POST /club/rechargeStoreCard', topUp)
  const logQuery = { user_card_id, page: 1, size: 30 }
  const logs = await passes(club.getStoreCardLogs, 'GET /club/storeCardLogs', logQuery)
  expect(logs).toMatchObject({ total: 2, list: [{ diamonds: 200 }, {}] })
})

test('the owner of a club arranges its channels and roles', async () => {
  as(owner)
  const inClub = { club_id: 1 }
  const role = await sends(club.getMyClubRole(1), 'GET /club/admin/myRole', inClub)
  expect(role).toMatchObject({ role: club.ClubRole.SUPER_ADMIN })
  const groups = async () =>
    (await sends(club.getClubChannels(1), 'GET /club/channels', inClub)) as {
      id: number
      name: string
      list: { id: number; name: string }[]
    }[]

  const path = '/club/admin/channelGroup'
  await passes(club.createClubChannelGroup, `POST ${path}`, { ...inClub, name: '新分组' })
  const id = (await groups()).at(-1)?.id
  await passes(club.updateClubChannelGroup, `PUT ${path}`, { ...inClub, id, name: '周末车队' })

  const channelPath = '/club/admin/channel'
  const channel = { ...inClub, group_id: id, name: '一车', type: 2, is_private: 0 }
  await passes(club.createClubChannel, `POST ${channelPath}`, channel)
  const channelId = (await groups()).at(-1)?.list[0]?.id
  const renamed = { ...inClub, id: channelId, name: '二车', type: 2, is_private: 0 }
  await passes(club.updateClubChannel, `PUT ${channelPath}`, renamed)
  expect((await groups()).at(-1)).toMatchObject({ name: '周末车队', list: [{ name: '二车' }] })
  await passes(club.deleteClubChannel, `DELETE ${channelPath}`, { ...inClub, id: channelId })
  expect((await groups()).at(-1)?.list).toEqual([])
  await passes(club.deleteClubChannelGroup, `DELETE ${path}`, { ...inClub, id })
  expect(await groups()).not.toContainEqual(expect.objectContaining({ id }))

  const member = { club_id: 1, target_uid: talentUid }
  const roleOfMember = () =>
    platform.world.clubs.get(1)?.staff.find(({ uid }) => uid === talentUid)?.role
  const appoint = (role: number) =>
    passes(club.setClubMemberRole, 'POST /club/admin/setRole', { ...member, role })
  await appoint(club.ClubRole.CUSTOMER_SERVICE)
  expect(roleOfMember()).toBe(4)
  await appoint(0)
  expect(roleOfMember()).toBeUndefined()
})

test('members enter a voice room and share its seats', async () => {
  const room_id = 103
  const room = { room_id }
  const guest = { ...room, uid: talentUid }
  const target = { ...room, target_uid: talentUid }

  as(talentUid)
  await passes(voice.joinVoiceRoom, 'POST /voice/joinRoom', room)
  as(owner)
  const info = await passes(voice.getVoiceRoomInfo, 'GET /voice/roomInfo', room)
  const joined = await passes(voice.joinVoiceRoom, 'POST /voice/joinRoom', room)
  expect(info).toMatchObject({ room_id, im_group_id: joined.im_group_id, voice_mode: 'free' })
  const { list } = await passes(voice.getVoiceRoomMembers, 'GET /voice/memberList', room)
  expect(list).toMatchObject([{ uid: talentUid }, { uid: owner, role: 1 }])
  const password = { ...room, password: '' }
  await passes(voice.verifyVoiceRoomPassword, 'POST /voice/verifyPassword', password)

  expect(await passes(voice.applyForMic, 'POST /voice/mic/apply', room)).toMatchObject({
    self_on_mic: 1,
  })
  const seats = { on_mic: [{ uid: owner }, { uid: talentUid, position: 2 }] }
  expect(await passes(voice.inviteToMicSeat, 'POST /voice/mic/inviteSeat', guest)).toMatchObject(
    seats,
  )
  expect(await passes(voice.getMicState, 'GET /voice/mic/micState', room)).toMatchObject(seats)
  expect((await passes(voice.kickFromMic, 'POST /voice/mic/kick', guest)).on_mic).toHaveLength(1)
  expect(await passes(voice.leaveMic, 'POST /voice/mic/leave', room)).toMatchObject({ on_mic: [] })
  await passes(voice.leaveMicRaw, 'POST /voice/mic/leave', room)

  await passes(voice.setMicMode, 'POST /voice/setMicMode', { ...room, mic_mode: 3 })
  as(talentUid)
  expect(await voice.applyForMic(room)).toMatchObject({ mode: 'host', self_queue_position: 1 })
  await passes(voice.cancelMicApplication, 'POST /voice/mic/cancelApply', room)
  await voice.applyForMic(room)
  as(owner)
  const waiting = await passes(voice.getMicApplyList, 'GET /voice/mic/applyList', room)
  expect(waiting.list).toMatchObject([{ uid: talentUid, nickname: '星野辰' }])
  await passes(voice.approveMicApplication, 'POST /voice/mic/approve', guest)
  expect((await voice.getMicState(room)).on_mic).toMatchObject([{ uid: talentUid }])

  await passes(voice.kickRoomMember, 'POST /voice/kickMember', target)
  await passes(voice.inviteToVoiceRoom, 'POST /voice/inviteToRoom', target)
  await passes(voice.pullUserIntoRoom, 'POST /voice/pullUser', target)
  await passes(voice.quitVoiceRoom, 'POST /voice/leaveRoom', room)
  expect((await voice.getVoiceRoomMembers(room)).list).toEqual([])
})
