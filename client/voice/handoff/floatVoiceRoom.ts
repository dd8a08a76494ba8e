import { getAppBridge, toPlain } from '@/client/core/bridge/appBridge'
import type { CommandResult } from '@/shared/ipc/AppIpc'
import type { FloatingOpenPayload } from '@/shared/ipc/floatingPayload'
import { getActiveVoiceSession, type VoiceRoomSession } from '../session/state'
import { isVoiceFloatingKeeperActive, startVoiceFloatingKeeper } from './floatingKeeper'
import { toFloatingMembers } from './floatingMembers'
import { markFloatingHostOpen, withFloatingDefaults } from './floatingWindow'
import { handleFloatingForcedLeave } from './leaveRoom'

/** Shows the toast and answers whether the window opened. */
export type OpenFloating = (
  toast: string,
  options: { minimizeMain?: boolean; silent?: boolean },
) => Promise<boolean>

export interface FloatOptions {
  /** How the room's own screen opens the window; others need none. */
  openFloating?: OpenFloating
  minimizeMain?: boolean
  /** Without a toast. */
  silent?: boolean
  /** The screen that lets go of the room forgets it. */
  clearPageRoomInfo?: () => void
}

/**
 * Lets the voice room go on in the floating window while the user is elsewhere. False: the window
 * couldn't open, and the room stays with its screen.
 */
export async function floatVoiceRoom({
  openFloating,
  clearPageRoomInfo,
  ...options
}: FloatOptions = {}): Promise<boolean> {
  const session = getActiveVoiceSession()
  if (!session) return true
  const opened = openFloating
    ? await openFloating('已托管到语音浮窗', options)
    : await openBesideMainWindow(session)
  if (!opened) return false

  markFloatingHostOpen()
  clearPageRoomInfo?.()
  // The screen's own way to open the window may lead through here too.
  if (!isVoiceFloatingKeeperActive()) {
    startVoiceFloatingKeeper({
      roomId: session.target.roomId,
      imGroupId: session.imGroupId,
      onForcedLeave: handleFloatingForcedLeave,
    })
  }
  return true
}

async function openBesideMainWindow(session: VoiceRoomSession): Promise<boolean> {
  if (!(await openFloatingWindow(session)).success) return false
  await getAppBridge()
    ?.window.showMain()
    .catch(() => undefined)
  return true
}

/** `look`: how a room shows that isn't a club's. */
export async function openFloatingWindow(
  session: VoiceRoomSession,
  look?: Pick<FloatingOpenPayload, 'kind' | 'title' | 'subtitle' | 'roomName'>,
): Promise<CommandResult> {
  const roomName = session.roomInfo.room_name?.trim()
  const payload = withFloatingDefaults({
    kind: 'voice',
    title: roomName || '语音房',
    subtitle: '语音房托管中',
    roomId: session.target.roomId,
    roomName,
    clubId: session.target.clubId || undefined,
    members: toFloatingMembers(session.floatingMembers),
    ...look,
  })
  const answer = await getAppBridge()
    ?.window.openFloating(toPlain(payload))
    .catch(() => undefined)
  return answer ?? { success: false }
}
