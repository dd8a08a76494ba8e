/*
 * Fills the world with its first people. addPeople joins the accounts described in full with
 * shorter rows and the club talents, whose gaps are filled from the uid, and passes each to
 * addPerson, which writes a user and an account under the same uid. Only then does it give the
 * accounts their photos. Details are computed from uid and position rather than at random, so the
 * same lists give the same people each time.
 */
import { smsCodeOf } from '../sign-in/codes'
import { clubTalents } from '../talents/people'
import { initialAccount, type World } from '../world'
import type { RankTitle } from './records'

/**
 * What is known of a person before the records exist. Only uid and nickname are required, as
 * addPerson has a default for everything else. It splits the fields: most go to the user, while
 * those such as frame, spend_zs and followedClubs go to the account.
 */
interface Person {
  uid: number
  nickname: string
  gender?: number
  signature?: string
  birthday?: string
  school?: string
  emotion_status?: number
  hobbies?: string
  hometown_code?: string
  level?: number
  vip_id?: number
  follow_count?: number
  fans_count?: number
  online_status?: number
  club_id?: number
  is_dev?: boolean
  /**
   * The place ends up as rank_no and as part of the title's key and icon.
   */
  rankTitle?: [board: string, name: string, place: number]
  frame?: string
  bubble?: string
  zs?: number
  ml?: number
  spend_zs?: number
  auth_status?: number
  followedClubs?: number[]
}

/** The accounts that a developer signs in with. */
const readyPeople: (Person & { who: string })[] = [
  {
    who: 'customer',
    uid: 10001,
    nickname: '林间小鹿',
    gender: 2,
    signature: '下班后只想躺着上分，求带飞～',
    birthday: '2000-05-18',
    school: '江城大学',
    emotion_status: 1,
    hobbies: '1,3,6',
    hometown_code: '18,1801,180103',
    level: 26,
    vip_id: 4,
    follow_count: 48,
    fans_count: 132,
    frame: 'frame-aurora',
    bubble: 'bubble-mint',
    zs: 12_880,
    ml: 320,
    spend_zs: 46_300,
    auth_status: 1,
    followedClubs: [3, 5],
    rankTitle: ['rich', '周榜守护', 8],
  },
  {
    who: 'talent',
    uid: 10002,
    nickname: '星野辰',
    gender: 1,
    signature: '打野位，节奏稳，不压力队友。',
    birthday: '1999-11-02',
    school: '南岸理工',
    hobbies: '1,2,8',
    hometown_code: '21,2101,210103',
    level: 41,
    vip_id: 2,
    follow_count: 65,
    fans_count: 12_480,
    club_id: 1,
    frame: 'frame-starlight',
    zs: 860,
    ml: 38_640,
    auth_status: 1,
    followedClubs: [1],
    rankTitle: ['talent', '月度金牌大神', 2],
  },
  {
    who: 'second talent',
    uid: 10003,
    nickname: '阿遥今天也很甜',
    gender: 2,
    signature: '辅助绑定你，声音甜度自己听～',
    birthday: '2001-08-25',
    school: '海棠艺术学院',
    hobbies: '3,4,5',
    // Its district has been dissolved since.
    hometown_code: '19,1902,190299',
    level: 37,
    vip_id: 3,
    follow_count: 88,
    fans_count: 9630,
    club_id: 1,
    frame: 'frame-sakura',
    zs: 1240,
    ml: 21_750,
    auth_status: 1,
    followedClubs: [1, 2],
  },
  {
    who: 'customer service',
    uid: 10004,
    nickname: '云屿客服·小满',
    gender: 2,
    signature: '有问题找小满，早九点到凌晨两点都在。',
    level: 18,
    club_id: 1,
    zs: 300,
    auth_status: 1,
    followedClubs: [1],
  },
  {
    who: 'club owner',
    uid: 10005,
    nickname: '云屿老周',
    gender: 1,
    signature: '云屿电竞，认真陪你打好每一局。',
    birthday: '1993-02-14',
    level: 52,
    vip_id: 7,
    follow_count: 210,
    fans_count: 30_120,
    club_id: 1,
    frame: 'frame-crown',
    zs: 88_000,
    ml: 156_000,
    spend_zs: 420_000,
    auth_status: 1,
    followedClubs: [1, 2, 4],
  },
  {
    who: 'developer',
    uid: 10006,
    nickname: '调试用的阿木',
    gender: 1,
    signature: '在我电脑上是好的。',
    level: 12,
    vip_id: 1,
    is_dev: true,
    zs: 999_999,
    ml: 999_999,
    followedClubs: [1, 2, 3],
  },
]

