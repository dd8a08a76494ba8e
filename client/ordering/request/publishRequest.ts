import { toValue } from 'vue'
import type { PayParams } from '@/client/core/api/currency'
import { getUnfinishedTalentRequests } from '@/client/core/api/talentRequest'
import { afterLostAnswer } from '@/client/core/http/afterLostAnswer'
import { getRequestErrorMessage, isRefusedByServer } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { requiredTalentCountOf } from '../domain/clubOrderFilters'
import { createRequestBody } from '../domain/requestBody'
import { type CreateRequestResult, createTalentRequest } from '../orderingApi'
import { useActiveRequestStore } from './activeRequestStore'
import type { PlaceOrderFlowOptions } from './flowOptions'
import type { usePublishedDraft } from './usePublishedDraft'

interface Published {
  requestId: number
  record: Partial<CreateRequestResult>
  payment?: PayParams
}

/**
 * Publishes the form, and tells the customer of a failure. "exists": there is a request already.
 * What is published is followed and remembered even when its screen has gone meanwhile.
 */
export async function publishRequest(
  options: PlaceOrderFlowOptions,
  kept: ReturnType<typeof usePublishedDraft>,
): Promise<Published | 'exists' | undefined> {
  const body = createRequestBody(options.form)
  const payment = options.paymentParams && { ...toValue(options.paymentParams) }
  const draft = options.onCaptureFormDraft?.()
  const requests = useActiveRequestStore()
  const isOwn = !options.createRequest

  const createOwn = () =>
    createTalentRequest({ ...body, ...payment }, { skipErrorToast: true }).catch(
      afterLostAnswer(async () => {
        const { list } = await getUnfinishedTalentRequests(undefined, { silent: true })
        if (!list.length) return
        void requests.bootstrap()
        return 'exists' as const
      }),
    )
  // The client may end before the answer; the request is then found again with its payment.
  const restoreDraft = draft && kept.replace(draft)
  try {
    const record = await (options.createRequest ?? createOwn)()
    if (record === 'exists') return record
    const { request_id: requestId } = record
    if (!requestId) {
      showToast('发布成功但未返回 request_id', 'error')
      return 'exists'
    }
    if (isOwn) {
      requests.startTracking({
        ...record,
        id: requestId,
        club_id: toValue(options.clubId),
        companion_count: requiredTalentCountOf(
          body.companion_type,
          toValue(options.companionOptions),
        ),
        quantity: body.quantity,
        created_at: new Date().toISOString(),
      })
    }
    return { requestId, record, payment }
  } catch (failure) {
    // An open request keeps the payment that it was published with.
    if (isRefusedByServer(failure)) restoreDraft?.()
    const reason = getRequestErrorMessage(failure, '发布需求失败')
    showToast(reason, 'error')
    return /已存在|已有|进行中|未完成|重复/.test(reason) ? 'exists' : undefined
  }
}
