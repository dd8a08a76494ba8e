import { pending } from '@/client/core/pending'

/** Out of the room for good, whether its screen or the floating window holds it. Never fails. */
export const leaveCurrentVoiceRoom = pending(async (): Promise<void> => {})

/** The same after the user was put out of a floated room, with a message that says why. */
export const handleFloatingForcedLeave = pending(async (_message: string): Promise<void> => {})