/**
 * The last element is spread over the columns before it, so it can add fields and also override
 * them.
 */
type Row = [
  uid: number,
  nickname: string,
  gender: number,
  signature: string,
  level: number,
  fans_count: number,
  more?: Partial<Person>,
]

/**
 * A field that is left out here isn't empty later: 10013 names no vip_id and gets 10013 % 5 = 3
 * from likelyDetails.
 */
const otherPeople: Row[] = [
  [10011, '南栀', 2, '慢热，但会把你保护得很好。', 33, 5210, { club_id: 1, vip_id: 2 }],
  [10012, '陆离不离队', 1, '指挥位，开麦有惊喜。', 29, 3340, { club_id: 1, online_status: 2 }],
  [10013, '橘子汽水', 2, '笑点很低，输了也开心。', 22, 1870, { club_id: 1 }],
  [10014, '顾北辰', 1, '狙击手，一枪一个安静。', 45, 15_600, { club_id: 1, vip_id: 5 }],
  [
    10015,
    '晚风里的鲸',
    2,
    '夜猫子专属，凌晨两点还在。',
    31,
    4480,
    { club_id: 1, online_status: 0 },
  ],
  [10016, '七分糖', 2, '会唱歌，会报点，会夸你。', 27, 6120, { club_id: 2, vip_id: 3 }],
  [10017, '江湖夜雨', 1, '老玩家，带新不嫌慢。', 38, 2950, { club_id: 2 }],
  [10018, '团子要努力', 2, '今天的目标是不掉星。', 16, 980, { club_id: 2, online_status: 2 }],
  [10019, '白夜行舟', 1, '战术复盘选手，越打越明白。', 35, 3720, { club_id: 3 }],
  [10020, '许愿池的猫', 2, '许个愿吧，今晚必赢。', 24, 2210, { club_id: 3 }],
  [10021, '山有木兮', 1, '随缘组队，认真输出。', 9, 36],
  [10022, '一口栗子', 2, '周末固定车队找我。', 14, 88, { vip_id: 2 }],
  [10023, '北岛观星', 1, '看星星的间隙打两局。', 19, 120, { vip_id: 3 }],
  [10031, '平台客服·青柚', 2, '平台问题找青柚。', 10, 0],
  [10032, '平台客服·木棉', 2, '充值、提现问题找木棉。', 10, 0, { online_status: 2 }],
  [10033, '平台客服·阿远', 1, '投诉建议找阿远。', 10, 0, { online_status: 0 }],
]

/**
 * Given only to the people added by addPeople. Others get addPerson's empty default, which their
 * profile reports as pwd_status 0.
 */
const commonPassword = 'demo1234'

/**
 * Takes from the list only who and uid. The rest is read from the world at each call, so a changed
 * nickname, number or password is shown as it is now, and the code fits the current number. Before
 * the people are added, these texts are empty.
 */
export const readyAccounts = (world: World) =>
  readyPeople.map(({ who, uid }) => {
    const { mobile = '', password = '' } = world.accounts.get(uid) ?? {}
    const nickname = world.users.get(uid)?.nickname ?? ''
    return { who, uid, nickname, mobile, password, code: smsCodeOf(mobile) }
  })

export function addPeople(world: World) {
  const others = otherPeople.map(
    ([uid, nickname, gender, signature, level, fans_count, more]): Person => ({
      uid,
      nickname,
      gender,
      signature,
      level,
      fans_count,
      ...more,
    }),
  )
  // The person's own fields come last and win over the likely ones. For 10021 the filled-in values
  // include the birthday "2000-06-11", the hobbies "2,7", vip_id 1 and the frame "frame-sakura".
  // readyPeople skip this step, so what they leave out gets the plain defaults of addPerson.
  const rest = [...others, ...clubTalents].map((person) => ({
    ...likelyDetails(person),
    ...person,
  }))
  // Mobile numbers follow the position in the joined list, so inserting a person shifts the number
  // of everybody after. With readyPeople in front, changes to the other lists leave their numbers
  // alone.
  for (const [place, person] of [...readyPeople, ...rest].entries()) {
    addPerson(world, person, String(13_800_000_001 + place), commonPassword)
  }
  // Goes over the accounts that exist at this moment, so someone added later through addPerson
  // gets no photos from here. A second run would append another set to each album.
  for (const [uid, { photos }] of world.accounts) {
    // For 10001 the remainder is 1, so 7 photos have passed; with the two others the album has 9,
    // numbered 0 to 8 in their addresses.
    const passed = albumSizes[uid % albumSizes.length] ?? 0
    // fill puts the same pair into every place, which works because the loop only reads it.
    const audits = [...Array(passed).fill([2, '']), [1, ''], [3, '照片中含有联系方式']]
    for (const [place, [audit_status, audit_error]] of audits.entries()) {
      const url = `${world.origin}/images/scene/photo-${uid}-${place}.webp`
      // Ids come from the counter that newly posted photos use too, so the two don't collide.
      photos.push({ id: ++world.lastId, url, audit_status, audit_error })
    }
  }
}

