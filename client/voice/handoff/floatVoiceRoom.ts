import { getActiveVoiceSession } from '../session/state'
import { isVoiceFloatingKeeperActive } from './floatingKeeper'
import { openFloatingWindow } from './floatingWindow'
import { keepFloatedRoom } from './followMove'

export interface FloatOptions {
  /** The main window gives way to the floating one. */
  minimizeMain?: boolean
  /** The user isn't told that the window can't open. */
  silent?: boolean
  /** The screen that lets go of the room forgets it. */
  clearPageRoomInfo?: () => void
}

/**
 * Lets the voice room go on in the floating window while the user is elsewhere. False: the window
 * couldn't open, and the room stays with its screen.
 */
export async function floatVoiceRoom({
  minimizeMain,
  silent,
  clearPageRoomInfo,
}: FloatOptions = {}): Promise<boolean> {
  const session = getActiveVoiceSession()
  if (!session) return true
  const opened = await openFloatingWindow(session, {
    main: minimizeMain ? 'minimizeToTray' : 'showMain',
    failed: silent ? undefined : '打开语音浮窗失败',
  })
  // A room that was left meanwhile keeps nobody where they are.
  if (!opened) return getActiveVoiceSession() === null

  clearPageRoomInfo?.()
  if (!isVoiceFloatingKeeperActive()) keepFloatedRoom(session)
  return true
}
