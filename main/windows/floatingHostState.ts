import { floatingIpc } from '@/shared/ipc/FloatingIpc'
import type { FloatingHostState } from '@/shared/ipc/floatingPayload'
import { push } from '../ipc/broadcast'
import { getFloatingSession } from './floatingSession'
import { livingWindow } from './openWindows'

/** What the main window is told of the floating one. */
export function floatingHostState(): FloatingHostState {
  if (!livingWindow('floating')) return { open: false }
  const session = getFloatingSession()
  if (!session) return { open: true }
  const { kind, roomId, clubId, display, returnTarget } = session
  return { open: true, kind, roomId, clubId, display, returnTarget }
}

export function pushFloatingHostState(): void {
  push(livingWindow('main'), floatingIpc.hostStateChanged, floatingHostState())
}
