import type { CsDispatchOrderItem } from '../dispatch/csRecords'
import { type CsTransferResult, getCsOrderList, getCsRequestList } from './csOrderApi'

const silent = { silent: true }

/** What a transfer has made of an order: a request for whoever takes it, or the next order. */
export async function findTransfer(
  { orderNo, clubId: club_id, buyer }: CsDispatchOrderItem,
  way: 'publish' | 'assign',
): Promise<CsTransferResult | undefined> {
  if (way === 'publish') {
    const { list } = await getCsRequestList({ club_id, keyword: orderNo }, silent)
    const request = list.find((one) => one.transfer_from_order_no === orderNo)
    return request && { mode: 'request', request_id: request.id }
  }
  const { list } = await getCsOrderList({ club_id, keyword: `${buyer.uid}` }, silent)
  const next = list.find((one) => one.transfer_from === orderNo)
  return next && { order_no: next.order_no }
}
