import { getAppBridge, isMainWindow } from '@/client/core/bridge/appBridge'
import { createLogger, logError } from '@/client/core/log/logger'
import { usePreferences } from '@/client/core/preferences/preferences'
import { stopRealtimeSession } from '@/client/core/session/realtimeSession'
import { markAppShuttingDown } from '@/client/core/session/shutdownFlag'
import { singleFlight } from '@/client/core/session/singleFlight'
import { clearNinePatchCache } from '@/client/im/media/ninePatch'
import { finishRecording } from '@/client/screen-share/channel/recording'
import { clearSvgaCache } from '@/client/voice/effects/svgaResourceCache'
import { untilRoomLeft } from '@/client/voice/session/leaveVoiceRoom'
import { leaveForEnd } from '@/client/voice/session/voiceRoomSession'
import type { QuitCleanupRequest } from '@/shared/ipc/AppIpc'

const logger = createLogger('应用')
let endSubscription: (() => void) | undefined

/** The desktop process quits when the clean-up has answered. */
export function registerBeforeQuitCleanup(): void {
  if (!isMainWindow()) return
  endSubscription?.()
  endSubscription = getAppBridge()?.app.onBeforeQuitCleanup(performBeforeQuitCleanup)
}

const stepsOf = ({ keepsMessaging }: Partial<QuitCleanupRequest>) => ({
  leaveClubRoom: () => leaveForEnd(),
  stopRealtimeSession: () => stopRealtimeSession({ reason: 'before-quit', keepsMessaging }),
  saveRecording: finishRecording,
  tellServer: untilRoomLeft,
  savePreferences: () => usePreferences().persistVoiceNow(),
  clearSvgaBytesCache: () => {
    clearSvgaCache()
    clearNinePatchCache()
  },
})

export const performBeforeQuitCleanup = singleFlight(
  async (request: Partial<QuitCleanupRequest> = {}): Promise<void> => {
    markAppShuttingDown()
    logger.info('开始执行退出前清理')
    for (const [step, run] of Object.entries(stepsOf(request))) {
      try {
        await run()
      } catch (failure) {
        logError(logger, failure, { step })
      }
    }
    logger.info('退出前清理完成')
  },
)
