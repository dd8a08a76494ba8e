import { readNumber } from '@/client/core/api/readers'
import { parseJsonObject } from '@/client/core/im/customMessage'
import { storedText } from '@/client/core/storage/storedText'

/**
 * What the user did of their own accord, for as long as the server's signals about it may still
 * come. It outlives a reload of the page.
 */
const leaving = storedText('lumoro:voice-room:self-leave-intent', () => sessionStorage)
const micOff = storedText('lumoro:voice-room:self-mic-off-room', () => sessionStorage)
const leavingMs = 8000

export function markSelfLeaveIntent(roomId: number): void {
  if (roomId > 0) leaving.write(JSON.stringify({ roomId, until: Date.now() + leavingMs }))
}

export function readSelfLeaveIntent(): { roomId: number; until: number } | undefined {
  const intent = parseJsonObject(leaving.read() ?? '')
  const roomId = readNumber(intent?.roomId) ?? 0
  const until = readNumber(intent?.until) ?? 0
  const left = until - Date.now()
  // More than was given is left when the clock was set back.
  if (roomId > 0 && left >= 0 && left <= leavingMs) return { roomId, until }
  clearSelfLeaveIntent()
}

export const clearSelfLeaveIntent = (): void => leaving.write(null)

export const hasSelfLeaveIntent = (roomId: number): boolean =>
  readSelfLeaveIntent()?.roomId === roomId

export function clearSelfLeaveIntentUnlessRoom(roomId: number): void {
  if (!hasSelfLeaveIntent(roomId)) clearSelfLeaveIntent()
}

/** Who stood up by choice isn't seated by the client until they have left the room. */
export function markSelfMicOffRoom(roomId: number): void {
  if (roomId > 0) micOff.write(String(roomId))
}

export const isSelfMicOffRoom = (roomId: number): boolean => micOff.read() === String(roomId)
export const clearSelfMicOffRoom = (): void => micOff.write(null)
