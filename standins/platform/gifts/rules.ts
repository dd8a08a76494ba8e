import { Refusal } from '../api/call'
import { beijingTime } from '../clock'
import { broadcastGift } from '../home/rules'
import { notify } from '../notifications/rules'
import { accountOf, userOf } from '../people/rules'
import { briefOf } from '../people/views'
import { tellRoom } from '../rooms/signals'
import type { World } from '../world'

export interface GivenGift {
  /** Outside of rooms none. */
  room?: number
  /** Uids. */
  from: number
  to: number
  /** Its name in the catalogue. */
  gift: string
  quantity?: number
}

/** Keeps a gift in its room's log. */
export function logGift(world: World, given: GivenGift, minutesAgo = 0) {
  const gift = world.gifts.find(({ name }) => name === given.gift)
  if (!gift) throw new Refusal('礼物不存在')
  const sender = briefOf(world, given.from)
  const receiver = briefOf(world, given.to)
  const { room: room_id = 0, quantity = 1 } = given
  world.givenGifts.unshift({
    room_id,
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

/** Its receiver is told, everybody in the room sees it, and the home pages tell the others. */
export function giveGift(world: World, given: GivenGift): void {
  const room = world.rooms.get(given.room ?? 0)
  if (given.room && !room) throw new Refusal('房间不存在或已关闭')
  const account = accountOf(world, given.to)
  const payload = logGift(world, given)
  const { gift, sender, quantity } = payload
  const { gift_catalog_id: id, price } = gift
  account.received_gifts.set(id, quantity + (account.received_gifts.get(id) ?? 0))
  account.gift_coins += price * quantity

  if (room) tellRoom(world, room, 'gift_send', payload)
  const jump_id = JSON.stringify(payload)
  notify(
    world,
    {
      uid: given.to,
      title: '收到礼物',
      content: `${sender.nickname} 送给您 ${gift.name} × ${quantity}`,
      jump_type: 'gift',
      jump_id,
    },
    { type: 'system_notice', msg_type: 'gift', jmp_id: jump_id },
  )
  broadcastGift(world, [userOf(world, given.from), userOf(world, given.to)], gift, quantity)
}
