import type { BrowserWindow } from 'electron'
import { type AuthSession, authIpc } from '@/shared/ipc/AuthIpc'
import { broadcast, push } from '../ipc/broadcast'
import { authTokenStore } from './AuthTokenStore'

const session = (): AuthSession => ({ token: authTokenStore.getToken() })

/** Every page's requests carry the session that was broadcast last. */
export function broadcastSession(): void {
  broadcast(authIpc.sessionChanged, session())
}

export function tellSession(window: BrowserWindow): void {
  push(window, authIpc.sessionChanged, session())
}
