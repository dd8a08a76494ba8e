import { tryOnScopeDispose } from '@vueuse/core'
import type { VoiceRoomSession } from '../session/state'
import { openFloatingWindow } from './floatingWindow'

/** Answers whether the room floats now. */
type FloatAway = () => Promise<boolean>

let floatByScreen: FloatAway | undefined

/** For the room's own screen, which takes the room back when the main window returns. */
export function onFloatAway(float: FloatAway): void {
  floatByScreen = float
  tryOnScopeDispose(() => {
    if (floatByScreen === float) floatByScreen = undefined
  })
}

/** Otherwise nobody but its keeper follows a room that floats. */
export const hasRoomScreen = (): boolean => floatByScreen !== undefined

/** The main window gives way to the floating one. */
export const floatAway = (session: VoiceRoomSession): Promise<boolean> =>
  floatByScreen?.() ?? openFloatingWindow(session, { main: 'minimizeToTray' })
