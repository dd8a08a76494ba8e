import { getOrderDetail, type Order } from '@/client/core/api/talentOrder'
import { afterLostAnswer } from '@/client/core/http/afterLostAnswer'

/** Whether an order's record says that nothing is to be paid there any more. */
export const isSettled = (
  orderNo: string,
  awaitsPayment: (order: Order) => boolean,
): Promise<boolean> =>
  getOrderDetail(orderNo, { silent: true }).then(
    (order) => !awaitsPayment(order),
    () => false,
  )

/** An order's record tells whether it was paid. */
export const afterLostPayment = <Answer>(
  orderNo: string,
  answerIn: (order: Order) => Answer | undefined,
) => afterLostAnswer(async () => answerIn(await getOrderDetail(orderNo, { silent: true })))
