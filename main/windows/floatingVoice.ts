import type { BrowserWindow } from 'electron'
import { floatingIpc } from '@/shared/ipc/FloatingIpc'
import type { FloatingMember, FloatingOpenPayload } from '@/shared/ipc/floatingPayload'
import { push } from '../ipc/broadcast'
import { createMainLogger } from '../utils/mainLogger'
import { buildFloatingWindow, fitFloatingWindow } from './buildFloatingWindow'
import { pushFloatingHostState } from './floatingHostState'
import { getFloatingSession, mergedSession, setFloatingSession } from './floatingSession'
import { destroyWindow, livingWindow, rememberWindow } from './openWindows'

const logger = createMainLogger('应用')

/** Floats a voice room: in the window that shows it already, else in a new one. */
export function openFloatingWindow(
  payload: FloatingOpenPayload,
  platform = process.platform,
): BrowserWindow {
  const { kind, roomId } = payload
  const open = livingWindow('floating')
  const session = getFloatingSession()
  if (open && session && session.roomId === roomId && session.kind === kind) {
    const merged = mergedSession(session, payload)
    setFloatingSession(merged)
    if (merged.members.length > 0) showMembers(open, merged.roomId, merged.members)
    show(open, payload.activate)
    pushFloatingHostState()
    logger.info('浮窗已复用', { kind, roomId })
    return open
  }

  const members =
    payload.members ?? (roomId !== undefined && session?.roomId === roomId ? session.members : [])
  destroyWindow('floating')
  const window = buildFloatingWindow({ ...payload, members }, platform)
  rememberWindow('floating', window, pushFloatingHostState)
  if (roomId !== undefined) {
    const { roomName = '', clubId = 0, display, returnTarget } = payload
    setFloatingSession({ kind, roomId, roomName, clubId, members, display, returnTarget })
  }
  window.once('ready-to-show', () => {
    show(window, payload.activate)
    pushFloatingHostState()
  })
  logger.info('浮窗已创建', { kind, roomId })
  return window
}

export function closeFloatingWindow(): void {
  const window = livingWindow('floating')
  if (!window) {
    pushFloatingHostState()
    return
  }
  setFloatingSession(null)
  window.close()
}

export function pushFloatingMembers(roomId: number, members: FloatingMember[]): void {
  const window = livingWindow('floating')
  if (!window) return
  const session = getFloatingSession()
  if (session?.roomId === roomId) setFloatingSession({ ...session, members })
  showMembers(window, roomId, members)
}

function showMembers(window: BrowserWindow, roomId: number, members: FloatingMember[]): void {
  fitFloatingWindow(window, members)
  push(window, floatingIpc.membersUpdated, { roomId, members })
}

/** Only an opening that asks for it takes the focus from what the user is doing. */
function show(window: BrowserWindow, activate = false): void {
  if (!activate) {
    window.showInactive()
    return
  }
  window.show()
  window.moveTop()
}
