import { readPositiveInteger, readText } from '@/client/core/api/readers'
import { getMicState, getVoiceRoomInfo, joinVoiceRoom } from '@/client/core/api/voice'
import type { MicState, VoiceJoinResult, VoiceRoomInfo } from '@/client/core/api/voiceRecords'
import { isRefusedByServer } from '@/client/core/http/request'
import { serviceFailure } from '@/client/core/im/errors'
import { useImStore } from '@/client/core/im/store'
import { useSounds } from '@/client/core/sound/useSounds'
import { useUserStore } from '@/client/core/stores/user'
import { enterTrtcRoom, exitTrtcRoom } from '@/client/core/trtc/client'
import { TrtcRole, TrtcScene } from '@/shared/trtc/rooms'
import { sessionHooks } from './hooks'
import { type LeaveOptions, leaveVoiceRoom } from './leaveVoiceRoom'
import { logger, logStage } from './log'
import { forgetSeatChanges, withoutSelf } from './micState'
import { inTurn, quitRoom } from './quitRoom'
import { startAsAudience, syncRoomAudio } from './roomAudio'
import { clearSelfLeaveIntentUnlessRoom } from './selfIntent'
import {
  getCurrentVoiceRoomSession,
  isAuditionRoomTarget,
  isOrderRoomTarget,
  setCurrentVoiceRoomSession,
  type VoiceRoomSession,
  type VoiceRoomTarget,
} from './state'

export {
  type LeaveOptions,
  leaveVoiceRoom,
  onVoiceRoomLeave,
  type VoiceRoomLeaveEvent,
} from './leaveVoiceRoom'

/** A newer entry took this one's place, or the user has gone elsewhere: nobody needs to be told. */
export class VoiceRoomEnterSupersededError extends Error {
  override readonly name = 'VoiceRoomEnterSupersededError'

  constructor() {
    super('进房请求已被新的频道切换取代')
  }
}

export const isVoiceRoomEnterSuperseded = (error: unknown): boolean =>
  error instanceof VoiceRoomEnterSupersededError

/** Grows with each entry: only the newest may go on. */
let generation = 0
/** Of the newest entry, while it is under way. */
let enteringTarget: VoiceRoomTarget | undefined

/** Ends an entry that is still under way. */
export function bumpVoiceRoomEnterGeneration(): void {
  generation++
  enteringTarget = undefined
}

/** For whoever signs out or quits, be he in a room or on the way into one. Never fails. */
export function leaveForEnd({ onlyHere }: Pick<LeaveOptions, 'onlyHere'> = {}): Promise<void> {
  bumpVoiceRoomEnterGeneration()
  return leaveVoiceRoom({ skipLeaveMic: true, fast: true, onlyHere })
}

/** The room to which the user is on the way. */
export const getEnteringVoiceRoomTarget = () => enteringTarget

interface EntryOptions {
  /** Without it the room is a text channel. */
  trtc: boolean
  /** The room doesn't refuse the user, and the one before is left now. */
  onAdmitted?: () => void
}

/**
 * The main window's way into its one voice room; another room is left first. Fails with an error
 * whose text can be shown, and has left no trace then.
 */
export async function enterVoiceRoom(
  target: VoiceRoomTarget,
  { trtc, onAdmitted }: EntryOptions,
): Promise<VoiceRoomSession> {
  const kind = trtc ? 'voice' : 'im-only'
  const own = ++generation
  const checkNewest = () => {
    if (own !== generation) throw new VoiceRoomEnterSupersededError()
  }

  const held = getCurrentVoiceRoomSession()
  const isHeld = held?.kind === kind && held.target.roomId === target.roomId
  enteringTarget = isHeld ? undefined : target
  const session = isHeld
    ? held
    : await enter(target, kind, checkNewest, onAdmitted).finally(() => {
        if (own === generation) enteringTarget = undefined
      })
  if (trtc && isOrderRoomTarget(session.target)) {
    await sessionHooks.talentHall.pause().catch(logStage('orderRoom:pauseTalentHall'))
  }
  return session
}

