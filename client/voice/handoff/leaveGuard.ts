import type { RouteLocationNormalized } from 'vue-router'
import { pending } from '@/client/core/pending'

/**
 * Runs before every navigation, and may ask the user, leave the voice room or float it. False keeps
 * the user where they are.
 */
export const voiceRoomLeaveGuard = pending(
  async (_to: RouteLocationNormalized, _from: RouteLocationNormalized): Promise<boolean> => true,
)
