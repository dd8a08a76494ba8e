import { whenever } from '@vueuse/core'
import { ref, shallowRef } from 'vue'
import { useClubCustomerService } from '@/client/core/dialogs/useClubCustomerService'
import { useEnterOrderRoom } from '@/client/core/dialogs/useEnterOrderRoom'
import { showToast } from '@/client/core/http/toast'
import { useMessageWindowLauncher } from '@/client/core/im/messageWindow'
import { useCustomerOrderConfirmDialog } from '@/client/ordering/confirm/useCustomerOrderConfirmDialog'
import type { OrderActionKind } from '../cards/actionMeta'
import { cardButtons, type OrderCardEvent } from '../cards/cardButtons'
import { useOrderActionConfirm } from '../cards/useOrderActionConfirm'
import { companionChatTarget, type OrderCompanion } from '../records/chatTargets'
import type { UserOrderItem } from '../records/userOrderItem'
import type { useOrderCentreList } from './useOrderCentreList'

type OrderCentreList = ReturnType<typeof useOrderCentreList>
type DialogName = 'contact' | 'review' | 'viewReview' | 'renewPay'

/** What the buttons of an order's card open and do. */
export function useOrderDialogs({
  activeTab,
  orderList,
  refreshInPlace: refresh,
}: Pick<OrderCentreList, 'activeTab' | 'orderList' | 'refreshInPlace'>) {
  const { openOrderChat } = useMessageWindowLauncher()
  const { enterRoom } = useEnterOrderRoom()
  const action = useOrderActionConfirm({ activeTab, orderList, onSuccess: refresh })
  const payment = useCustomerOrderConfirmDialog({ onConfirmed: refresh })

  /** Whose room is being entered; one at a time. */
  const enteringOrderNo = ref('')
  const dialog = ref<DialogName>()
  /** As it was when its dialog opened: the list goes on changing, and the dialog has to fade out. */
  const row = shallowRef<UserOrderItem>()

  const ask = (kind: OrderActionKind) => (order: UserOrderItem) =>
    action.openConfirm(kind, order.orderNo)
  const show = (name: DialogName) => (order: UserOrderItem) => {
    row.value = { ...order }
    dialog.value = name
  }

  /** The button that was pressed last. */
  const pressed = shallowRef<{ event: OrderCardEvent; orderNo: string }>()
  function act(event: OrderCardEvent, order: UserOrderItem): void {
    pressed.value = { event, orderNo: order.orderNo }
    handlers[event](order)
  }
  // What it asked or offered goes with it: the order was changed elsewhere, or here without an answer.
  whenever(
    () => {
      const { event, orderNo } = pressed.value ?? {}
      const listed = orderList.value.find((one) => one.orderNo === orderNo)
      return listed && !cardButtons(listed).some((button) => button.event === event)
    },
    () => {
      dialog.value = undefined
      action.confirmOpen.value = false
      payment.reset()
    },
  )

  /** By the button of the card. */
  const handlers: Record<OrderCardEvent, (order: UserOrderItem) => void> = {
    payment: payment.openFromUserProfileOrder,
    renewPay: show('renewPay'),
    contact,
    contactService: ({ clubId = 0 }) => useClubCustomerService().openCustomerService(clubId),
    enterRoom: enter,
    accept: ask('accept'),
    refuse: ask('refuse'),
    cancel: ask('cancel'),
    endService: ask('endService'),
    review: show('review'),
    viewReview: show('viewReview'),
    examReviewPass: ask('examReviewPass'),
    examReviewFail: ask('examReviewFail'),
  }

  const reachable = ({ companions = [] }: UserOrderItem) =>
    companions.filter(({ talentUid, imUserId }) => talentUid > 0 || imUserId)

  function contact(order: UserOrderItem): void {
    const [companion, ...others] = reachable(order)
    const target = (companion && companionChatTarget(companion)) ?? order.chatPayload
    if (others.length) show('contact')(order)
    else if (target) openOrderChat(target)
  }

  function contactCompanion(companion: OrderCompanion): void {
    const target = companionChatTarget(companion)
    if (!target) {
      showToast('无法联系该陪玩', 'error')
      return
    }
    dialog.value = undefined
    openOrderChat(target)
  }

  async function enter({ roomId, orderNo }: UserOrderItem): Promise<void> {
    if (!roomId || enteringOrderNo.value) return
    enteringOrderNo.value = orderNo
    await enterRoom({ roomId, orderNo }).finally(() => {
      enteringOrderNo.value = ''
    })
  }

  return {
    act,
    action,
    payment,
    enteringOrderNo,
    dialog,
    row,
    reachable,
    contactCompanion,
    refresh,
  }
}
