import { endOrderService, getOrderDetail } from '@/client/core/api/talentOrder'
import { afterLostAnswer } from '@/client/core/http/afterLostAnswer'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useUserStore } from '@/client/core/stores/user'
import { isOrderOver } from '../orderRoles'
import { isOrderCompleted } from './completedOrders'
import {
  hasConfirmedOrderEnd,
  isOrderEndConfirmed,
  markOrderEndConfirmed,
  recordOrderEndConfirmation,
} from './endConfirmations'

interface EndOptions {
  endRole?: 'user' | 'talent'
  /** With a toast about the success; failures are always told. */
  notify?: boolean
}

type EndResult = 'confirmed' | 'already_confirmed'

const running = new Map<string, Promise<EndResult>>()

/** The user agrees to end the service; all who ask at the same time share one answer. */
export async function submitEndConfirmation(
  orderNo: string,
  { endRole, notify = true }: EndOptions = {},
): Promise<EndResult> {
  const order_no = orderNo.trim()
  if (!order_no) throw new Error('缺少订单号')
  const role = endRole === 'talent' ? endRole : 'user'
  const key = `${role} of ${order_no}`
  const submission = running.get(key) ?? submit(order_no, role, notify)
  running.set(key, submission)
  return submission.finally(() => running.delete(key))
}

async function submit(
  order_no: string,
  role: 'user' | 'talent',
  notify: boolean,
): Promise<EndResult> {
  const result = isOrderEndConfirmed(order_no) ? 'already_confirmed' : 'confirmed'
  const readOrder = () => getOrderDetail(order_no, { silent: true })
  try {
    await endOrderService(order_no, { endRole: role }, { silent: true }).catch(
      // Whoever is in the order's room is told there, perhaps a moment later.
      afterLostAnswer(
        async () => hasConfirmedOrderEnd(order_no) || isOrderOver(await readOrder()) || undefined,
      ),
    )
  } catch (failure) {
    showToast(getRequestErrorMessage(failure, '结束服务失败'), 'error')
    throw failure
  }
  // The last one to agree waits for nobody. Whoever is in the order's room is told of its end there.
  const order = await readOrder().catch(() => null)
  if (isOrderCompleted(order_no)) return result
  if (isOrderOver(order)) {
    showToast('订单已完成', 'success')
    return result
  }

  markOrderEndConfirmed(order_no)
  const { uid, nickname = '' } = useUserStore().profile ?? {}
  if (uid) {
    recordOrderEndConfirmation({ order_no, uid, nickname: nickname.trim() || '我', role, time: '' })
  }
  if (!notify) return result
  if (result === 'confirmed') showToast('已提交结束确认，等待其他成员确认', 'success')
  else showToast('您已确认结束，请等待其他成员确认', 'info')
  return result
}
