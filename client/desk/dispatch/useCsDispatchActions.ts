import { DIAMOND } from '@/client/core/api/currency'
import { getTalentRequestDetail } from '@/client/core/api/talentRequest'
import { type AppConfirmRequest, showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { afterLostAnswer, sentAgain } from '@/client/core/http/afterLostAnswer'
import { attempt } from '@/client/core/http/attempt'
import { showToast } from '@/client/core/http/toast'
import { normalizeImUserId } from '@/client/core/im/ids'
import { useMessageWindowLauncher } from '@/client/core/im/messageWindow'
import { returnFocus } from '@/client/core/ui/useOverlayListeners'
import { isolated } from '@/shared/utils/isolated'
import {
  CsOrderStatus,
  cancelCsOrder,
  cancelCsRequest,
  endCsOrder,
  getCsOrderList,
} from '../cs-order/csOrderApi'
import type { CsUserBrief } from './csBriefs'
import {
  type CsDispatchOrderItem,
  type CsDispatchRequestItem,
  mapCsDispatchOrder,
} from './csRecords'

const silent = { silent: true }

/** Nothing for one that is over. */
async function readOrder({ orderNo, clubId: club_id }: CsDispatchOrderItem) {
  const { list } = await getCsOrderList({ club_id, keyword: orderNo }, silent)
  return list.map(mapCsDispatchOrder).find((one) => one.orderNo === orderNo)
}

/** Since the list was read its customer may have paid, or paid for more: that has to be asked anew. */
async function isOrderAsShown(shown: CsDispatchOrderItem): Promise<boolean> {
  const now = await readOrder(shown)
  return now?.status === shown.status && now.payPriceValue === shown.payPriceValue
}

const onceOver = (order: CsDispatchOrderItem) =>
  afterLostAnswer<Awaited<ReturnType<typeof cancelCsOrder>>>(async () =>
    (await readOrder(order)) ? undefined : {},
  )

async function isRequestAsShown(shown: CsDispatchRequestItem): Promise<boolean> {
  const { status = 0, add_price = 0 } = await getTalentRequestDetail(shown.requestId, silent)
  return status === shown.status && add_price === shown.addPrice
}

const tellChange = (what: string) => showToast(`${what}有变动，请确认后再操作`, 'warning')

/** What customer service does with a card at once; what needs a form has its own dialog. */
export function useCsDispatchActions(reload: () => unknown) {
  const { openOrderChat } = useMessageWindowLauncher()

  async function askAndRun(
    question: AppConfirmRequest,
    run: () => Promise<unknown>,
    failed: string,
  ): Promise<void> {
    const pressed = document.activeElement
    if (!(await showAppConfirm({ ...question, destructive: true }))) return
    returnFocus(pressed)
    if (await attempt(run(), { failed })) reload()
  }

  const cancelRequest = (request: CsDispatchRequestItem) => {
    const { requestId, buyer } = request
    return askAndRun(
      {
        title: '确认取消需求？',
        description: `需求单 #${requestId}（老板 ${isolated(buyer.nickname)}）取消后不可恢复，达人将不再抢单。`,
        confirmLabel: '取消需求',
      },
      async () => {
        if (!(await isRequestAsShown(request))) return tellChange('需求')
        const cancel = () => cancelCsRequest({ request_id: requestId }, silent)
        const answer = await cancel().catch(afterLostAnswer(sentAgain(cancel)))
        if (answer.status === 'processed') return showToast('该需求此前已被处理', 'info')
        const { transfer_reverted } = answer
        showToast(transfer_reverted ? '需求已取消，来源订单已恢复进行中' : '需求已取消', 'success')
      },
      '取消需求失败',
    )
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
        if (!(await isOrderAsShown(order))) return tellChange('订单')
        await endCsOrder({ order_no: orderNo }, silent).catch(onceOver(order))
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
        if (!(await isOrderAsShown(order))) return tellChange('订单')
        const body = { order_no: orderNo }
        const answer = await cancelCsOrder(body, silent).catch(onceOver(order))
        const refund = `已取消，${answer.pay_price ?? 0}${DIAMOND.name}将原路退回`
        showToast(answer.refunded ? refund : '订单已取消', 'success')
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
