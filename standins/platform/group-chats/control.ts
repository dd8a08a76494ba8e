import type { World } from '../world'
import { approveApplication } from './rules'

export const groupChatControl = (world: World) => ({
  approveGroupChat: ({ uid, chatId }: { uid: number; chatId: number }) =>
    approveApplication(world, uid, chatId),

  /** Lets in whoever asks from now on, after this time. */
  approveGroupChatsAfter: ({ ms }: { ms: number }) => {
    world.chatApprovalMs = ms
  },
})
