/*
 * Fills a new world with past orders, exams and shop purchases, written as short rows that give an
 * age in minutes, a service, a customer, talents and a state. Each order row, exam rows included,
 * passes through addPastOrder, which derives its prices and times and hands the result to
 * addOrder. Purchases take a shorter way to addShopOrder. The renewal offer comes last, as it is
 * attached to an order that must already exist.
 */
import { beijingTime } from '../clock'
import { serviceOf } from '../services/rules'
import type { World } from '../world'
import { openOrderRoom } from './orderRooms'
import type { Order } from './records'
import { addOrder, addShopOrder, listPriceOf } from './rules'

/** The order's status and its talents', as `Order` explains them. */
const states = {
  unpaid: { status: 6, talent_status: 0 },
  new: { status: 1, talent_status: 0 },
  running: { status: 2, talent_status: 1 },
  done: { status: 3, talent_status: 2 },
  refused: { status: 5, talent_status: 3 },
  cancelled: { status: 5, talent_status: 4 },
  declined: { status: 4, talent_status: 4 },
}
/**
 * The last member holds fields of the finished order. They are spread over the derived ones, so
 * whatever a row names there wins, talent_status included.
 */
type Row = [
  minutesAgo: number,
  service: number,
  uid: number,
  talent_uids: number[],
  state: keyof typeof states,
  more?: Partial<Order>,
]

/**
 * Ages are counted in minutes, so a day is 1440.
 */
const hour = 60
const day = 24 * hour
const [deer, star, sweet, staff] = [10001, 10002, 10003, 10004]

/**
 * Rows run from the oldest to the newest. Just one has three talents, and addOrders finds it by
 * that number, so a second such row placed before it would receive the renewal offer instead.
 */
const rows: Row[] = [
  [9 * day, 2500, deer, [10016], 'refused', { remark: '想听你唱歌' }],
  [6 * day, 1301, deer, [10014], 'cancelled'],
  [5 * day, 1400, deer, [10122], 'declined', { cs_uid: staff }],
  [4 * day, 1108, deer, [10101, 10110], 'done', { quantity: 3 }],
  [3 * day, 1500, deer, [10103], 'done', { remark: '第四章之前别剧透，拜托拜托！' }],
  [2 * day, 1203, deer, [10012], 'done', { quantity: 1.5 }],
  [26 * hour, 1104, deer, [10103, 10111], 'done'],
  [275, 1100, deer, [sweet], 'done'],
  [220, 1103, 10021, [star], 'done'],
  [165, 1104, deer, [star], 'running', { remark: '请带麦，谢谢～' }],
  [140, 1200, 10017, [10115], 'running', { cs_uid: staff, remark: '老板只有一小时，准时开始' }],
  [125, 1108, 10018, [10101, 10111], 'running', { cs_uid: staff, quantity: 3 }],
  [110, 1102, 10022, [star], 'new', { remark: '请带麦，谢谢～' }],
  [80, 1303, deer, [10102, 10104, 10108], 'running', { remark: '三排车队，麻烦带一下节奏' }],
  [55, 1106, 10023, [sweet], 'new'],
  [48, 1400, 10020, [10106], 'running', { quantity: 4 }],
  [26, 1110, deer, [10101], 'unpaid', { cs_uid: staff, quantity: 3 }],
  [4, 1501, deer, [10119], 'new', { remark: '新手，什么都不会，请温柔一点' }],
]

/** Earlier orders of everyday life, so that lists have pages to turn. */
const earlier = Array.from({ length: 36 }, (_, place): Row => {
  // The first customer stands here twice, so two of every five earlier orders are theirs.
  const customers = [deer, 10021, deer, 10022, 10023]
  const talents = [star, sweet, 10011, star, 10014, 10102]
  // The remainders stay inside both lists, so the defaults never apply; they only rule out
  // undefined for the type checker.
  const [uid = deer, talent = star] = [customers[place % 5], talents[place % 6]]
  // Place 0 lies 46 days back and place 35 lies 11 days and 395 minutes back (35 * 97 = 3395, less
  // 3000). The added minutes stay below 600, so the list remains ordered by age and ends before
  // the nine days of the oldest row above.
  const minutesAgo = (46 - place) * day + ((place * 97) % 600)
  return [minutesAgo, 1100 + (place % 12), uid, [talent], 'done', { quantity: 1 + (place % 4) }]
})