/**
 * Picked by uid % length, in which the empty entries count: one uid in five has no school, and
 * four in seven have no frame. Changing a list's length deals its values out anew.
 */
const schools = ['江城大学', '', '南岸理工', '海棠艺术学院', '北屿师范大学']
const frames = ['', '', 'frame-ocean', '', 'frame-sakura', 'frame-starlight', '']

/** What people who aren't described any closer have in their profile. */
const likelyDetails = ({ uid }: Person): Partial<Person> => ({
  birthday: `${1996 + (uid % 9)}-0${1 + (uid % 8)}-1${uid % 10}`,
  school: schools[uid % schools.length],
  emotion_status: uid % 3,
  hobbies: [1 + (uid % 5), 6 + (uid % 4)].join(','),
  follow_count: 7 + (uid % 83),
  vip_id: uid % 5,
  frame: frames[uid % frames.length],
})

/** How many photos others can see; everybody has two more: one in review, one refused. */
const albumSizes = [1, 7, 12, 3, 26]

/** Also makes the user of a mobile number that signs in for the first time. */
export function addPerson(world: World, person: Person, mobile: string, password = '') {
  const { uid } = person
  const picture = (name: string) => `${world.origin}/images/${name}.svg`
  // Replaces any user already stored under this uid. custom_id is an offset from the uid, 890001
  // for 10001. Defaults use ??, so an online_status of 0 stays 0 and only a missing one becomes 1.
  // Without a gender the picture is the "f" one while gender is 0. Only people with a club get a
  // voice line, numbered 4 to 12: 10002 % 9 is 3, which gives 7.wav.
  world.users.set(uid, {
    uid,
    im_user_id: `t_${uid}`,
    custom_id: String(880_000 + uid),
    nickname: person.nickname,
    avatar: picture(`avatar/${person.gender === 1 ? 'm' : 'f'}-${uid}`),
    cover: picture(`scene/user-${uid}`),
    gender: person.gender ?? 0,
    birthday: person.birthday ?? '',
    signature: person.signature ?? '',
    school: person.school ?? '',
    emotion_status: person.emotion_status ?? 0,
    hobbies: person.hobbies ?? '',
    hometown_code: person.hometown_code ?? '',
    audio_url: person.club_id ? `${world.origin}/files/voice/${4 + (uid % 9)}.wav` : '',
    online_status: person.online_status ?? 1,
    follow_count: person.follow_count ?? 0,
    fans_count: person.fans_count ?? 0,
    level: person.level ?? 1,
    vip_id: person.vip_id ?? 0,
    is_dev: person.is_dev ?? false,
    club_id: person.club_id ?? 0,
    rank_title: rankTitleOf(person, picture),
  })
  // Called once for each person because the spread below is shallow: with one shared account,
  // everybody would have the same photos array.
  const account = initialAccount()
  const { auth_status = 0, zs = 0, ml = 0, spend_zs = 0, frame = '', bubble = '' } = person
  // A Set made from undefined is empty, so people without followedClubs follow none. equipped is
  // spread first to keep its other slots as they were.
  world.accounts.set(uid, {
    ...account,
    mobile,
    password,
    auth_status,
    zs,
    ml,
    spend_zs,
    followed_clubs: new Set(person.followedClubs),
    equipped: { ...account.equipped, avatar_frame_id: frame, chat_bubble_id: bubble },
  })
}

/**
 * ['rich', '周榜守护', 8] becomes the key "rich_8", the icon title/rich-8.svg and rank_no 8. People
 * without a title get null.
 */
function rankTitleOf({ rankTitle }: Person, picture: (name: string) => string): RankTitle | null {
  if (!rankTitle) return null
  const [board, name, rank_no] = rankTitle
  const icon = picture(`title/${board}-${rank_no}`)
  return { title_key: `${board}_${rank_no}`, name, icon, board, rank_no }
}
