import { numbersOf, type RawRecord, textsOf, trimmedText } from '@/client/core/api/readers'
import { customSignalOf } from '@/client/core/im/customMessage'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'

export type OrderRoomInvitePayload = NonNullable<ReturnType<typeof readOrderRoomInvite>>
export function readOrderRoomInvite(signal: RawRecord) {
  const invite = {
    ...numbersOf(signal, 'room_id', 'inviter_uid'),
    ...textsOf(signal, 'order_no', 'im_group_id', 'inviter_avatar'),
    inviter_nickname: trimmedText(signal.inviter_nickname) || '好友',
    title: trimmedText(signal.title) || '订单房间',
  }
  return invite.room_id > 0 && invite.order_no ? invite : undefined
}

/** The invitation into an order's voice room that a chat message is, if it is one. */
export function mapOrderRoomInvite(message: NormalizedImMessage) {
  const signal = customSignalOf(message, 'order_room_invite')
  return signal && readOrderRoomInvite(signal)
}