/** What has happened before the platform started, so that no screen begins empty. */
export function addOrders(world: World) {
  for (const row of [...earlier, ...rows]) addPastOrder(world, row)
  addExams(world)
  addShopOrders(world)

  // The offer that waits here can be taken up through confirmRenewOrder, which searches the orders
  // for its renewal_id.
  const running = [...world.orders.values()].find(({ talent_uids }) => talent_uids.length === 3)
  if (running) {
    const amount = listPriceOf(running, 1)
    running.pending_renewal = { renewal_id: ++world.lastId, quantity: 1, amount, unit: '小时' }
  }
}

function addPastOrder(
  world: World,
  [minutesAgo, service_id, uid, talent_uids, state, more]: Row,
): void {
  const { price } = serviceOf(world, service_id)
  const quantity = more?.quantity ?? 2
  // The price counts once for each talent and is rounded up: at a price of 35, 1.5 units with one
  // talent make 52.5, so 53.
  const pay_price = Math.ceil(price * quantity * talent_uids.length)
  // Refused and cancelled orders keep the amount and time of their payment; a declined one ended
  // before it was paid.
  const isPaid = state !== 'unpaid' && state !== 'declined'
  const wasAccepted = state === 'running' || state === 'done'
  const isOver = !['unpaid', 'new', 'running'].includes(state)
  // Acceptance lies 2 minutes after the order and the end 50 minutes after it, so a row in a
  // closed state must be older than 50 minutes or it would end in the future.
  const order = addOrder(world, {
    ...{ uid, service_id, talent_uids, quantity, price, ...states[state] },
    pay_price: isPaid ? pay_price : 0,
    companion_type: talent_uids.length,
    settle_price: state === 'done' ? Math.floor(pay_price / talent_uids.length) : 0,
    order_time: beijingTime(-minutesAgo),
    pay_time: isPaid ? beijingTime(-minutesAgo) : '',
    accept_time: wasAccepted ? beijingTime(2 - minutesAgo) : '',
    finish_time: isOver ? beijingTime(50 - minutesAgo) : '',
    ...more,
  })
  // Asks the finished order, not the row's state: the running exam has its talent_status replaced
  // by 4 and so gets no room here.
  if (order.talent_status === 1) {
    openOrderRoom(world, order)
    // With zero as its start the room counts as long open, so listedOrderOf shows it at once
    // instead of holding it back.
    order.room_since = 0
  }
}

/** Two sides of the same exams: whoever wants to be a talent, and the talent who examines. */
function addExams(world: World) {
  const exams: [Row, Partial<Order['exam']>?][] = [
    [
      [20 * day, 1104, deer, [star], 'done', { talent_status: 6 }],
      { examiner_pass: 2, examiner_remark: '意识不错，操作还要再练一练，欢迎下次再来。' },
    ],
    [
      [12 * day, 1102, deer, [star], 'done', { talent_status: 5 }],
      { examiner_pass: 1, club_pass: 1, examiner_remark: '节奏清楚，报点及时。' },
    ],
    [[8 * day, 1202, deer, [10012], 'refused', { talent_status: 2 }]],
    [[2 * day, 1300, 10022, [star], 'running', { talent_status: 4 }], { examiner_pass: 1 }],
    [[35, 1104, 10021, [star], 'new']],
    [[12, 1400, deer, [star], 'new']],
  ]
  for (const [[minutesAgo, service, uid, examiner, state, more], verdict] of exams) {
    const exam = { examiner_pass: 0, club_pass: 0, examiner_remark: '', end_time: '', ...verdict }
    // Only an exam with a verdict has an end, two minutes before the finish_time that a closed
    // order receives.
    if (exam.examiner_pass) exam.end_time = beijingTime(48 - minutesAgo)
    const details = { exam, quantity: 1, ...more }
    addPastOrder(world, [minutesAgo, service, uid, examiner, state, details])
  }
}

function addShopOrders(world: World) {
  // Zero days mean a purchase without end, which termOf shows as 永久.
  const purchases: [minutesAgo: number, catalog_id: string, days: number, quantity?: number][] = [
    [30 * day, 'frame-aurora', 0],
    [11 * day, 'bubble-mint', 30, 2],
    [90, 'vehicle-whale', 7],
  ]
  for (const [minutesAgo, catalog_id, duration_days, quantity = 1] of purchases) {
    const item = world.catalogue.find((one) => one.catalog_id === catalog_id)
    const pay_price = (item?.access.price ?? 0) * quantity
    const purchase = { uid: deer, catalog_id, duration_days, quantity, pay_price }
    addShopOrder(world, purchase, beijingTime(-minutesAgo))
  }
}
