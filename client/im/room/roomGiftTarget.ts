import { readPositiveInteger } from '@/client/core/api/readers'
import type { GiftTarget } from '@/client/wallet/gifts/useGiftPanel'
import type { RoomMemberView } from '../model/chatTypes'

/** For the gift button of a room's composer: everybody who is there can be given something. */
export const roomGiftTarget = (
  roomId: number,
  members: () => readonly RoomMemberView[],
): GiftTarget => ({
  kind: 'room-all',
  roomId: roomId ? String(roomId) : undefined,
  candidates: () =>
    members().flatMap(({ uid, name, avatar }) => {
      const known = readPositiveInteger(uid)
      return known ? [{ uid: known, nickname: name, avatar }] : []
    }),
})
