import { tellRoom } from '../rooms/signals'
import type { World } from '../world'

export const screenShareControl = (world: World) => ({
  /** For shares that start or are renewed from now on. */
  changeShareRules: (rules: Partial<World['shareRules']>) => {
    Object.assign(world.shareRules, rules)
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
