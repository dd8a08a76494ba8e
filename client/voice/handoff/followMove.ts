import { shallowRef } from 'vue'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { joinPublicImGroup } from '@/client/core/im/client'
import { holdRoomGroup, quitUnlessHeld } from '@/client/im/room/feedRegistry'
import type { VoiceRoomMoveSignal } from '@/client/im/signals/roomCommands'
import { isolated } from '@/shared/utils/isolated'
import { type ChannelTarget, toChannelMicMode } from '../members/channels'
import { autoMicUp } from '../room/autoMicUp'
import { isSpeaker } from '../session/micState'
import {
  getActiveVoiceSession,
  setVoiceRoomHostContext,
  type VoiceRoomSession,
} from '../session/state'
import { tellWhyLeft } from '../session/tellWhyLeft'
import { enterVoiceRoom, isVoiceRoomEnterSuperseded } from '../session/voiceRoomSession'
import { confirmMove } from './confirmLeave'
import { hasRoomScreen } from './floatAway'
import { startVoiceFloatingKeeper } from './floatingKeeper'
import { openFloatingWindow } from './floatingWindow'
import { movingEndsShare } from './leaveFloatedRoom'
import { closeFloatingWindow, handleFloatingForcedLeave, leaveCurrentVoiceRoom } from './leaveRoom'
import { isScreenShareActive } from './screenShareExit'

/** While a club's room floats, its session goes where staff move the user. */
export const keepFloatedRoom = ({ target, imGroupId }: VoiceRoomSession): void =>
  startVoiceFloatingKeeper({
    roomId: target.roomId,
    imGroupId,
    onForcedLeave: handleFloatingForcedLeave,
    onMove: followMove,
  })

export const moveInvitation = (move: VoiceRoomMoveSignal): string =>
  `「${isolated(move.operator_nickname)}」邀请你移动到「${isolated(move.channel_name)}」，是否同意？`

/**
 * Where the user is moved to, for the club's page: it may come back at any moment. A text channel,
 * which has nothing that could float, waits for it.
 */
export const awaitingChannel = shallowRef<{ clubId: number; channel: ChannelTarget }>()

/** Told once. */
export function takeAwaitingChannel(clubId: number): ChannelTarget | undefined {
  if (awaitingChannel.value?.clubId !== clubId) return
  const { channel } = awaitingChannel.value
  awaitingChannel.value = undefined
  return channel
}

/** The main window goes on showing what the user does there. */
async function followMove(move: VoiceRoomMoveSignal, verdict: 'obey' | 'ask'): Promise<void> {
  const session = getActiveVoiceSession()
  if (!session || (verdict === 'ask' && !(await agrees(move)))) return
  const { clubId = 0 } = session.target
  const target = { id: move.channel_id, roomId: move.room_id }
  const isVoice = move.channel_type !== 1
  const next = { clubId, channel: { ...target, kind: isVoice ? 'voice' : 'reception' } as const }
  const isLeftToUs = () => awaitingChannel.value === next

  awaitingChannel.value = next
  // The page that is back goes there itself.
  if (hasRoomScreen()) return
  const isSharing = await isScreenShareActive()
  const goes = !isSharing || (await confirmMove(movingEndsShare(move.channel_name)))
  if (!isLeftToUs()) return
  if (!goes || getActiveVoiceSession()?.target !== session.target) {
    awaitingChannel.value = undefined
    return
  }

  const place = `「${isolated(move.channel_name)}」频道`
  if (!isVoice) {
    await leaveCurrentVoiceRoom()
    if (isLeftToUs()) tellWhyLeft(`您已经被管理员移动到${place}，语音已断开`, 'info')
    return
  }
  const speaks = isSpeaker()
  try {
    const onAdmitted = () => void closeFloatingWindow()
    const entered = await enterVoiceRoom({ ...target, clubId }, { trtc: true, onAdmitted })
    tellWhyLeft(`您已经被管理员移动到${place}`, 'info')
    if (!isLeftToUs()) return
    awaitingChannel.value = undefined
    setVoiceRoomHostContext({ ...session.hostContext, title: move.channel_name })
    await floatOn(entered, speaks)
  } catch (failure) {
    if (isLeftToUs()) awaitingChannel.value = undefined
    if (isVoiceRoomEnterSuperseded(failure)) return
    const isHeard = getActiveVoiceSession() !== null || (await goBack(session, speaks))
    const loss = isHeard ? '' : '，语音已断开'
    const reason = getRequestErrorMessage(failure, '请稍后重试')
    tellWhyLeft(`未能移动到${place}${loss}：${reason}`, 'error')
  }
}

/** Some rooms refuse the user only once he has left the one before. Answers whether he is there again. */
async function goBack({ target, hostContext }: VoiceRoomSession, speaks: boolean) {
  const entered = await enterVoiceRoom(target, { trtc: true }).catch(() => undefined)
  if (!entered) return false
  setVoiceRoomHostContext({ ...hostContext })
  await floatOn(entered, speaks)
  return true
}

const agrees = (move: VoiceRoomMoveSignal) =>
  confirmMove({
    title: '移动频道邀请',
    description: moveInvitation(move),
    confirmLabel: '同意移动',
    cancelLabel: '暂不',
    destructive: false,
  })

/** Whoever only listened goes on listening. */
async function floatOn(session: VoiceRoomSession, speaks: boolean): Promise<void> {
  const { target, imGroupId, micState, roomInfo } = session
  const { roomId } = target
  const isFloating = () => getActiveVoiceSession()?.target.roomId === roomId && !hasRoomScreen()
  if (!isFloating()) return
  // No feed joins the room's group.
  holdRoomGroup(imGroupId, { roomId, silence() {} })
  const joined = joinPublicImGroup(imGroupId).then(() => quitUnlessHeld(imGroupId))
  const isFree = toChannelMicMode(micState?.mode ?? roomInfo.voice_mode) === 'free'
  const seated = speaks && isFree && autoMicUp(roomId)
  await Promise.allSettled([openFloatingWindow(session), joined, seated])
  if (isFloating()) keepFloatedRoom(session)
}
