import type { FloatingOpenPayload, FloatingSession } from '@/shared/ipc/floatingPayload'

let session: FloatingSession | null = null

/** The voice room that floats. It may outlive its window. */
export const getFloatingSession = (): FloatingSession | null => session

export const setFloatingSession = (next: FloatingSession | null): void => {
  session = next
}

/** The session after the same room was opened again: what the payload leaves out stays. */
export const mergedSession = (
  old: FloatingSession,
  payload: FloatingOpenPayload,
): FloatingSession => ({
  ...old,
  roomName: payload.roomName ?? old.roomName,
  clubId: payload.clubId ?? old.clubId,
  members: payload.members ?? old.members,
  display: payload.display ?? old.display,
  returnTarget: payload.returnTarget ?? old.returnTarget,
})
