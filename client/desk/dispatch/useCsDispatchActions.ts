import { DIAMOND } from '@/client/core/api/currency'
import { type AppConfirmRequest, showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { attempt } from '@/client/core/http/attempt'
import { showToast } from '@/client/core/http/toast'
import { normalizeImUserId } from '@/client/core/im/ids'
import { useMessageWindowLauncher } from '@/client/core/im/messageWindow'
import { isolated } from '@/shared/utils/isolated'
import { CsOrderStatus, cancelCsOrder, cancelCsRequest, endCsOrder } from '../cs-order/csOrderApi'
import type { CsUserBrief } from './csBriefs'
import type { CsDispatchOrderItem, CsDispatchRequestItem } from './csRecords'
import type { CsDispatchList } from './useCsDispatchList'

const silent = { silent: true }

/** What customer service does with a card at once; what needs a form has its own dialog. */
export function useCsDispatchActions({ items, load }: Pick<CsDispatchList, 'items' | 'load'>) {
  const { openOrderChat } = useMessageWindowLauncher()

  async function askAndRun(
    question: AppConfirmRequest,
    run: () => Promise<unknown>,
    failed: string,
  ): Promise<void> {
    const pressed = document.activeElement as HTMLElement | null
    if (!(await showAppConfirm({ ...question, destructive: true }))) return
    // The question gives the focus back once it has faded; its card may be gone by then, and with it
    // the place from which the keyboard goes on.
    pressed?.focus({ preventScroll: true })
    if (await attempt(run(), { failed })) load()
  }

  const cancelRequest = ({ requestId, buyer }: CsDispatchRequestItem) =>
    askAndRun(
      {
        title: '确认取消需求？',
        description: `需求单 #${requestId}（老板 ${isolated(buyer.nickname)}）取消后不可恢复，达人将不再抢单。`,
        confirmLabel: '取消需求',
      },
      async () => {
        const answer = await cancelCsRequest({ request_id: requestId }, silent)
        if (answer.status === 'processed') return showToast('该需求此前已被处理', 'info')
        const reverted = answer.transfer_reverted === true
        showToast(reverted ? '需求已取消，来源订单已恢复进行中' : '需求已取消', 'success')
      },
      '取消需求失败',
    )

  /** Its customer may have paid meanwhile, or paid for more: that has to be asked anew. */
  async function hasChanged({ orderNo, status, totalPrice }: CsDispatchOrderItem) {
    await load()
    const now = items.value.find(({ key }) => key === orderNo)
    if (now?.kind !== 'order') return false
    if (now.order.status === status && now.order.totalPrice === totalPrice) return false
    showToast('订单有变动，请确认后再操作', 'warning')
    return true
  }

  const endOrder = (order: CsDispatchOrderItem) => {
    const { orderNo, totalPrice } = order
    return askAndRun(
      {
        title: '确认结单？',
        description: `订单 ${orderNo} 将被强制结束并进入结算队列，实付 ${totalPrice}。`,
        confirmLabel: '结单',
      },
      async () => {
        if (await hasChanged(order)) return
        await endCsOrder({ order_no: orderNo }, silent)
        showToast('结单成功', 'success')
      },
      '结单失败',
    )
  }

  const cancelOrder = (order: CsDispatchOrderItem) => {
    const { orderNo, status, totalPrice } = order
    return askAndRun(
      {
        title: '确认取消订单？',
        description:
          status === CsOrderStatus.PENDING_CONFIRM
            ? `订单 ${orderNo} 取消后不可恢复。`
            : `订单 ${orderNo} 取消后不可恢复；当前订单已实付 ${totalPrice} 将原路退回给客户。`,
        confirmLabel: '取消订单',
      },
      async () => {
        if (await hasChanged(order)) return
        const answer = await cancelCsOrder({ order_no: orderNo }, silent)
        const refund = `已取消，${answer.pay_price ?? 0}${DIAMOND.name}将原路退回`
        showToast(answer.refunded === true ? refund : '订单已取消', 'success')
      },
      '取消订单失败',
    )
  }

  function contact({ uid, nickname: name, avatar }: CsUserBrief): void {
    if (uid <= 0) return
    openOrderChat({ uid, im_user_id: normalizeImUserId(uid), name, avatar })
  }

  return { cancelRequest, endOrder, cancelOrder, contact }
}
