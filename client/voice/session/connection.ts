import { getAppBridge } from '@/client/core/bridge/appBridge'
import { getAuthToken } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useImStore } from '@/client/core/im/store'
import { createLogger } from '@/client/core/log/logger'
import { isUnlisted } from '@/client/im/signals/senderRules'
import type { TrtcEvent } from '@/shared/ipc/TrtcIpc'
import { delay } from '@/shared/utils/delay'
import { isRecord } from '@/shared/utils/isRecord'
import { noteAbsence, wasAway } from './absence'
import { leaveVoiceRoom } from './leaveVoiceRoom'
import { leaveUnheldRoom } from './quitRoom'
import {
  getActiveVoiceSession,
  getCurrentVoiceRoomSession,
  isAuditionRoomTarget,
  isOrderRoomTarget,
  type VoiceRoomTarget,
} from './state'
import { tellWhyLeft } from './tellWhyLeft'

/** The user is out of the room; the notice says why. */
interface ForcedLeave {
  roomId: number
  reason: 'timeout' | 'disconnected' | 'removed'
  notice: string
}

/** Answers whether it is that room's screen, and tells the user itself. */
type Listener = (event: ForcedLeave) => boolean

const logger = createLogger('语音房连接')
const listeners = new Set<Listener>()

/** Answers the function that ends the subscription. */
export function onVoiceRoomConnectionEvent(listener: Listener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export function handleTrtcConnectionEvent({ type, data }: TrtcEvent): void {
  const target = getActiveVoiceSession()?.target
  if (!target) return
  if (type === 'connectionLost') showToast('语音连接已中断，正在重连…', 'warning')
  if (type === 'connectionRecovered') {
    showToast('语音连接已恢复', 'success')
    void leaveIfPutOut()
  }
  if (type === 'connectionLostTimeout') {
    noteAbsence()
    forceVoiceRoomCleanup(target, 'timeout')
  }
  if (type === 'roomDisconnected' && isUnexpectedEnd(data)) {
    forceVoiceRoomCleanup(target, 'disconnected')
  }
}

const isUnexpectedEnd = (data: unknown): boolean =>
  isRecord(data) && data.expected === false && typeof data.reason === 'number' && 'state' in data

const isMissing = (roomId: number) => isUnlisted(roomId).catch(() => false)

/**
 * While a line was away, the one signal that the user was put out may have come, and he would sit
 * and listen unseen. The server may just be letting him in again, so it is asked twice.
 */
export async function leaveIfPutOut(isOut = isMissing): Promise<void> {
  const target = getCurrentVoiceRoomSession()?.target
  if (!target) return
  const isPutOut = async () =>
    (await isOut(target.roomId)) && getCurrentVoiceRoomSession()?.target === target
  if (!(await isPutOut())) return
  await delay(2000)
  if (await isPutOut()) forceVoiceRoomCleanup(target, 'removed')
}

/** The user is out of the room already, and hears of it before the server does. */
function forceVoiceRoomCleanup(target: VoiceRoomTarget, reason: ForcedLeave['reason']): void {
  const { roomId } = target
  const onlyHere = wasAway()
  void leaveVoiceRoom({ skipLeaveMic: true, onlyHere }).then(() =>
    logger.warn('TRTC 连接异常，已完成语音房清理', { roomId, reason }),
  )
  if (onlyHere) void leaveUnlessElsewhere(roomId)
  getAppBridge()
    ?.window.closeFloating()
    .catch(() => undefined)

  const place = placeOf(target)
  const notice = {
    timeout: `连接超时，已离开${place}`,
    disconnected: '语音连接已断开',
    removed: `已离开${place}`,
  }[reason]
  const answers = [...listeners].map((tell) => tell({ roomId, reason, notice }))
  // A room that floats has no screen to say it.
  if (!answers.includes(true)) tellWhyLeft(notice)
}

function placeOf(target: VoiceRoomTarget): string {
  if (isOrderRoomTarget(target)) return '订单房'
  return isAuditionRoomTarget(target) ? '试音房' : '频道'
}

/**
 * Whoever went on at another computer is signed out here before long. For everybody else he would sit
 * in the room for good.
 */
async function leaveUnlessElsewhere(roomId: number): Promise<void> {
  const token = getAuthToken()
  do {
    await delay(5000)
    if (getAuthToken() !== token) return
  } while (wasAway() || !useImStore().isOnline)
  await leaveUnheldRoom(roomId)
}
