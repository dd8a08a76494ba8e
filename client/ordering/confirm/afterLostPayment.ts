import type { RawRecord } from '@/client/core/api/readers'
import { getOrderDetail } from '@/client/core/api/talentOrder'
import { afterLostAnswer } from '@/client/core/http/afterLostAnswer'

/** An order's record tells whether it was paid. */
export const afterLostPayment = <Answer>(
  orderNo: string,
  answerIn: (order: RawRecord) => Answer | undefined,
) => afterLostAnswer(async () => answerIn(await getOrderDetail(orderNo, { silent: true })))
