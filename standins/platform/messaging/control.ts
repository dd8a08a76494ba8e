import { Refusal } from '../api/call'
import type { World } from '../world'
import { post } from './delivery'

export const messagingControl = (world: World) => ({
  post: (message: Parameters<typeof post>[1]) => post(world, message),

  kick: ({ uid, type }: { uid: number; type?: string }) => world.clients.kick(`t_${uid}`, type),

  /** Cuts a user's line; the client opens it again by itself, a lasting cut after `reconnect`. */
  disconnect: ({ uid, lasting }: { uid: number; lasting?: boolean }) =>
    world.clients.disconnect(`t_${uid}`, lasting),

  reconnect: ({ uid }: { uid: number }) => world.clients.reconnect(`t_${uid}`),

  /** The next call of any client fails with this text. */
  failNextMessage: ({ message, code = 0 }: { message: string; code?: number }) => {
    world.messagingFailure = new Refusal(message, code)
  },

  /** No messaging service promises to be as kind as this one is by itself. */
  setMessagingManners: (manners: Partial<World['messagingManners']>) => {
    Object.assign(world.messagingManners, manners)
  },
})
