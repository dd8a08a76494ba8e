/*
 * Gathers the operations of the platform's areas into one flat object, each area being given the
 * same world. Names must differ between areas, since a later spread silently replaces an operation
 * of the same name.
 */
import { apiControl } from './api/control'
import { mannersControl } from './api/manners'
import { giftControl } from './gifts/control'
import { groupChatControl } from './group-chats/control'
import { messagingControl } from './messaging/control'
import { captchaControl } from './outside/captcha'
import { storageControl } from './outside/storage'
import { updateControl } from './outside/updates'
import { profileControl } from './people/control'
import { rankControl } from './ranks/control'
import { realtimeControl } from './realtime/control'
import { screenShareControl } from './screen-shares/control'
import { seedWorld } from './seed'
import { signInControl } from './sign-in/control'
import { withdrawalControl } from './withdrawals/control'
import type { World } from './world'

/** The operations of the control port; tests in the same process call them directly. */
export const createControl = (world: World) => ({
  ...apiControl(world),
  ...captchaControl(world),
  ...giftControl(world),
  ...groupChatControl(world),
  ...mannersControl(world),
  ...messagingControl(world),
  ...profileControl(world),
  ...rankControl(world),
  ...realtimeControl(world),
  ...screenShareControl(world),
  ...signInControl(world),
  ...storageControl(world),
  ...updateControl(world),
  ...withdrawalControl(world),

  // Copies the fields of a new seed over the current ones, with origin, clients and media passed
  // on to it; a field that the seed doesn't set keeps its value.
  reset: () => {
    // The world keeps its identity, since others hold on to it.
    Object.assign(world, seedWorld(world.origin, world.clients, world.media))
  },
})

/**
 * Derived from the factory, so an operation added to an area appears here by itself.
 */
export type Control = ReturnType<typeof createControl>
