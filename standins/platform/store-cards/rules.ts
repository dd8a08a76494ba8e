import { beijingTime } from '../clock'
import type { World } from '../world'
import type { OwnedStoreCard } from './records'

export const storeCardOf = ({ storeCards }: World, { card_id }: { card_id: number }) =>
  storeCards.find(({ id }) => id === card_id)

/** Moves diamonds of an owned card and writes its log. */
export function bookOnCard(
  world: World,
  card: OwnedStoreCard,
  diamonds: number,
  type_name: string,
) {
  card.balance += diamonds
  card.logs.unshift({
    id: ++world.lastId,
    type: diamonds > 0 ? 1 : 2,
    type_name,
    diamonds: Math.abs(diamonds),
    balance: card.balance,
    created_at: beijingTime(),
  })
}
