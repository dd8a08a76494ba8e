import { beijingTime } from '../clock'
import type { Gift } from '../gifts/records'
import { vipStep } from '../people/levels'
import type { User } from '../people/records'
import type { World } from '../world'
import type { FeedRow } from './records'

const personOf = ({ uid, nickname, avatar }: User) => ({ uid, nickname, avatar })

/** Tells everybody, before all that was told earlier. */
function broadcast(world: World, type: number, content: FeedRow['content'], minutesAgo = 0) {
  const created_at = beijingTime(-minutesAgo)
  world.feed.unshift({ id: ++world.lastId, type, created_at, content })
}

export function broadcastGift(
  world: World,
  [sender, receiver]: [User, User],
  { name, icon, price }: Gift,
  quantity: number,
  minutesAgo?: number,
) {
  const content = {
    sender: personOf(sender),
    receiver: personOf(receiver),
    gift: { name, icon },
    quantity,
    total_value: price * quantity,
  }
  broadcast(world, 1, content, minutesAgo)
}

export function broadcastVip(world: World, user: User, level: number, minutesAgo?: number) {
  const content = {
    user: personOf(user),
    old_vip: { id: level - 1 },
    new_vip: vipStep(world.origin, level),
  }
  broadcast(world, 2, content, minutesAgo)
}
