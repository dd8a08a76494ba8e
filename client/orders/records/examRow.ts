import { DIAMOND } from '@/client/core/api/currency'
import { readText } from '@/client/core/api/readers'
import { resolveAvatarUrl } from '@/client/core/identity/pictures'
import { isOrderTypeOne, isPendingPaymentOrder } from '@/client/ordering/domain/orderStatus'
import { examDetailFields } from './examDetail'
import { firstAmount, firstText, payment, servedOrderFields } from './rowFields'
import type { OrderRecord } from './schema'
import type { UserOrderItem } from './userOrderItem'

export function mapExamOrderRow(
  order: OrderRecord,
  kind: 'exam-order' | 'examiner-order',
): UserOrderItem {
  const { title, body, order_price, pay_price } = order
  const exam = examDetailFields(order.detail)
  const price = firstAmount(order_price, pay_price)
  const asCandidate = kind === 'exam-order'
  return {
    ...servedOrderFields(order, kind),
    orderName: firstText(body, title),
    productTitle: firstText(title, body),
    productSubtitle: (readText(title) && readText(body)) ?? '',
    guildName: firstText(exam.clubName, order.order_type_name),
    clubName: firstText(exam.clubName),
    companionName: firstText(order.chat_nickname),
    contactRoleLabel: asCandidate ? '考官' : '考生',
    companionAvatar: resolveAvatarUrl(),
    coverUrl: readText(order.cover),
    price,
    priceUnit: `${DIAMOND.name}/次`,
    quantity: order.quantity ?? 1,
    quantityUnit: '次',
    actualPayment: payment(order),
    needsPayment: asCandidate && !isOrderTypeOne(order.order_type) && isPendingPaymentOrder(order),
    examLevel: exam.examLevel,
    passLevel: exam.passLevel,
    examPrice: exam.examPrice || price,
    refuseReason: exam.refuseReason || undefined,
    examinerRemark: exam.examinerRemark || undefined,
    examAcceptTime: exam.acceptTime || undefined,
    examEndTime: exam.endTime || undefined,
    examinerPassText: exam.examinerPassText || undefined,
    clubPassText: exam.clubPassText || undefined,
  }
}
