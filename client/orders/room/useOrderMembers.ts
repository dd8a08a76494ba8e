import { computed } from 'vue'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useUserStore } from '@/client/core/stores/user'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { wearOwnFrame } from '@/client/voice/members/ownMember'
import { useRoomMembers } from '@/client/voice/room/useRoomMembers'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { orderMemberViews } from './memberViews'
import { orderRolesOf } from './orderRoles'
import type { OrderPage } from './useOrderPage'

const mostShown = 20

/** Who is in the order's room, and what the user is among them. */
export function useOrderMembers({ entered, session, order, orderNo }: OrderPage) {
  const room = useRoomMembers({
    session,
    onLoadFailed: (failure) =>
      showToast(getRequestErrorMessage(failure, '成员列表加载失败'), 'error'),
  })
  const { memberRecords, micState, isSelf, withVoice } = room

  const members = computed(() =>
    orderMemberViews(
      memberRecords.value,
      order.value,
      micState.value,
      useAppearanceStore().publishedItemMap,
    ).map((member) => (isSelf(member) ? wearOwnFrame(member) : member)),
  )
  const roles = computed(() =>
    orderRolesOf({
      order: order.value,
      orderNo: orderNo.value,
      ownUid: useUserStore().profile?.uid,
      listedLevel: members.value.find(isSelf)?.roleLevel,
      entered: entered.value,
    }),
  )

  const self = computed((): RoomMemberView => {
    const { isBuyer, isOrderTalent, roleLevel } = roles.value
    // Until the order is known, nobody says what the user is to it.
    const guest = order.value || !orderNo.value ? '观众' : ''
    const role = isBuyer ? '买家' : isOrderTalent ? '达人' : guest
    return { ...room.self.value, role, permissionLabel: role, roleLevel }
  })

  return {
    ...room,
    members,
    /** The user first, then as many others as fit. */
    shownMembers: computed(() => {
      const others = members.value.filter((member) => !isSelf(member))
      return [self.value, ...others].slice(0, mostShown).map(withVoice)
    }),
    roles,
    self,
  }
}
