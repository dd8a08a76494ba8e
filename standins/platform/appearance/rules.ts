import { beijingTime } from '../clock'
import { accountOf } from '../people/rules'
import { tellRoom } from '../rooms/signals'
import type { Account, World } from '../world'

/** What is worn of each kind. */
export const slots = {
  avatarFrame: 'avatar_frame_id',
  chatBubble: 'chat_bubble_id',
  entranceEffect: 'entrance_effect_id',
  vehicle: 'vehicle_id',
} as const

export const isExpired = ({ expire_at }: Account['inventory'][0]) =>
  expire_at !== '' && expire_at < beijingTime()

/** Puts an item on, or takes off what is worn there; whoever shares a room with the user sees it. */
export function wear(world: World, uid: number, kind: keyof typeof slots, catalog_id = '') {
  const { equipped } = accountOf(world, uid)
  equipped[slots[kind]] = catalog_id
  for (const room of world.rooms.values()) {
    if (room.members.has(uid)) tellRoom(world, room, 'member_update', { uid })
  }
  return { equipped }
}

/** Puts an item into the user's backpack; without days it stays for ever. */
export function addToInventory(world: World, account: Account, catalog_id: string, days?: number) {
  const owned = {
    instance_id: `${++world.lastId}`,
    catalog_id,
    acquired_at: beijingTime(),
    expire_at: days ? beijingTime(days * 24 * 60).slice(0, 10) : '',
  }
  account.inventory.push(owned)
  return owned
}
