import { toRows } from '@/client/core/api/lists'
import type { RawRecord } from '@/client/core/api/readers'
import {
  getTalentRequestList,
  getUnfinishedTalentRequests,
  type TalentRequest,
} from '@/client/core/api/talentRequest'
import { TalentRequestStatus } from '../domain/orderStatus'
import type { PlaceOrderFlowOptions } from './flowOptions'

interface OpenRequest {
  pending?: RawRecord | null
  /** Placed by customer service. */
  blocking?: TalentRequest
}

/** What the customer has published already, or customer service for them. */
export async function findOpenRequest({
  loadPendingRequest,
}: PlaceOrderFlowOptions): Promise<OpenRequest> {
  if (loadPendingRequest) return { pending: await loadPendingRequest() }
  try {
    const { list } = await getUnfinishedTalentRequests(undefined, { silent: true })
    const [first] = list
    return first?.cs_uid ? { blocking: first } : { pending: first }
  } catch {
    const query = { status: TalentRequestStatus.PENDING, page: 1, size: 1 }
    const answer = await getTalentRequestList(query, { silent: true })
    return { pending: toRows((request) => request)(answer)[0] }
  }
}
