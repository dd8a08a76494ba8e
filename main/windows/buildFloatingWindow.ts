import { type BrowserWindow, screen } from 'electron'
import type { FloatingMember, FloatingOpenPayload } from '@/shared/ipc/floatingPayload'
import { openClientPage } from './clientWindow'
import {
  emptyFloatingHeight,
  floatingBounds,
  floatingWidth,
  tallestFloating,
} from './floatingBounds'
import { transparentOptions } from './windowOptions'

/** A strip over everything else that lets every click through. */
export function buildFloatingWindow(
  payload: FloatingOpenPayload,
  platform: NodeJS.Platform,
): BrowserWindow {
  const { workArea } = screen.getPrimaryDisplay()
  const options = transparentOptions('floating', platform, {
    ...floatingBounds(workArea, payload.members ?? []),
    minWidth: floatingWidth,
    maxWidth: floatingWidth,
    minHeight: emptyFloatingHeight,
    maxHeight: tallestFloating(workArea),
    resizable: false,
    maximizable: false,
    minimizable: false,
    fullscreenable: false,
    skipTaskbar: true,
    alwaysOnTop: true,
  })
  const window = openClientPage(options, `/floating?${floatingQuery(payload)}`)
  window.setAlwaysOnTop(true, 'screen-saver')
  // Otherwise macOS takes all of the client's windows from the screen for a moment.
  const everywhere = { visibleOnFullScreen: true, skipTransformProcessType: true }
  window.setVisibleOnAllWorkspaces(true, everywhere)
  window.setIgnoreMouseEvents(true, { forward: true })
  return window
}

/** Gives the window the place and height that a new member list needs. */
export function fitFloatingWindow(window: BrowserWindow, members: FloatingMember[]): void {
  if (window.isDestroyed()) return
  const fitting = floatingBounds(screen.getPrimaryDisplay().workArea, members)
  const { x, y, height } = window.getBounds()
  if (x === fitting.x && y === fitting.y && height === fitting.height) return
  window.setBounds(fitting)
}

const floatingQuery = ({ kind, roomId, roomName, clubId }: FloatingOpenPayload) =>
  new URLSearchParams({
    kind,
    roomId: String(roomId ?? 0),
    roomName: roomName ?? '',
    clubId: String(clubId ?? 0),
  })
