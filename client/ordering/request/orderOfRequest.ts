import { trimmedText } from '@/client/core/api/readers'
import { getTalentOrderList } from '@/client/core/api/talentOrder'
import { getTalentRequestDetail } from '@/client/core/api/talentRequest'
import { TalentRequestStatus } from '../domain/orderStatus'
import type { SelectResult } from './flowOptions'

const silent = { silent: true }

/** A request that has become an order says so itself. */
export async function hasBecomeOrder(requestId: number): Promise<boolean> {
  const { status } = await getTalentRequestDetail(requestId, silent)
  return status === TalentRequestStatus.SELECTED
}

/** The order is the customer's newest. */
export async function findOrderOfRequest(requestId: number): Promise<SelectResult | undefined> {
  if (!(await hasBecomeOrder(requestId))) return
  const { list } = await getTalentOrderList({ size: 1 }, silent)
  const order_no = trimmedText(list[0]?.order_no)
  return order_no ? { order_no } : undefined
}
