import { isMainWindow } from '../bridge/appBridge'
import { keepTrying } from '../http/keepTrying'
import { ensureImLogin, ensureImLogout } from '../im/client'
import { createLogger, logError } from '../log/logger'
import { initTrtcRuntime, logoutTrtcRuntime } from '../trtc/client'
import { singleFlight } from './singleFlight'

type RealtimeSessionState = 'idle' | 'starting' | 'ready' | 'failed' | 'stopping'

const logger = createLogger('实时通信')
let state: RealtimeSessionState = 'idle'

/** Messaging and the media engine of the main window, signed in with one credential. */
export const startRealtimeSession = singleFlight(async (): Promise<void> => {
  if (!isMainWindow()) return
  await stopRealtimeSession.settled()
  if (state === 'ready') return
  state = 'starting'
  try {
    await initTrtcRuntime(await ensureImLogin())
    state = 'ready'
    logger.info('实时通信运行时已就绪')
  } catch (failure) {
    state = 'failed'
    logError(logger, failure, { step: 'startRealtimeSession' })
    throw failure
  }
})

/**
 * Nobody else starts a session whose services were away when the client came up, and until it
 * stands the user hears of nothing.
 */
export const recoverRealtimeSession = (): Promise<void> =>
  keepTrying(startRealtimeSession, () => state === 'failed')

/** Never fails: what can't be logged out is logged and left. */
export const stopRealtimeSession = singleFlight(
  async ({
    reason = 'manual',
    keepsMessaging = false,
  }: {
    reason?: string
    keepsMessaging?: boolean
  } = {}): Promise<void> => {
    if (!isMainWindow()) return
    await startRealtimeSession.settled()
    state = 'stopping'
    logger.info('开始停止实时通信运行时', { reason })
    await attempt('logoutTrtcRuntime', logoutTrtcRuntime)
    if (!keepsMessaging) await attempt('ensureImLogout', ensureImLogout)
    state = 'idle'
    logger.info('实时通信运行时已停止')
  },
)

async function attempt(name: string, task: () => Promise<unknown>): Promise<void> {
  try {
    await task()
  } catch (failure) {
    logError(logger, failure, { step: `stopRealtimeSession:${name}` })
  }
}
