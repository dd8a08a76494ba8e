import { readPositiveInteger } from '@/client/core/api/readers'
import { openGiftPanel } from '@/client/wallet/gifts/useGiftPanel'
import type { RoomMemberView } from '../model/chatTypes'
import { useGiftRoomId } from './giftRoomId'

/** Lets the user choose a gift for somebody, in the room around if there is one. */
export function useMemberGift() {
  const giftRoomId = useGiftRoomId()
  return ({ uid: id, name, avatar }: RoomMemberView): void => {
    const uid = readPositiveInteger(id)
    const roomId = giftRoomId()
    if (!uid) return
    openGiftPanel({
      kind: 'user',
      uid,
      nickname: name || '该用户',
      avatar,
      ...(roomId > 0 && { roomId: String(roomId) }),
    })
  }
}