async function enter(
  target: VoiceRoomTarget,
  kind: VoiceRoomSession['kind'],
  checkNewest: () => void,
  onAdmitted?: () => void,
): Promise<VoiceRoomSession> {
  const room = { room_id: target.roomId }
  // Before anything is left: a room that refuses the user costs him none.
  const roomInfo = (await getVoiceRoomInfo(room, { silent: true })) ?? {}
  checkNewest()
  // Its messages couldn't be had, and the user would be in neither.
  if (getCurrentVoiceRoomSession() && useImStore().isAway) throw new Error(serviceFailure)
  onAdmitted?.()
  if (getCurrentVoiceRoomSession()) void leaveVoiceRoom()
  await leaveVoiceRoom.settled()
  // Not sooner, or an answer that got lost would keep the user out of every other room.
  return inTurn(() => {
    checkNewest()
    return join(target, kind, roomInfo, checkNewest)
  })
}

async function join(
  target: VoiceRoomTarget,
  kind: VoiceRoomSession['kind'],
  roomInfo: VoiceRoomInfo,
  checkNewest: () => void,
): Promise<VoiceRoomSession> {
  const { roomId } = target
  const room = { room_id: roomId }
  let isInMedia = false
  try {
    const joinResult = await joinVoiceRoom(room, { silent: true })
    checkNewest()
    const imGroupId = joinResult.im_group_id || roomInfo.im_group_id || target.imGroupId
    if (!imGroupId) throw new Error('缺少 IM 群组 ID')

    let micState: MicState | null = null
    if (kind === 'voice') {
      await enterMedia(joinResult, roomInfo)
      isInMedia = true
      checkNewest()
      micState = await readMicState(roomId)
      checkNewest()
      const disableHostModeGate = isOrderRoomTarget(target) || isAuditionRoomTarget(target)
      // In a club the user asks for a seat only now: one that he has already was somebody else's wish.
      if (micState && !disableHostModeGate) {
        micState = withoutSelf(micState, { joinResult, roomInfo })
      }
      await syncRoomAudio(micState, roomInfo.voice_mode, { disableHostModeGate })
      checkNewest()
    } else {
      // A page that was loaded again knows nothing of the room in which the user is still on air.
      exitTrtcRoom().catch(logStage('enterText:exitTrtcRoom'))
    }
    const entered = { kind, target, roomInfo, joinResult, imGroupId, micState }
    return settleIn({ ...entered, floatingMembers: [] })
  } catch (failure) {
    // After a refusal there is nothing to undo; an answer that got lost may have been a yes.
    if (isRefusedByServer(failure)) throw failure
    if (isInMedia) await exitTrtcRoom().catch(logStage('enterRollback:exitTrtcRoom'))
    await quitRoom(roomId, 'enterRollback:leaveRoom')
    throw failure
  }
}

async function enterMedia(joinResult: VoiceJoinResult, roomInfo: VoiceRoomInfo): Promise<void> {
  const first = <Value>(
    read: (value: unknown) => Value | undefined,
    field: keyof VoiceJoinResult,
  ) => read(joinResult[field]) ?? read(roomInfo[field])
  const sdkAppId = first(readPositiveInteger, 'sdk_app_id')
  const roomId = first(readPositiveInteger, 'room_id')
  const userId = first(readText, 'user_id')
  const userSig = first(readText, 'user_sig')
  if (!sdkAppId || !roomId || !userId || !userSig) throw new Error('缺少 TRTC 进房凭证')

  const { ok, error } = await enterTrtcRoom({
    sdkAppId,
    userId,
    userSig,
    roomId,
    scene: TrtcScene.VOICE_CHAT_ROOM,
    role: TrtcRole.AUDIENCE,
    isDev: useUserStore().profile?.is_dev === true,
  })
  if (!ok) throw new Error(error || 'TRTC 进房失败')
  startAsAudience()
  forgetSeatChanges()
}

/** The room's signals bring the seats too, so nobody is kept out for want of them. */
const readMicState = (roomId: number): Promise<MicState | null> =>
  getMicState({ room_id: roomId }, { silent: true }).catch((failure) => {
    logStage('fetchMicState')(failure)
    return null
  })

function settleIn(session: VoiceRoomSession): VoiceRoomSession {
  const { kind, target } = session
  setCurrentVoiceRoomSession(session)
  clearSelfLeaveIntentUnlessRoom(target.roomId)
  useSounds().playRoomJoinSound()
  const text = kind === 'voice' ? '已进入语音房' : '已进入文字频道'
  logger.info(text, { roomId: target.roomId, channelId: target.id })
  return session
}
