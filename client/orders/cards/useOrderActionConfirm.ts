import { computed, type Ref, ref, shallowRef } from 'vue'
import {
  acceptTalentOrder,
  cancelTalentOrder,
  refuseTalentOrder,
  TalentOrderStatus,
} from '@/client/core/api/talentOrder'
import { showToast } from '@/client/core/http/toast'
import { useOrderUnreadStore } from '@/client/core/stores/orderUnread'
import { useUserStore } from '@/client/core/stores/user'
import {
  acceptExamOrder,
  cancelExamOrder,
  refuseExamOrder,
  reviewExamOrder,
} from '@/client/desk/exam/examApi'
import {
  canCancelOrder,
  ExamOrderStatus,
  ExamResult,
  type OrderListKind,
} from '@/client/ordering/domain/orderStatus'
import { isExamRow, type UserOrderItem } from '../records/userOrderItem'
import { submitEndConfirmation } from '../room/state/submitEndConfirmation'
import { actionMetaOf, type OrderActionKind } from './actionMeta'

/** Why an order, as its list shows it now, can't take the action; undefined when it can. */
function refusalOf(
  action: OrderActionKind,
  row: UserOrderItem | undefined,
  listKind: OrderListKind,
): string | undefined {
  const status = row?.detailStatus
  switch (action) {
    case 'cancel':
      if (canCancelOrder(row)) return
      return listKind === 'exam-order'
        ? '仅待接单状态的考试订单可取消'
        : '仅待确认或待接单状态的订单可取消'
    case 'accept':
    case 'refuse':
      return status === TalentOrderStatus.PENDING_ACCEPT ? undefined : '仅待接单状态的订单可操作'
    case 'endService':
      // Exams end by their verdict.
      if (isExamRow({ listKind })) return ''
      return status === TalentOrderStatus.ACCEPTED ? undefined : '仅已接单状态的订单可结束服务'
    default:
      return status === ExamOrderStatus.IN_EXAM ? undefined : '仅考试中状态的订单可评审'
  }
}

function run(action: OrderActionKind, order_no: string, listKind: OrderListKind) {
  const order = { order_no }
  const isExaminer = listKind === 'examiner-order'
  switch (action) {
    case 'accept':
      return isExaminer ? acceptExamOrder(order) : acceptTalentOrder(order)
    case 'refuse':
      return isExaminer ? refuseExamOrder(order) : refuseTalentOrder(order)
    case 'cancel':
      return listKind === 'exam-order' ? cancelExamOrder(order) : cancelTalentOrder(order)
    case 'endService':
      return submitEndConfirmation(order_no, {
        endRole: listKind === 'my-complete' ? 'talent' : 'user',
      })
    case 'examReviewPass':
      return reviewExamOrder({ ...order, pass: ExamResult.PASS })
    case 'examReviewFail':
      return reviewExamOrder({ ...order, pass: ExamResult.FAIL })
  }
}

/** Asks before an order of the list is changed, and changes it. */
export function useOrderActionConfirm({
  activeTab,
  orderList,
  onSuccess,
}: {
  activeTab: Readonly<Ref<OrderListKind>>
  orderList: Readonly<Ref<UserOrderItem[]>>
  onSuccess: () => void
}) {
  /** Stays readable while the dialog fades out. */
  const asked = shallowRef<{ action: OrderActionKind; orderNo: string }>()
  const confirmOpen = ref(false)
  const actionLoading = ref(false)

  const confirmMeta = computed(
    () => asked.value && actionMetaOf(asked.value.action, activeTab.value === 'exam-order'),
  )

  function openConfirm(action: OrderActionKind, orderNo: string): void {
    asked.value = { action, orderNo }
    confirmOpen.value = true
  }

  async function handleConfirmAction(): Promise<void> {
    if (!asked.value?.orderNo.trim() || actionLoading.value) return
    const { action, orderNo } = asked.value
    const row = orderList.value.find((listed) => listed.orderNo === orderNo)
    const refusal = refusalOf(action, row, activeTab.value)
    if (refusal !== undefined) {
      confirmOpen.value = false
      showToast(refusal, 'error')
      return
    }

    actionLoading.value = true
    try {
      await run(action, orderNo, activeTab.value)
    } catch {
      // The user has been told, and may try again.
      return
    } finally {
      actionLoading.value = false
    }
    showToast(confirmMeta.value?.successText ?? '', 'success')
    confirmOpen.value = false
    onSuccess()
    if (action === 'cancel') void useUserStore().updateBalance()
    void useOrderUnreadStore().refreshPendingAcceptCount()
  }

  return { confirmOpen, confirmMeta, actionLoading, openConfirm, handleConfirmAction }
}
