import { userOf } from '../people/rules'
import { tellRoom } from '../rooms/signals'
import type { World } from '../world'
import { sharesOf, tellOfShare } from './rules'

export const screenShareControl = (world: World) => ({
  /** For shares that start or are renewed from now on. */
  changeShareRules: (rules: Partial<World['shareRules']>) => {
    Object.assign(world.shareRules, rules)
  },

  /** Tells somebody who was let in to go: others came first. */
  rejectViewer: ({ uid }: { uid: number }) => {
    const target_im_user_id = userOf(world, uid).im_user_id
    for (const share of sharesOf(world, {})) {
      if (!share.viewers.has(uid)) continue
      tellOfShare(world, share, 'screen_share_view_reject', { target_im_user_id })
    }
  },

  /** Gives or takes the right to share. */
  permitSharing: ({ uid, permitted }: { uid: number; permitted: boolean }) => {
    const account = world.accounts.get(uid)
    if (account) account.may_share_screen = permitted
    for (const room of world.rooms.values()) {
      if (room.members.has(uid)) tellRoom(world, room, 'screen_share_permission_update')
    }
  },
})
