import { computed, type Ref, ref, watch } from 'vue'
import type { RawRecord } from '@/client/core/api/readers'
import { getRequestErrorMessage, isRefusedByServer } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { onOrdersChanged } from '@/client/core/stores/changedOrders'
import { useUserStore } from '@/client/core/stores/user'
import { shownWhile } from '@/client/core/ui/shownWhile'
import { isPaidOrder, isUnpaidOrder } from '../domain/orderStatus'
import { applyStoreCardDiscount } from '../domain/totals'
import { confirmCsOrder } from '../orderingApi'
import { useClubStoreCardPayment } from '../payment/useClubStoreCardPayment'
import { useVoucherSelection } from '../vouchers/useVoucherSelection'
import { afterLostPayment, isSettled } from './afterLostPayment'
import type { CustomerConfirmPayload } from './useCustomerOrderConfirmDialog'

interface OrderConfirmation {
  /** Whose store cards and vouchers can pay. */
  clubId?: number
  payload?: CustomerConfirmPayload
}

/** How the customer pays an order that customer service has placed, and paying it. */
export function useOrderConfirmation(open: Ref<boolean>, props: OrderConfirmation) {
  const user = useUserStore()
  const submitting = ref(false)
  const payment = useClubStoreCardPayment({ clubId: () => props.clubId, preselect: false })
  const price = shownWhile(
    () => open.value,
    () => props.payload?.order_price ?? 0,
  )
  const afterCard = computed(() =>
    applyStoreCardDiscount(price.value, payment.selectedCard.value?.discount),
  )
  const vouchers = useVoucherSelection({
    getClubId: () => props.clubId ?? 0,
    getPayAmount: () => afterCard.value,
    enabled: () => open.value && props.payload !== undefined,
  })

  function begin(): void {
    submitting.value = false
    vouchers.reset()
    payment.selectCard(undefined)
    void payment.loadCards()
    void vouchers.refresh()
  }

  watch(
    [open, () => props.clubId, () => props.payload?.order_no],
    ([isOpen]) => isOpen && begin(),
    { immediate: true },
  )

  /** No retry can work for an order that was cancelled, or paid elsewhere. */
  async function closeSettled(orderNo: string): Promise<void> {
    const awaitsPayment = (order: RawRecord) => order.status == null || isUnpaidOrder(order)
    const isOver = await isSettled(orderNo, awaitsPayment)
    if (isOver && props.payload?.order_no === orderNo) open.value = false
  }

  // Nobody is asked for what was paid on another device.
  onOrdersChanged(() => {
    if (open.value && props.payload) void closeSettled(props.payload.order_no)
  })

  /** Answers the number of the order once it is paid. */
  async function pay(): Promise<string | undefined> {
    const asked = props.payload
    if (!asked || submitting.value) return
    const { order_no } = asked
    const due = () =>
      open.value && props.payload === asked ? vouchers.discountedAmount.value : undefined
    submitting.value = true
    const coupon_id = vouchers.couponId.value || undefined
    const body = { order_no, ...payment.paymentParams.value, coupon_id }
    try {
      if (!(await payment.isDueAsShown(due))) return
      await confirmCsOrder(body, { skipErrorToast: true }).catch(
        afterLostPayment(order_no, (order) => isPaidOrder(order) || undefined),
      )
      showToast('订单确认成功', 'success')
      void user.updateBalance()
      return order_no
    } catch (failure) {
      showToast(getRequestErrorMessage(failure, '确认失败'), 'error')
      void closeSettled(order_no)
      // Without an answer the voucher is as good as before, and the customer's choice has to stay.
      if (isRefusedByServer(failure)) void vouchers.refresh()
    } finally {
      // Another order may stand in the dialog by now.
      if (props.payload?.order_no === order_no) submitting.value = false
    }
  }

  return {
    submitting,
    price,
    afterCard,
    due: vouchers.discountedAmount,
    payment,
    vouchers,
    pay,
  }
}
