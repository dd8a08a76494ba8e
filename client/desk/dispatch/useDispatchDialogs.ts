import { useTimeoutFn } from '@vueuse/core'
import { computed, ref, shallowRef } from 'vue'
import type { CsTransferResult } from '../cs-order/csOrderApi'
import type { CsUserBrief } from './csBriefs'
import type { CsDispatchOrderItem, CsDispatchRequestItem } from './csRecords'
import type { CsDispatchList } from './useCsDispatchList'

type DialogName = 'place' | 'renew' | 'transfer'

/** The forms that the dispatch centre opens, one at a time. */
export function useDispatchDialogs({ items, load }: Pick<CsDispatchList, 'items' | 'load'>) {
  /** Once for all that happens together: an order is placed, and its form closes. */
  const { start: reload } = useTimeoutFn(load, 0, { immediate: false })
  const dialog = ref<DialogName>()
  const pressed = shallowRef<CsDispatchOrderItem>()
  /** What is renewed or transferred, as it is listed now: its customer may have paid for more. */
  const order = computed(() => {
    const entry = items.value.find(({ key }) => key === pressed.value?.orderNo)
    return entry?.kind === 'order' ? entry.order : pressed.value
  })
  /** Without a customer one is searched for; a request is gone on with. */
  const placing = shallowRef<{ buyer?: CsUserBrief; requestId?: number }>({})

  const show = (name: DialogName) => (chosen: CsDispatchOrderItem) => {
    pressed.value = chosen
    dialog.value = name
    reload()
  }

  /** One that closes late leaves the next one alone. What failed there may have worked all the same. */
  function close(name: DialogName): void {
    if (dialog.value === name) dialog.value = undefined
    reload()
  }

  function place(buyer?: CsUserBrief, requestId?: number): void {
    placing.value = { buyer, requestId }
    dialog.value = 'place'
  }

  /** When talents are still sought, the staff member goes on waiting for them. */
  function onTransferred({ mode, request_id = 0 }: CsTransferResult): void {
    close('transfer')
    if (mode === 'request' && request_id > 0) place(order.value?.buyer, request_id)
  }

  return {
    dialog,
    order,
    placing,
    close,
    create: () => place(),
    resume: ({ buyer, requestId }: CsDispatchRequestItem) => place(buyer, requestId),
    transfer: show('transfer'),
    renew: show('renew'),
    onTransferred,
    reload,
  }
}
