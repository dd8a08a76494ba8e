import { type MemberCall, Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { endOrderRoom } from '../orders/orderRooms'
import { pay } from '../orders/payment'
import type { Order } from '../orders/records'
import { addOrder } from '../orders/rules'
import type { World } from '../world'

/** A club's talents examine in the games that they serve themselves. */
export const examinersOf = ({ talents, services }: World, clubId: number, gameId?: number) =>
  [...talents.values()].filter(
    ({ club_id, skills }) =>
      club_id === clubId &&
      (!gameId || skills.some(({ service_id }) => services.get(service_id)?.game_id === gameId)),
  )

/** What a club examines in a game, by mode and level; it costs as much as a round of that level. */
export const examServicesOf = ({ services }: World, clubId: number) =>
  [...services.values()].filter(
    ({ club_id, price_type, level_name }) =>
      club_id === clubId && price_type === 1 && level_name !== '不限进度',
  )

/** The candidate pays at once, and the examiner may still refuse. */
export function orderExam(call: MemberCall) {
  const { world, input, user } = call
  const club_id = input.number('club_id')
  const service = examServicesOf(world, club_id).find(
    ({ mode_id, level_id }) =>
      mode_id === input.number('map_id') && level_id === input.number('level_id'),
  )
  const examiner = examinersOf(world, club_id, service?.game_id).find(
    ({ id }) => id === input.number('examiner_id'),
  )
  if (!service || !examiner) throw new Refusal('该考核项已下架')
  if (examiner.uid === user.uid) throw new Refusal('不能考核自己')
  const { id: service_id, price } = service
  const payment = pay(call, { price, club_id, action: '陪玩考核' })
  const { order_no } = addOrder(world, {
    ...{ uid: user.uid, service_id, talent_uids: [examiner.uid], quantity: 1, price },
    ...payment,
    exam: { examiner_pass: 0, club_pass: 0, examiner_remark: '', end_time: '' },
  })
  return { order_no }
}

/** The examiner's verdict; the club has the last word on those who passed. */
export function judgeExam(world: World, order: Order, passed: boolean) {
  const { exam } = order
  if (!exam) return
  const end_time = beijingTime()
  Object.assign(exam, { examiner_pass: passed ? 1 : 2, end_time })
  endOrderRoom(world, order)
  if (passed) {
    order.talent_status = 4
    setTimeout(() => {
      exam.club_pass = 1
      Object.assign(order, { status: 3, talent_status: 5, finish_time: beijingTime() })
    }, world.clubVerdictMs).unref()
  } else Object.assign(order, { status: 3, talent_status: 6, finish_time: end_time })
}
