import { getOrderDetail } from '@/client/core/api/talentOrder'
import { numericUidOf } from '@/client/core/im/ids'
import { useUserStore } from '@/client/core/stores/user'
import { orderBuyerUid } from './orderRoles'

/** Whether the user is the one who pays for an order, as the server's own record says. */
export async function checkOrderBuyer(
  orderNo: string,
): Promise<'verified' | 'forbidden' | 'unavailable'> {
  const ownUid = numericUidOf(useUserStore().profile?.uid)
  if (!ownUid) return 'forbidden'
  const order = await getOrderDetail(orderNo, { silent: true }).catch(() => null)
  const buyerUid = orderBuyerUid(order)
  if (!buyerUid) return 'unavailable'
  return buyerUid === ownUid ? 'verified' : 'forbidden'
}
