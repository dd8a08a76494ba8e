/*
 * Builds the world's clubs from short rows. Each row states what is special about a club, and
 * addClubs fills in the rest, partly worked out from the id. The clubs land in a Map in the order
 * of the rows, and lists made from its values, such as the search and the recommendations, keep
 * that order.
 */
import type { World } from '../world'
import { otherClubs } from './others'
import type { Club } from './records'

/**
 * The picked fields have no default in addClubs and must be given; the other fields of a club are
 * optional because addClubs or the oddities can supply them.
 */
type ClubRow = Pick<Club, 'id' | 'name' | 'intro' | 'tags' | 'score' | 'games'> &
  Partial<Club> & {
    /**
     * File name of the logo, without folder or ending.
     */
    emblem: string
    /** The kind of landscape on its cover. */
    view: string
  }

/**
 * These come before the rows of otherClubs, so they lead the lists.
 */
const clubRows: ClubRow[] = [
  {
    id: 1,
    name: '云屿电竞',
    emblem: 'cloud-club',
    view: 'lake',
    intro: '认真陪你打好每一局。王牌打野与甜声辅助常驻，不满意可换人。',
    tags: '官方推荐,高胜率,声优',
    score: 4.9,
    is_official: 1,
    follow_count: 28_640,
    recommended: true,
    games: [1, 2, 3, 4, 5],
    staff: [
      { uid: 10005, role: 1, work_no: '001' },
      { uid: 10012, role: 2, work_no: '008' },
      { uid: 10004, role: 4, work_no: '101' },
      { uid: 10013, role: 4, work_no: '102' },
    ],
  },
  {
    id: 2,
    name: '糖罐子俱乐部',
    emblem: 'candy-club',
    view: 'blossom',
    intro: '全员声控，陪聊陪玩陪你熬夜。',
    tags: '声优,娱乐,深夜档',
    score: 4.8,
    follow_count: 16_320,
    recommended: true,
    games: [1, 4, 5],
    staff: [
      { uid: 10016, role: 1, work_no: '001' },
      { uid: 10018, role: 4, work_no: '201' },
    ],
  },
  {
    id: 3,
    name: '白夜战术社',
    emblem: 'moon-club',
    view: 'planets',
    intro: '战术复盘，从会玩到会赢。',
    tags: '教学,上分',
    score: 4.7,
    follow_count: 9870,
    games: [1, 2],
    staff: [{ uid: 10019, role: 1, work_no: '001' }],
  },
  {
    id: 4,
    name: '逐浪者',
    emblem: 'wave-club',
    view: 'sea',
    intro: '射击游戏专精，枪法与身法双修。',
    tags: '射击,硬核',
    score: 4.6,
    follow_count: 7420,
    recommended: true,
    games: [2, 3],
  },
  {
    id: 5,
    name: '栗子小屋',
    emblem: 'house-club',
    view: 'village',
    intro: '周末固定车队，主打一个不孤单。',
    tags: '休闲,交友',
    score: 4.9,
    games: [4, 5],
  },
  {
    id: 6,
    name: '赤焰联盟',
    emblem: 'flame-club',
    view: 'neon',
    intro: '老牌公会，十年如一日。',
    tags: '老牌,团战',
    score: 4.5,
    is_official: 1,
    follow_count: 21_050,
    recommended: true,
    games: [1, 3],
  },
  {
    id: 7,
    name: '月光邮局',
    emblem: 'mail-club',
    view: 'aurora',
    intro: '把晚安寄给每一位老板。',
    tags: '治愈,声优',
    score: 4.8,
    games: [5],
  },
  {
    id: 8,
    name: '破晓特训营',
    emblem: 'mountain-club',
    view: 'peaks',
    intro: '三十天，带你冲上新段位。',
    tags: '教学,上分',
    score: 4.4,
    games: [1, 2, 3],
  },
]

/** What clients must bear. */
const oddities: Record<number, Partial<Club>> = {
  12: { cover: '' },
  14: { custom_id: '' },
  57: { is_closed: 1, close_tip: '船坞维修中，下月一日重新开张。' },
  58: { is_closed: 1 },
}

/**
 * HTML, passed on as it is by the call for the order notice. All clubs share this text unless
 * their row brings its own.
 */
const orderNotice = `<p>下单前请先花一分钟读完：</p><ol>
<li>请写清游戏大区、段位和开始时间，备注越清楚，达人来得越快。</li>
<li>发布后有 20 分钟挑选达人，超时的需求会自动取消，不会扣款。</li>
<li>付款只在客户端内完成，<strong>请勿私下转账</strong>，否则无法售后。</li>
<li>服务开始前可以取消订单；开始后如需退款，请联系俱乐部客服。</li>
<li>请与达人文明沟通，祝您开心上分。</li></ol>`

export function addClubs(world: World) {
  // Emblem and view are split off because they just serve to build the picture paths and are no
  // fields of a club.
  for (const { emblem, view, ...row } of [...clubRows, ...otherClubs]) {
    const { id } = row
    // Order matters: defaults first, then the row, then the oddities, each overwriting what came
    // before. Club 5 gives no numbers of its own, so it gets custom_id 66040 and 1280 + 5 * 37 =
    // 1465 followers, while club 1 keeps its 28640. Club 14 loses its computed custom_id to the
    // empty one. For ids without an oddity the last spread adds nothing.
    world.clubs.set(id, {
      custom_id: String(66_000 + id * 8),
      logo: `${world.origin}/images/emblem/${emblem}.svg`,
      cover: `${world.origin}/images/scene/${view}-${id}.webp`,
      is_official: 0,
      is_closed: 0,
      close_tip: '',
      follow_count: 1280 + id * 37,
      review_count: 0,
      order_notice: orderNotice,
      recommended: false,
      staff: [],
      ...row,
      ...oddities[id],
    })
  }
}
