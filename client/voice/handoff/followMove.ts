import { getRequestErrorMessage } from '@/client/core/http/request'
import { joinPublicImGroup } from '@/client/core/im/client'
import { holdRoomGroup, quitUnlessHeld } from '@/client/im/room/feedRegistry'
import type { VoiceRoomMoveSignal } from '@/client/im/signals/roomCommands'
import { isolated } from '@/shared/utils/isolated'
import { type ChannelTarget, toChannelMicMode } from '../members/channels'
import { autoMicUp } from '../room/autoMicUp'
import { isSelfOnMic } from '../session/micState'
import {
  getActiveVoiceSession,
  setVoiceRoomHostContext,
  type VoiceRoomSession,
} from '../session/state'
import { tellWhyLeft } from '../session/tellWhyLeft'
import { enterVoiceRoom, isVoiceRoomEnterSuperseded } from '../session/voiceRoomSession'
import { confirmLeave } from './confirmLeave'
import { hasRoomScreen } from './floatAway'
import { startVoiceFloatingKeeper } from './floatingKeeper'
import { markFloatingHostOpen, openFloatingWindow } from './floatingWindow'
import { leaveFloatedRoom, switchingEndsShare } from './leaveFloatedRoom'
import { handleFloatingForcedLeave } from './leaveRoom'

/** While a club's room floats, its session goes where staff move the user. */
export const keepFloatedRoom = ({ target, imGroupId }: VoiceRoomSession): void =>
  startVoiceFloatingKeeper({
    roomId: target.roomId,
    imGroupId,
    onForcedLeave: handleFloatingForcedLeave,
    onMove: followMove,
  })

export const moveInvitation = (move: VoiceRoomMoveSignal): string =>
  `管理员「${isolated(move.operator_nickname)}」邀请你移动到「${isolated(move.channel_name)}」，是否同意？`

/** A text channel has nothing that could float: it is there when the user next opens the club's. */
let awaiting: { clubId: number; channel: ChannelTarget } | undefined

/** Where the user was moved to meanwhile, told once. */
export function takeAwaitingChannel(clubId: number): ChannelTarget | undefined {
  if (awaiting?.clubId !== clubId) return
  const { channel } = awaiting
  awaiting = undefined
  return channel
}

/** The main window goes on showing what the user does there. */
async function followMove(move: VoiceRoomMoveSignal, verdict: 'obey' | 'ask'): Promise<void> {
  const session = getActiveVoiceSession()
  if (!session || (verdict === 'ask' && !(await agrees(move)))) return
  const isThere = () => getActiveVoiceSession()?.target === session.target
  const isLeft =
    isThere() &&
    (await leaveFloatedRoom(
      async (isSharing) => (!isSharing || (await confirmLeave(switchingEndsShare))) && isThere(),
    ))
  if (!isLeft) return

  const { clubId = 0 } = session.target
  const target = { id: move.channel_id, roomId: move.room_id }
  const place = `「${isolated(move.channel_name)}」频道`
  if (move.channel_type === 1) {
    awaiting = { clubId, channel: { ...target, kind: 'reception' } }
    tellWhyLeft(`您已经被管理员移动到${place}，语音已断开`, 'info')
    return
  }
  try {
    const entered = await enterVoiceRoom({ ...target, clubId }, { trtc: true })
    tellWhyLeft(`您已经被管理员移动到${place}`, 'info')
    setVoiceRoomHostContext({ ...session.hostContext, title: move.channel_name })
    await floatOn(entered, isSelfOnMic(session.micState, session))
  } catch (failure) {
    if (isVoiceRoomEnterSuperseded(failure)) return
    const reason = getRequestErrorMessage(failure, '请稍后重试')
    tellWhyLeft(`未能移动到${place}，语音已断开：${reason}`, 'error')
  }
}

const agrees = (move: VoiceRoomMoveSignal) =>
  confirmLeave({
    title: '移动频道邀请',
    description: moveInvitation(move),
    confirmLabel: '同意移动',
    cancelLabel: '暂不',
    destructive: false,
  })

/** Whoever only listened goes on listening. */
async function floatOn(session: VoiceRoomSession, wasSeated: boolean): Promise<void> {
  const { target, imGroupId, micState, roomInfo } = session
  const { roomId } = target
  const isFloating = () => getActiveVoiceSession()?.target.roomId === roomId && !hasRoomScreen()
  if (!isFloating()) return
  // No feed joins the room's group.
  holdRoomGroup(imGroupId, { roomId, silence() {} })
  const joined = joinPublicImGroup(imGroupId).then(() => quitUnlessHeld(imGroupId))
  const isFree = toChannelMicMode(micState?.mode ?? roomInfo.voice_mode) === 'free'
  const seated = wasSeated && isFree && autoMicUp(roomId)
  await Promise.allSettled([openFloatingWindow(session), joined, seated])
  if (!isFloating()) return
  markFloatingHostOpen()
  keepFloatedRoom(session)
}
