import { computed, ref, shallowRef, watch } from 'vue'
import {
  acceptTalentOrder,
  cancelTalentOrder,
  getTalentOrderList,
  orderSteps,
  refuseTalentOrder,
  TalentOrderRole,
} from '@/client/core/api/talentOrder'
import { useEnterOrderRoom } from '@/client/core/dialogs/useEnterOrderRoom'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import type { RequestOptions } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useMessageWindowLauncher } from '@/client/core/im/messageWindow'
import { useOrderUnreadStore } from '@/client/core/stores/orderUnread'
import { useUserStore } from '@/client/core/stores/user'
import { submitEndConfirmation } from '@/client/orders/room/state/submitEndConfirmation'
import {
  awaitsRoom,
  canActOn,
  mapTalentOrderListItem,
  orderChatTarget,
  type TalentOrderAction,
  type TalentOrderListItem,
} from './talentOrderItems'
import { talentOrderRoleFor } from './talentOrderRows'

const refusals: Record<TalentOrderAction, string> = {
  accept: '仅待接单状态的订单可操作',
  refuse: '仅待接单状态的订单可操作',
  cancel: '仅待确认或待接单状态的订单可取消',
  endService: '仅已接单状态的订单可结束服务',
}

/** The orders that the user has placed, or serves, and what can be done about them. */
export function useTalentOrderList() {
  const activeRole = ref(talentOrderRoleFor(useUserStore().hasClub))
  const orders = shallowRef<TalentOrderListItem[]>([])
  const loading = ref(false)
  const failed = ref(false)
  const actionLoading = ref(false)
  const hasPendingRoom = computed(() => orders.value.some(awaitsRoom))
  const latest = latestOnly()
  const latestSilent = latestOnly()

  async function read(options: RequestOptions): Promise<TalentOrderListItem[]> {
    const role = activeRole.value
    const { list } = await getTalentOrderList({ role, page: 1, size: 30 }, options)
    return list.flatMap((row) => mapTalentOrderListItem(row, role) ?? [])
  }

  async function load(): Promise<void> {
    // A silent load on its way asked before this one.
    latestSilent.drop()
    loading.value = true
    const reading = read({ skipErrorToast: !orders.value.length })
    const rows = await latest(reading).catch(() => null)
    if (rows === undefined) return
    if (rows) orders.value = rows
    failed.value = !rows
    loading.value = false
  }

  /** Without any sign of it; what is listed stays when it fails. Answers whether the list came. */
  async function silentLoad(): Promise<boolean> {
    const rows = await latestSilent(read({ silent: true }), silentLoad).catch(() => undefined)
    if (rows) orders.value = rows
    return rows !== undefined
  }

  // The drawer may be closed: nobody has asked for this list.
  onFailedChange(orderSteps, silentLoad)

  watch(activeRole, () => {
    // Cards of the other side would offer the wrong actions.
    orders.value = []
    void load()
  })

  const { openOrderChat } = useMessageWindowLauncher()
  function contact({ raw }: TalentOrderListItem): void {
    const target = orderChatTarget(raw, activeRole.value)
    if (target) openOrderChat(target)
  }

  const { enterRoom } = useEnterOrderRoom()
  const enter = ({ roomId, orderNo }: TalentOrderListItem) => enterRoom({ roomId, orderNo })

  function send(action: TalentOrderAction, order_no: string): Promise<unknown> {
    switch (action) {
      case 'accept':
        return acceptTalentOrder({ order_no })
      case 'refuse':
        return refuseTalentOrder({ order_no })
      case 'cancel':
        return cancelTalentOrder({ order_no })
      case 'endService':
        return submitEndConfirmation(order_no, {
          endRole: activeRole.value === TalentOrderRole.TALENT ? 'talent' : 'user',
        })
    }
  }

  async function runAction(action: TalentOrderAction, order: TalentOrderListItem): Promise<void> {
    if (actionLoading.value) return
    if (!canActOn(order, action, activeRole.value)) {
      showToast(refusals[action], 'error')
      return
    }
    actionLoading.value = true
    try {
      await send(action, order.orderNo)
      // The order goes on until the others agree too, and the user has been told so.
      if (action !== 'endService') showToast('订单状态已更新', 'success')
      // What was paid comes back.
      if (action === 'cancel') void useUserStore().updateBalance()
      await load()
      void useOrderUnreadStore().refreshPendingAcceptCount()
    } catch {
      // The user has been told, and may try again.
    } finally {
      actionLoading.value = false
    }
  }

  return {
    activeRole,
    orders,
    loading,
    failed,
    actionLoading,
    hasPendingRoom,
    load,
    silentLoad,
    contact,
    enter,
    runAction,
  }
}
