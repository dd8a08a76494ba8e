import { computed, type Ref } from 'vue'
import { trimmedText } from '@/client/core/api/readers'
import type { Order } from '@/client/core/api/talentOrder'
import type { RoomMemberRecord } from '@/client/core/api/voiceRecords'
import { isSameNumericUid, numericUidOf } from '@/client/core/im/ids'
import { useUserStore } from '@/client/core/stores/user'
import { parseServerTime } from '@/client/core/time/serverTime'
import { orderTalents } from '@/client/ordering/domain/orderRecords'
import { orderBuyerUid } from '../orderRoles'
import { hasConfirmedOrderEnd } from './endConfirmations'
import { useOrderRoomStore } from './store'

/** One of those who have to agree before the service ends. */
export interface OrderEndParticipantRow {
  uid: number
  label: string
  /** May be empty. */
  avatar: string
  role: 'user' | 'talent'
  confirmed: boolean
}

/** How far the end of an order's service has come. */
export function useOrderEndConfirmation(
  orderNo: Readonly<Ref<string>>,
  order: Readonly<Ref<Order | null>>,
  /** As the server lists them. */
  members: Readonly<Ref<readonly RoomMemberRecord[]>>,
) {
  const store = useOrderRoomStore()
  const isSelf = (uid: unknown) => isSameNumericUid(uid, useUserStore().profile?.uid)

  const confirmations = computed(() => {
    const own = orderNo.value.trim()
    return own ? store.orderEndConfirmations.filter(({ order_no }) => order_no === own) : []
  })
  const hasSelfConfirmed = computed(() => hasConfirmedOrderEnd(orderNo.value))

  const isConfirmed = (uid: number) =>
    isSelf(uid)
      ? hasSelfConfirmed.value
      : confirmations.value.some((one) => isSameNumericUid(one.uid, uid))

  function toRow(
    uid: number,
    role: OrderEndParticipantRow['role'],
    unlisted: { label: string; avatar?: unknown },
  ): OrderEndParticipantRow {
    const member = members.value.find((one) => isSameNumericUid(one.uid, uid))
    return {
      uid,
      role,
      label: trimmedText(member?.nickname) || unlisted.label,
      avatar: trimmedText(member?.avatar) || trimmedText(unlisted.avatar),
      confirmed: isConfirmed(uid),
    }
  }

  const talentSlots = computed(() => {
    const slots = new Map<number, { label: string; avatar?: unknown }>()
    orderTalents(order.value).forEach(({ talent_uid, nickname, avatar }, index) => {
      const uid = numericUidOf(talent_uid)
      if (!uid || slots.has(uid)) return
      // Who has no name at all is counted among all talents, who has an empty one among the shown.
      const place = typeof nickname === 'string' ? slots.size + 1 : index + 1
      slots.set(uid, { label: trimmedText(nickname) || `达人${place}`, avatar })
    })
    if (slots.size > 0) return slots
    for (const { uid, role, nickname } of confirmations.value) {
      if (role !== 'talent' || slots.has(uid)) continue
      slots.set(uid, { label: nickname.trim() || `达人${slots.size + 1}` })
    }
    return slots
  })

  return {
    hasSelfConfirmed,
    hasActiveEndRequest: computed(() => hasSelfConfirmed.value || confirmations.value.length > 0),
    /** Who else asked last; empty when nobody did. */
    endRequestInitiatorName: computed(() => {
      const times = confirmations.value
        .filter(({ uid }) => !isSelf(uid))
        .map(({ nickname, time }) => ({ nickname, at: parseServerTime(time) ?? 0 }))
      const latest = times.toSorted((one, other) => other.at - one.at).at(0)
      return latest?.nickname.trim() ?? ''
    }),
    /** The buyer first, then the talents. */
    endParticipantRows: computed((): OrderEndParticipantRow[] => {
      const buyer = orderBuyerUid(order.value)
      const rows = [...talentSlots.value].map(([uid, { label, avatar }]) =>
        toRow(uid, 'talent', { label: isSelf(uid) ? '我' : label, avatar }),
      )
      if (!buyer) return rows
      return [toRow(buyer, 'user', { label: isSelf(buyer) ? '您' : '用户' }), ...rows]
    }),
  }
}
