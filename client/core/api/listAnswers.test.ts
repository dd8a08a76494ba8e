import { expect, test } from 'vitest'
import {
  getClubGroupChats,
  getClubNotices,
  getClubPrices,
  getClubReviewList,
  getMyStoreCards,
  getStoreCardList,
  getStoreCardLogs,
  getUserGroupChats,
} from './club'
import { getCsOrderList, getCsRequestList, searchCsBuyers } from './csOrder'
import { getNotificationList } from './notification'
import { getReportReasons } from './report'
import {
  getGrabList,
  getMyTeammates,
  getServiceTalents,
  getTalentCategories,
  getTalentGames,
  getTalentList,
  getTalentReviews,
  getTalentSkills,
  getTalentTeammates,
  getUnfinishedTalentRequests,
} from './talent'
import { openPlatform } from './testing/localPlatform'
import { getMicApplyList, getVoiceRoomMembers } from './voice'

const platform = await openPlatform()

/** The total and how many entries were kept; "-" where a call answers no total. */
function counted(answer: unknown): string {
  if (Array.isArray(answer)) return `-/${answer.length}`
  const { total = '-', list } = answer as { total?: number; list?: unknown[] }
  return `${total}/${list?.length ?? '-'}`
}

const silent = { silent: true }
const inClub = { club_id: 1 }
const room = { room_id: 1 }

// The answers hold a good row and an empty record. The columns: a bare array, {list}, {total 0,
// list}, null, a word.
test.each<[path: string, call: () => Promise<unknown>, row: object, results: string]>([
  ['/talent/index', () => getTalentList({}, silent), { uid: 1 }, '2/1 2/1 0/1 0/0 0/0'],
  ['/talent/grabList', () => getGrabList({}, silent), { id: 1 }, '1/1 1/1 0/1 0/0 0/0'],
  [
    '/talent/unfinishedRequestList',
    () => getUnfinishedTalentRequests({}, silent),
    { id: 1 },
    '1/1 1/1 0/1 0/0 0/0',
  ],
  ['/talent/teammate', () => getMyTeammates({}, silent), { talent_uid: 1 }, '0/0 2/1 0/1 0/0 0/0'],
  [
    '/talent/teammates',
    () => getTalentTeammates(1, {}, silent),
    { talent_uid: 1 },
    '0/0 2/1 0/1 0/0 0/0',
  ],
  [
    '/talent/reviewList',
    () => getTalentReviews({ talent_id: 1 }, silent),
    { id: 1 },
    '0/0 2/1 0/1 0/0 0/0',
  ],
  ['/talent/listByService', () => getServiceTalents(1, {}), { uid: 1 }, '-/0 -/1 -/1 -/0 -/0'],
  [
    '/talent/categories',
    () => getTalentCategories(inClub),
    { id: 1, name: 'x' },
    '-/1 -/1 -/1 -/0 -/0',
  ],
  ['/talent/games', () => getTalentGames({}), { game_name: 'x', list: [] }, '-/1 -/1 -/1 -/0 -/0'],
  ['/talent/skills/list', () => getTalentSkills(), { game_name: 'x' }, '-/1 -/1 -/1 -/0 -/0'],
  ['/club/groupChats', () => getClubGroupChats(inClub), { id: 1 }, '2/2 2/2 2/2 0/0 0/0'],
  ['/club/userGroupChats', () => getUserGroupChats({}), { id: 1 }, '2/2 2/2 2/2 0/0 0/0'],
  ['/club/reviewList', () => getClubReviewList(inClub), { id: 1 }, '2/2 2/2 2/2 0/0 0/0'],
  ['/club/notices', () => getClubNotices(inClub), { id: 1 }, '2/2 2/2 2/2 0/0 0/0'],
  [
    '/club/storeCardLogs',
    () => getStoreCardLogs({ user_card_id: 1 }),
    { id: 1 },
    '2/2 2/2 2/2 0/0 0/0',
  ],
  ['/club/myStoreCards', () => getMyStoreCards({}), { id: 1 }, '-/2 -/2 -/2 -/0 -/0'],
  ['/club/storeCardList', () => getStoreCardList(inClub), { id: 1 }, '-/2 -/2 -/2 -/0 -/0'],
  ['/club/prices', () => getClubPrices(1), { id: 1 }, '-/2 -/2 -/2 -/0 -/0'],
  ['/voice/memberList', () => getVoiceRoomMembers(room), { uid: 0 }, '-/1 -/1 -/1 -/0 -/0'],
  ['/voice/mic/applyList', () => getMicApplyList(room), { uid: 1 }, '-/1 -/1 -/1 -/0 -/0'],
  ['/report/reasons', () => getReportReasons(), { key: ' a ', name: ' b ' }, '-/1 -/1 -/1 -/0 -/0'],
  [
    '/notification/list',
    () => getNotificationList({}, silent),
    { id: 1 },
    'fails fails fails fails fails',
  ],
  ['/talent/csOrderList', () => getCsOrderList({}, silent), {}, 'fails -/2 0/2 -/- fails'],
  ['/talent/csRequestList', () => getCsRequestList({}, silent), {}, 'fails -/2 0/2 -/- fails'],
  [
    '/talent/csSearchBuyer',
    () => searchCsBuyers({ club_id: 1, keyword: 'x' }, silent),
    { uid: 1 },
    'fails -/1 -/1 -/0 fails',
  ],
])('the lists of %s are counted', async (path, call, row, results) => {
  const rows = [row, {}]
  const found: string[] = []
  for (const data of [rows, { list: rows }, { total: 0, list: rows }, null, 'word']) {
    platform.control.break({ path, times: 1, code: 0, data })
    found.push(await call().then(counted, () => 'fails'))
  }
  expect(found.join(' ')).toBe(results)
})
