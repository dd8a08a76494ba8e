import type { CommandResult } from '@/shared/ipc/AppIpc'
import type {
  TrtcCommandResult,
  TrtcEnterRoomRequest,
  TrtcEvent,
  TrtcRole,
} from '@/shared/ipc/TrtcIpc'
import { idleTrtcState } from '@/shared/trtc/idleState'
import { getAppBridge, isMainWindow } from '../bridge/appBridge'
import type { ImCredential } from '../im/vocabulary'
import { createLogger, logError } from '../log/logger'
import { singleFlight } from '../session/singleFlight'

type TrtcListener = (event: TrtcEvent) => void

const logger = createLogger('TRTC')
const listeners = new Set<TrtcListener>()
let eventsFollowed = false
let initialized = false

/** Only the main window hears of the engine. Returns the function that removes the listener. */
export function onTrtcEvent(listener: TrtcListener): () => void {
  listeners.add(listener)
  followEvents()
  return () => {
    listeners.delete(listener)
  }
}

function followEvents(): void {
  if (eventsFollowed || !isMainWindow()) return
  eventsFollowed = true
  getAppBridge()?.trtc.onEvent((event) => {
    for (const tell of listeners) tell(event)
  })
}

/** Signs the engine in as the user that messaging signed in; once until the next logout. */
export const initTrtcRuntime = singleFlight(
  async (credential: ImCredential | null): Promise<void> => {
    const trtc = isMainWindow() && getAppBridge()?.trtc
    if (!trtc || initialized) return
    if (!credential) {
      logger.warn('TRTC 初始化跳过：缺少 userSig')
      return
    }
    try {
      const state = await trtc.init({
        sdkAppId: credential.sdk_app_id,
        userId: credential.user_id,
        userSig: credential.user_sig,
        expireAt: credential.expire_at,
      })
      followEvents()
      initialized = state.initialized
      logger.info('TRTC 主进程实例已就绪', { sdkAppId: state.sdkAppId, userId: state.userId })
    } catch (failure) {
      logError(logger, failure, { step: 'initTrtcRuntime' })
      throw failure
    }
  },
)

export async function enterTrtcRoom(room: TrtcEnterRoomRequest): Promise<TrtcCommandResult> {
  const trtc = isMainWindow() && getAppBridge()?.trtc
  if (trtc) return trtc.enterRoom(room)
  const error = 'TRTC 只能在主窗口进房'
  return { ok: false, error, state: { ...idleTrtcState, lastError: error } }
}

export const exitTrtcRoom = async () => getAppBridge()?.trtc.exitRoom()

export async function switchTrtcRole(role: TrtcRole): Promise<CommandResult> {
  const trtc = isMainWindow() && getAppBridge()?.trtc
  return trtc ? trtc.switchRole(role) : { success: true }
}

export async function logoutTrtcRuntime(): Promise<void> {
  const trtc = isMainWindow() && getAppBridge()?.trtc
  if (!trtc) return
  const state = await trtc.logout()
  initialized = state.initialized
  logger.info('TRTC 运行时已清理')
}
