import type { World } from '../world'
import { broadcastGift, broadcastVip } from './rules'

const quantities = [1, 10, 66, 520]

/** The broadcasts of the last hours. */
export function addFeed(world: World) {
  const people = [...world.users.values()]
  const { gifts } = world
  for (let place = 34; place >= 0; place--) {
    const minutesAgo = 3 + place * 17
    const [sender, receiver] = [people[place * 2], people[place * 2 + 1]]
    const gift = gifts[(place * 3) % gifts.length]
    if (!sender || !receiver || !gift) continue
    if (place % 4 === 3) broadcastVip(world, sender, 2 + (place % 6), minutesAgo)
    else broadcastGift(world, [sender, receiver], gift, quantities[place % 4] ?? 1, minutesAgo)
  }

  // What clients must bear: a very long name, a gift to nobody, and a kind they don't know yet.
  const [, , , , , , , , , , , , nobody, , , , unknown, , , long] = world.feed
  if (long?.content.sender)
    long.content.sender.nickname = '晚风和一整个夏天的橘子汽水以及一只总也睡不醒的小猫'
  if (nobody?.content.receiver) nobody.content.receiver.nickname = ''
  if (unknown) unknown.type = 9
}
