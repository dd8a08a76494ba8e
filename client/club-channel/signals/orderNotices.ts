import { tryOnScopeDispose } from '@vueuse/core'
import { useImStore } from '@/client/core/im/store'
import { useUserStore } from '@/client/core/stores/user'
import { watchCsOrderConfirm, watchCsOrderRenew } from '@/client/desk/signals/watchCsOrder'
import { useCustomerOrderConfirmDialog } from '@/client/ordering/confirm/useCustomerOrderConfirmDialog'

/** Orders that customer service places for the user while both are in the room. */
export function useOrderNotices(getClubId: () => number) {
  const confirmation = useCustomerOrderConfirmDialog({})
  let endWatches: (() => void)[] = []

  function bindCsOrderNoticeListener(imGroupId: string): void {
    unbindCsOrderNoticeListener()
    const room = {
      includeSystemNoticeC2c: false,
      getImGroupId: () => imGroupId,
      getSelfUid: () => useUserStore().profile?.uid,
      getSelfImUserId: () => useImStore().credential?.im_user_id,
    }
    endWatches = [
      watchCsOrderConfirm({
        ...room,
        onConfirm: (order) => confirmation.openFromCsPayload(order, getClubId()),
      }),
      watchCsOrderRenew({
        ...room,
        onRenew: (renewal) => confirmation.openFromRenewPayload(renewal, getClubId()),
      }),
    ]
  }

  function unbindCsOrderNoticeListener(): void {
    for (const end of endWatches) end()
    endWatches = []
    confirmation.reset()
    confirmation.resetRenew()
  }
  tryOnScopeDispose(unbindCsOrderNoticeListener)

  return { confirmation, bindCsOrderNoticeListener, unbindCsOrderNoticeListener }
}
