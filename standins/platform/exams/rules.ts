import { beijingTime } from '../clock'
import { endOrderRoom } from '../orders/orderRooms'
import type { Order } from '../orders/records'
import type { World } from '../world'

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
