import { computed, type Ref, ref, watch } from 'vue'
import type { Order } from '@/client/core/api/talentOrder'
import type { RoomMemberRecord } from '@/client/core/api/voiceRecords'
import { showToast } from '@/client/core/http/toast'
import type { OrderRoles } from '../orderRoles'
import { useOrderRoomStore } from '../state/store'
import { submitEndConfirmation } from '../state/submitEndConfirmation'
import { useOrderEndConfirmation } from '../state/useOrderEndConfirmation'

interface OrderEndOptions {
  /** The route's; may be empty. */
  orderNo: Readonly<Ref<string>>
  order: Readonly<Ref<Order | null>>
  roles: Readonly<Ref<OrderRoles>>
  /** As the server lists them. */
  members: Readonly<Ref<readonly RoomMemberRecord[]>>
}

export type OrderEnd = ReturnType<typeof useOrderEnd>

/** How the service ends, for the section, the button and the dialogs of the order's room. */
export function useOrderEnd({ orderNo, order, roles, members }: OrderEndOptions) {
  const store = useOrderRoomStore()
  const progress = useOrderEndConfirmation(orderNo, order, members)
  const { hasSelfConfirmed, endParticipantRows } = progress

  /** The question before the own confirmation. */
  const asking = ref(false)
  const submitting = ref(false)
  // The room tells the user's own word too, when its answer gets lost. What is renewed goes on.
  watch([hasSelfConfirmed, () => store.latestOrderRenewal], () => {
    asking.value = false
  })

  function endService(): void {
    if (!roles.value.inService) showToast('仅已接单状态的订单可结束服务', 'error')
    else if (hasSelfConfirmed.value) store.isOrderEndTold = true
    else asking.value = true
  }

  async function confirmEnd(): Promise<void> {
    if (!orderNo.value || submitting.value || hasSelfConfirmed.value) return
    submitting.value = true
    try {
      const endRole = roles.value.isBuyer ? 'user' : 'talent'
      await submitEndConfirmation(orderNo.value, { endRole })
      asking.value = false
      // The last one to agree has left the room by now.
      if (hasSelfConfirmed.value) store.isOrderEndTold = true
    } catch {
      // The user has been told, and may try again.
    } finally {
      submitting.value = false
    }
  }

  const confirmedCount = computed(
    () => endParticipantRows.value.filter(({ confirmed }) => confirmed).length,
  )
  return {
    ...progress,
    confirmedCount,
    clubId: computed(() => roles.value.clubId),
    /** Guests only see how far it has come. */
    isAsked: computed(() => roles.value.inService),
    asking,
    submitting,
    /** Whether the dialog tells how far the end has come. */
    isTold: computed(() => roles.value.inService && store.isOrderEndTold && !asking.value),
    dismiss: () => {
      store.isOrderEndTold = false
    },
    /** What the buttons of the page do. */
    endService,
    confirmEnd,
  }
}
