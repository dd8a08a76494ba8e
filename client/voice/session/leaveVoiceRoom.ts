import { leaveMicRaw } from '@/client/core/api/voice'
import { usePreferences } from '@/client/core/preferences/preferences'
import { singleFlight } from '@/client/core/session/singleFlight'
import { exitTrtcRoom } from '@/client/core/trtc/client'
import { delay } from '@/shared/utils/delay'
import { sessionHooks } from './hooks'
import { logger, logStage } from './log'
import { clearOptimisticMicState, isSelfOnMic } from './micState'
import { inTurn, quitRoom } from './quitRoom'
import { markSelfLeaveIntent } from './selfIntent'
import {
  getCurrentVoiceRoomSession,
  isOrderRoomSession,
  setCurrentVoiceRoomSession,
  type VoiceRoomSession,
} from './state'

export interface LeaveOptions {
  /** The server takes the user off the seat by itself. */
  skipLeaveMic?: boolean
  /** For quitting: waits less, and not at all for the server. */
  fast?: boolean
  /** The server hears nothing of it: the user may be there on another computer. */
  onlyHere?: boolean
}

export interface VoiceRoomLeaveEvent extends Pick<LeaveOptions, 'onlyHere'> {
  targetId: string
  roomId: number
  kind: VoiceRoomSession['kind']
}

const listeners = new Set<(event: VoiceRoomLeaveEvent) => void>()

/** Told at the start of every leave. Answers the function that ends the subscription. */
export function onVoiceRoomLeave(listener: (event: VoiceRoomLeaveEvent) => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

let farewell: Promise<unknown> | undefined

/** A page that ends before the server has heard of it would leave its user in the room. */
export const untilRoomLeft = (): Promise<unknown> =>
  // An entry that was called off is undone first.
  Promise.race([inTurn(() => farewell), delay(5000)])

/** Never fails; all who ask while the room is being left wait for the same leave. */
export const leaveVoiceRoom = singleFlight(
  async ({
    fast = false,
    skipLeaveMic = false,
    onlyHere = false,
  }: LeaveOptions = {}): Promise<void> => {
    const session = getCurrentVoiceRoomSession()
    setCurrentVoiceRoomSession(null)
    clearOptimisticMicState()
    if (!session) return

    const { kind, target, micState } = session
    const { roomId } = target
    const room = { room_id: roomId }
    tellListeners({ targetId: target.id, roomId, kind, onlyHere })
    sessionHooks.voiceRoomKeeper.stop()
    sessionHooks.orderRoomKeeper.stop()
    markSelfLeaveIntent(roomId)

    if (kind === 'voice') {
      const isSeated = !skipLeaveMic && !onlyHere && isSelfOnMic(micState, session)
      await Promise.all([
        isSeated &&
          leaveMicRaw(room, { silent: true, timeout: fast ? 1500 : 4000 }).catch(
            warn('离房下麦请求失败，继续清理', 'leave:leaveMic'),
          ),
        // The engine closes the microphone, however long the server thinks about the seat.
        exitTrtcRoom().catch(logStage('leave:exitTrtcRoom')),
      ])
      usePreferences().endHush()
    }
    const roomLeft = !onlyHere && quitRoom(roomId, 'leave:leaveRoom', fast ? 2000 : 6000)
    farewell = Promise.resolve(roomLeft)
    if (!fast) await farewell
    logger.info('已离开房间', { roomId, kind, fast, onlyHere })

    if (!fast && isOrderRoomSession(session)) {
      // Whoever is on the way to another room doesn't wait for the hall.
      sessionHooks.talentHall.resume().catch(logStage('orderRoom:resumeTalentHall'))
    }
  },
)

function tellListeners(event: VoiceRoomLeaveEvent): void {
  for (const tell of listeners) {
    try {
      tell(event)
    } catch (failure) {
      logStage('leave:listener')(failure)
    }
  }
}

const warn = (text: string, stage: string) => (failure: unknown) =>
  logger.warn(text, { stage, error: String(failure) })
