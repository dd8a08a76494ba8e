import { whenever } from '@vueuse/core'
import { computed, onScopeDispose, proxyRefs, type Ref, reactive, ref, watch } from 'vue'
import { readPositiveInteger } from '@/client/core/api/readers'
import { getTalentRequestList, requestIdOf } from '@/client/core/api/talentRequest'
import { AcceptOrderHallOwner } from '@/client/core/hall/state'
import { afterLostAnswer } from '@/client/core/http/afterLostAnswer'
import { attempt } from '@/client/core/http/attempt'
import { showToast } from '@/client/core/http/toast'
import { useRecordedSend } from '@/client/core/payment/useRecordedSend'
import { TalentRequestStatus } from '@/client/ordering/domain/orderStatus'
import { toNonNegativeIntOrEmpty } from '@/client/ordering/domain/quantities'
import { hasBecomeOrder } from '@/client/ordering/request/orderOfRequest'
import { useClubPlaceOrderFlow } from '@/client/ordering/request/useClubPlaceOrderFlow'
import { useClubPlaceOrderForm } from '@/client/ordering/self-order/useClubPlaceOrderForm'
import { mapCsCustomerBrief } from '../dispatch/csBriefs'
import { useOrderManageDrawer } from '../dispatch/orderManageDrawer'
import {
  createCsRequest,
  placeCsOrder,
  placeCsOrderWithCoupon,
  type ServiceTalent,
  selectCsRequestTalents,
  type TalentUnitPrice,
} from './csOrderApi'
import { findBuyerPendingRequest } from './findBuyerPendingRequest'
import { buildCsSelectTalentsPayload, csOrderBody, csRequestBody } from './orderBodies'
import { placedCsOrders } from './placedCsOrders'
import { useCsBuyer } from './useCsBuyer'

export interface CsOrderProps {
  clubId: number
  /** The voice room in which the customer sits. */
  roomId?: number
  /** The customer; without one it is searched for. */
  targetUid?: number
  targetNickname?: string
  avatar?: string
  /** A request to go on with. */
  initialWaitingRequestId?: number
  /** Goes on with the request that the customer has open, if any. */
  autoEnterWaiting?: boolean
}

interface Outcomes {
  onPlaced: (orderNo: string) => void
  onPublished: (requestId: number) => void
}

export type CsOrder = ReturnType<typeof useCsOrder>

/** Without an answer it may have worked all the same: a look comes before any word of a failure. */
const toldHere = { skipErrorToast: true }

/** What customer service settles for one customer, from the first choice to the placed order. */
export function useCsOrder(
  open: Ref<boolean>,
  { clubId, roomId, targetUid = 0, targetNickname, avatar, ...resumed }: CsOrderProps,
  { onPlaced, onPublished }: Outcomes,
) {
  const target = { uid: targetUid, nickname: targetNickname, avatar }
  const customer = proxyRefs(
    useCsBuyer(clubId, targetUid > 0 ? mapCsCustomerBrief(target, 0) : undefined),
  )
  const order = reactive(useClubPlaceOrderForm({ clubId }))
  const typedPrice = ref('')
  const customPrice = computed(() => toNonNegativeIntOrEmpty(typedPrice.value) || undefined)
  /** Of one round or hour, where a talent has no price of their own. */
  const unitPrice = computed(() => customPrice.value ?? order.selectedService?.price ?? 0)
  const wish = () => ({
    buyerUid: customer.uid,
    form: order.form,
    customPrice: customPrice.value,
  })
  const couponId = () => (customer.useCoupon ? customer.couponId : 0)

  const flow = proxyRefs(
    useClubPlaceOrderFlow({
      clubId,
      form: order.form,
      companionOptions: () => order.companionOptions,
      imOwner: AcceptOrderHallOwner.CS_DISPATCH,
      joinHallWhileIdle: false,
      persistDraft: false,
      pendingRequestId: () => resumed.initialWaitingRequestId ?? 0,
      loadPendingRequest: async () => (resumed.autoEnterWaiting ? findRequest() : null),
      async createRequest() {
        const answer = await createCsRequest(csRequestBody(wish(), couponId()), toldHere).catch(
          afterLostAnswer(findPublished),
        )
        const request = answer.request_id ? answer : ((await findPublished()) ?? answer)
        if (request.request_id) onPublished(request.request_id)
        useOrderManageDrawer().bumpOrderManageDataVersion()
        return request
      },
      async selectTalents(choice) {
        const body = buildCsSelectTalentsPayload(choice)
        const result = await selectCsRequestTalents(body, toldHere).catch(
          afterLostAnswer(async () =>
            (await hasBecomeOrder(choice.request_id)) ? { order_no: '' } : undefined,
          ),
        )
        // Also when the dialog was closed meanwhile.
        showToast('代客发单成功，等待老板确认', 'success')
        onPlaced(result.order_no ?? '')
        return result
      },
      async onSelectSuccess() {
        open.value = false
      },
    }),
  )

  async function findRequest() {
    const found = await findBuyerPendingRequest(customer.uid, (page, size) => {
      const query = { role: 'cs', status: TalentRequestStatus.PENDING, club_id: clubId } as const
      return getTalentRequestList({ ...query, page, size }, { silent: true })
    })
    // What customers publish themselves is theirs to go on with.
    return found && readPositiveInteger(found.cs_uid) ? found : null
  }

  /** A customer has no more than one open. */
  async function findPublished() {
    const found = await findRequest()
    return found ? { request_id: requestIdOf(found) } : undefined
  }

  const chosen = ref<ServiceTalent[]>([])
  watch([() => customer.uid, () => order.form.serviceId, () => order.form.companionTypeId], () => {
    chosen.value = []
  })

  const placing = ref(false)
  const sendRecorded = useRecordedSend('cs order', open)
  const canOrder = computed(
    () => customer.uid > 0 && order.canSubmitForm && !placing.value && !flow.submitting,
  )

  async function placeOrder(unitPrices: TalentUnitPrice[]): Promise<void> {
    if (placing.value) return
    placing.value = true
    const body = csOrderBody(wish(), unitPrices, roomId)
    const coupon_id = couponId()
    const wanted = { ...body, coupon_id }
    const send = () =>
      coupon_id
        ? placeCsOrderWithCoupon({ ...body, coupon_id }, toldHere)
        : placeCsOrder(body, toldHere)
    const isPlaced = await attempt(
      sendRecorded(wanted, send, placedCsOrders(clubId, wanted)).then((placed) =>
        onPlaced(placed.order_no ?? ''),
      ),
      { done: '代下单成功，等待老板确认', failed: '代下单失败' },
    )
    placing.value = false
    if (isPlaced) open.value = false
  }

  void order.loadFilters()
  void flow.bootstrapForClub()
  whenever(() => !open.value, flow.teardown)
  onScopeDispose(() => {
    flow.resetToForm()
    void flow.teardown()
  })

  return {
    customer,
    /** The customer is given, not chosen. */
    isFixed: targetUid > 0,
    order,
    typedPrice,
    customPrice,
    unitPrice,
    flow,
    chosen,
    placing,
    canPublish: computed(() => canOrder.value && customer.publishBlock !== 'blocked'),
    canPlace: computed(() => canOrder.value && chosen.value.length === flow.requiredTalentCount),
    placeOrder,
  }
}
