import { type RawRecord, readObject } from '@/client/core/api/readers'
import { getOrderDetail } from '@/client/core/api/talentOrder'
import { afterLostAnswer } from '@/client/core/http/afterLostAnswer'

/** Whether an order's record says that nothing is to be paid there any more. */
export const isSettled = (
  orderNo: string,
  awaitsPayment: (order: RawRecord) => boolean,
): Promise<boolean> =>
  getOrderDetail(orderNo, { silent: true }).then(
    (order) => readObject(order) !== undefined && !awaitsPayment(order),
    () => false,
  )

/** An order's record tells whether it was paid. */
export const afterLostPayment = <Answer>(
  orderNo: string,
  answerIn: (order: RawRecord) => Answer | undefined,
) => afterLostAnswer(async () => answerIn(await getOrderDetail(orderNo, { silent: true })))
