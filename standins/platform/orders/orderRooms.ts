import { addRoom, removeMember } from '../rooms/rules'
import { tellRoom } from '../rooms/signals'
import { serviceOf } from '../services/rules'
import type { World } from '../world'
import type { Order } from './records'

/** The voice room of an order in service: for its customer, its talents and whom they invite. */
export function openOrderRoom(world: World, order: Order) {
  order.room_id = ++world.lastId
  order.room_since = Date.now()
  const { room_id, club_id, uid, talent_uids } = order
  const { level_name, name } = serviceOf(world, order.service_id)
  const roles = new Map([[uid, 1], ...talent_uids.map((talent) => [talent, 2] as const)])
  addRoom(world, {
    room_id,
    room_name: `${level_name}${name}小队`,
    club_id,
    max_mic: 20,
    welcome_text: '欢迎来到订单房，祝游戏愉快。',
    roles,
    admitted: new Set(roles.keys()),
  })
}

/** Rooms take their time. */
export function openOrderRoomSoon(world: World, order: Order) {
  setTimeout(() => {
    if (order.status === 2 && !order.room_id) openOrderRoom(world, order)
  }, world.roomOpeningMs).unref()
}

/** The order is completed: everybody leaves, and nobody gets in again. */
export function endOrderRoom(world: World, { room_id, order_no }: Order) {
  const room = world.rooms.get(room_id)
  if (!room) return
  room.admitted.clear()
  tellRoom(world, room, 'order_completed', { order_no })
}

/** The order is cancelled or goes to others, so nobody may hear that it's completed. */
export function closeOrderRoom(world: World, { room_id }: Order) {
  const room = world.rooms.get(room_id)
  if (!room) return
  room.admitted.clear()
  for (const uid of room.members.keys()) removeMember(world, room, uid, { reason: 'trtc' })
}
