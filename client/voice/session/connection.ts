import { getAppBridge } from '@/client/core/bridge/appBridge'
import { createLogger, logError } from '@/client/core/log/logger'
import { singleFlight } from '@/client/core/session/singleFlight'
import type { TrtcEvent } from '@/shared/ipc/TrtcIpc'
import { isRecord } from '@/shared/utils/isRecord'
import { leaveVoiceRoom } from './leaveVoiceRoom'
import { getActiveVoiceSession } from './state'

export interface VoiceRoomConnectionEvent {
  /** After "forcedLeave" the room has been left and the floating window is closed. */
  type: 'connectionLost' | 'connectionRecovered' | 'forcedLeave'
  roomId: number
  /** Only with "forcedLeave". */
  reason?: 'timeout' | 'disconnected'
}

type Listener = (event: VoiceRoomConnectionEvent) => void

const logger = createLogger('语音房连接')
const listeners = new Set<Listener>()

/** Answers the function that ends the subscription. */
export function onVoiceRoomConnectionEvent(listener: Listener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

function tell(event: VoiceRoomConnectionEvent): void {
  for (const listener of listeners) listener(event)
}

export function handleTrtcConnectionEvent({ type, data }: TrtcEvent): void {
  const roomId = getActiveVoiceSession()?.target.roomId
  if (!roomId) return
  if (type === 'connectionLost' || type === 'connectionRecovered') tell({ type, roomId })
  if (type === 'connectionLostTimeout') void forceVoiceRoomCleanup('timeout')
  if (type === 'roomDisconnected' && isUnexpectedEnd(data)) {
    void forceVoiceRoomCleanup('disconnected')
  }
}

const isUnexpectedEnd = (data: unknown): boolean =>
  isRecord(data) && data.expected === false && typeof data.reason === 'number' && 'state' in data

/** The engine is out of the room already; the rest follows. */
const forceVoiceRoomCleanup = singleFlight(
  async (reason: 'timeout' | 'disconnected'): Promise<void> => {
    const roomId = getActiveVoiceSession()?.target.roomId
    if (!roomId) return
    try {
      // Without a network the server is waited for in vain, but nobody need look at the dead room.
      await Promise.all([
        leaveVoiceRoom({ skipLeaveMic: true }),
        getAppBridge()
          ?.window.closeFloating()
          .catch(() => undefined),
      ])
      tell({ type: 'forcedLeave', roomId, reason })
      logger.warn('TRTC 连接异常，已完成语音房清理', { roomId, reason })
    } catch (failure) {
      logError(logger, failure, { roomId, reason })
    }
  },
)
