import { TalentOrderStatus } from '@/client/core/api/talentOrder'
import { ExamOrderStatus } from '@/client/ordering/domain/orderStatus'
import { isExamRow, type UserOrderItem } from '../records/userOrderItem'

const serviceTones: Record<number, 'warning' | 'success' | 'danger'> = {
  [TalentOrderStatus.PENDING_ACCEPT]: 'warning',
  [TalentOrderStatus.ACCEPTED]: 'success',
  [TalentOrderStatus.REFUSED]: 'danger',
  [TalentOrderStatus.CANCELLED]: 'danger',
}
const examTones: typeof serviceTones = {
  [ExamOrderStatus.PENDING_ACCEPT]: 'warning',
  [ExamOrderStatus.IN_EXAM]: 'success',
  [ExamOrderStatus.REFUSED]: 'danger',
  [ExamOrderStatus.CANCELLED]: 'danger',
  [ExamOrderStatus.FAILED]: 'danger',
}

/** The colour of the badge that names an order's status. */
export function statusTone(row: UserOrderItem) {
  if (row.refunded) return 'danger'
  if (row.unpaid) return 'warning'
  const tones = isExamRow(row) ? examTones : serviceTones
  return tones[row.detailStatus ?? -1] ?? 'neutral'
}
