import type { Account, World } from '../world'
import { isExpired, slots } from './rules'

/** What a user wears, with the pictures of the avatar frame. */
export function appearanceOf({ catalogue }: World, { equipped }: Account) {
  const frame = catalogue.find((item) => item.catalog_id === equipped.avatar_frame_id)
  return {
    ...equipped,
    avatar_frame_static: frame?.preview_url ?? '',
    avatar_frame_animated: frame?.preview_anim_url ?? '',
  }
}

/** An item of the user's backpack, as it stands there. */
export function inventoryItemOf(
  { catalogue }: World,
  { equipped }: Account,
  owned: Account['inventory'][0],
) {
  const item = catalogue.find(({ catalog_id }) => catalog_id === owned.catalog_id)
  const is_expired = isExpired(owned)
  return {
    ...item,
    ...owned,
    is_expired,
    is_equipped: Boolean(item && !is_expired && equipped[slots[item.kind]] === owned.catalog_id),
  }
}
