import { authIpc } from '@/shared/ipc/AuthIpc'
import { broadcast } from '../ipc/broadcast'
import { authTokenStore } from './AuthTokenStore'

/** Every page's requests carry the session that was broadcast last. */
export function broadcastSession(): void {
  broadcast(authIpc.sessionChanged, { token: authTokenStore.getToken() })
}
