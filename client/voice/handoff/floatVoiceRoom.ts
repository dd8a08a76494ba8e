import { getAppBridge } from '@/client/core/bridge/appBridge'
import { getActiveVoiceSession, type VoiceRoomSession } from '../session/state'
import { isVoiceFloatingKeeperActive } from './floatingKeeper'
import { markFloatingHostOpen, openFloatingWindow } from './floatingWindow'
import { keepFloatedRoom } from './followMove'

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
  if (!isVoiceFloatingKeeperActive()) keepFloatedRoom(session)
  return true
}

async function openBesideMainWindow(session: VoiceRoomSession): Promise<boolean> {
  if (!(await openFloatingWindow(session)).success) return false
  await getAppBridge()
    ?.window.showMain()
    .catch(() => undefined)
  return true
}
