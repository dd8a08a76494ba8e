import { isRefusedByServer } from '@/client/core/http/apiError'
import { onceOnline } from '@/client/core/http/onceOnline'
import { singleFlight } from '@/client/core/session/singleFlight'
import { pauseScreenShare, stopScreenShareSession } from './api/screenShareApi'

const silent = { silent: true }

/** Why nothing is captured any more, while the user keeps the room to go on there. */
const pauseReasons = ['paused', 'capture_failed', 'capture_ended'] as const
type PauseReason = (typeof pauseReasons)[number]

export const isPauseReason = (reason: unknown): reason is PauseReason =>
  pauseReasons.some((one) => one === reason)

/** By share room: what the server hasn't heard yet. */
const unheard = new Map<string, () => Promise<boolean>>()

/** An end that the server hasn't heard yet says as much or more, and is told in its place. */
export const tellSharePaused = (room: string, reason?: PauseReason): Promise<boolean> =>
  unheard.get(room)?.() ?? tell(room, () => pauseScreenShare(room, reason, silent))

export const tellShareOver = (room: string): Promise<boolean> =>
  tell(room, () => stopScreenShareSession(room, undefined, silent))

/**
 * Others wait for the picture until the server has heard, so it is told again and again. Answers
 * whether it has heard at once; never fails.
 */
function tell(room: string, call: () => Promise<unknown>): Promise<boolean> {
  const isOpen = () => unheard.get(room) === tryToTell
  const tryToTell = singleFlight(async () => {
    try {
      await call()
    } catch (failure) {
      if (!isRefusedByServer(failure)) {
        onceOnline(failure, () => isOpen() && tryToTell())
        return false
      }
    }
    if (isOpen()) unheard.delete(room)
    return true
  })
  unheard.set(room, tryToTell)
  return tryToTell()
}

/**
 * The server takes what it hears last for true, and lets nobody share twice: the next share waits
 * for the end of this one.
 */
export const untilShareEndsAreTold = (): Promise<unknown> =>
  Promise.all([...unheard.values()].map((tryToTell) => tryToTell()))

/** The user goes on in that room. */
export const forgetShareEnd = (room: string): boolean => unheard.delete(room)
