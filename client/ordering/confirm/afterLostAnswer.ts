import type { RawRecord } from '@/client/core/api/readers'
import { getOrderDetail } from '@/client/core/api/talentOrder'
import { isRefusedByServer } from '@/client/core/http/request'

/**
 * A payment may have gone through although its answer is lost: the order's record then gives the
 * answer. Where it gives none, the payment has failed.
 */
export async function afterLostAnswer<Answer>(
  failure: unknown,
  orderNo: string,
  answerIn: (order: RawRecord) => Answer | undefined,
): Promise<Answer> {
  if (isRefusedByServer(failure)) throw failure
  const order = await getOrderDetail(orderNo, { silent: true }).catch(() => undefined)
  const answer = order && answerIn(order)
  if (!answer) throw failure
  return answer
}
