import { beijingTime } from '../clock'
import { addLines, type Line, photo } from '../messaging/lines'
import { clubTalents } from '../talents/people'
import type { World } from '../world'

/** What was said in an order's room so far, by its customer and its talents. */
function linesOf(world: World, customer: number, [first = 0, second = first]: number[]): Line[] {
  return [
    [56, first, '老板好，今晚先打一把热个身？'],
    [55, customer, '好的，我想练中路，麻烦带一下节奏'],
    [54, second, '那我打野，帮你抓。前四分钟稳住兵线，别急着出线'],
    [31, first, photo(world, 'review-map')],
    [31, first, '刚才这波的站位我画在图上了，等会儿照着走'],
    [12, customer, '懂了！', 1],
    [3, first, '漂亮，这波支援时机就对了，下一局你来指挥'],
  ]
}

/** Rooms of orders in service are neither silent nor empty when the developer enters. */
export function addOrderRoomGuests(world: World) {
  for (const { uid, talent_uids, room_id, status } of world.orders.values()) {
    const room = world.rooms.get(room_id)
    if (!room || status !== 2) continue
    const address = { conversationType: 'GROUP', to: room.im_group_id } as const
    addLines(world, linesOf(world, uid, talent_uids), () => address)
    // Those as whom nobody signs in.
    const present = talent_uids.filter((talent) => clubTalents.some((one) => one.uid === talent))
    for (const talent of present) room.members.set(talent, beijingTime(-50))
    room.seats.push(...present)
  }
}
