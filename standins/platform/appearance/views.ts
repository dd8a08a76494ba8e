import type { Account, World } from '../world'

/** What a user wears, with the pictures of the avatar frame. */
export function appearanceOf({ catalogue }: World, { equipped }: Account) {
  const frame = catalogue.find((item) => item.catalog_id === equipped.avatar_frame_id)
  return {
    ...equipped,
    avatar_frame_static: frame?.preview_url ?? '',
    avatar_frame_animated: frame?.preview_anim_url ?? '',
  }
}
