import { Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { briefOf } from '../people/views'
import { tellRoom } from '../rooms/rules'
import type { World } from '../world'

export interface RoomGift {
  room: number
  /** Uids. */
  from: number
  to: number
  gift: string
  quantity?: number
}

/** Keeps a gift in its room's log. */
export function logGift(world: World, given: RoomGift, minutesAgo = 0) {
  const gift = world.gifts.find(({ name }) => name === given.gift)
  if (!gift) throw new Refusal('礼物不存在')
  const sender = briefOf(world, given.from)
  const receiver = briefOf(world, given.to)
  const { quantity = 1 } = given
  world.givenGifts.unshift({
    room_id: given.room,
    sender_nickname: sender.nickname,
    sender_avatar: sender.avatar,
    sender_level: sender.level,
    receiver,
    gift,
    quantity,
    created_at: beijingTime(-minutesAgo),
  })
  return { gift, sender, receiver, quantity }
}

/** Everybody in the room sees it. */
export function giveGift(world: World, given: RoomGift): void {
  const room = world.rooms.get(given.room)
  if (!room) throw new Refusal('房间不存在或已关闭')
  tellRoom(world, room, 'gift_send', logGift(world, given))
}
