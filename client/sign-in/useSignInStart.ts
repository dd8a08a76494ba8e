import { noop, useEventListener } from '@vueuse/core'
import { nextTick, ref } from 'vue'
import { getCurrentUserInfo } from '@/client/core/api/user'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { isSessionInvalid } from '@/client/core/http/apiError'
import { untilBack } from '@/client/core/http/onceOnline'
import {
  clearAuthToken,
  getRequestErrorMessage,
  isApiError,
  setAuthToken,
} from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { createLogger, logError } from '@/client/core/log/logger'
import { singleFlight } from '@/client/core/session/singleFlight'
import { useAppStore } from '@/client/core/stores/app'
import type { UpdateCheckResult } from '@/shared/ipc/UpdateIpc'

const logger = createLogger('认证')

/** Decides whether the sign-in window, which begins hidden, is ever seen. */
export function useSignInStart() {
  const stage = ref<'checking' | 'update' | 'login'>('checking')
  const covered = ref(true)
  const update = ref<UpdateCheckResult>()
  /** Whoever types signs in anew, maybe as somebody else. */
  let hasTyped = false
  useEventListener(document, 'input', () => {
    hasTyped = true
  })

  async function start(): Promise<void> {
    stage.value = 'checking'
    covered.value = true
    useAppStore()
      .refreshSiteConfig({ silent: true })
      .catch((failure) => logError(logger, failure, { action: 'loadSiteConfig' }))

    // Both servers are asked at the same time, and the user waits for one answer only.
    const session = checkStoredSession()
    update.value = await getAppBridge()
      ?.update.check()
      .catch((failure) => {
        logError(logger, failure, { action: 'startupUpdateCheck' })
        return undefined
      })
    if (!update.value?.hasUpdate) return restoreLocalSession(session)
    stage.value = 'update'
    await reveal()
  }

  /** Shown with its form already drawn. */
  async function reveal(): Promise<void> {
    covered.value = false
    await nextTick()
    await getAppBridge()?.window.show()
  }

  async function restoreLocalSession(session = checkStoredSession()): Promise<void> {
    stage.value = 'login'
    covered.value = true
    try {
      // Entering the main window closes this one.
      if (session) return await enterWith(session)
    } catch (failure) {
      if (mayStillHold(failure)) void startOnceAnswered()
    }
    await reveal()
  }

  /**
   * A computer may start before its network. The form stays until the API itself has answered, for a
   * server may be busy, and a window that comes forward again and again is in everybody's way.
   */
  async function startOnceAnswered(): Promise<void> {
    for (;;) {
      await untilBack()
      if (hasTyped) return
      const problem = await checkStoredSession()?.then(noop, (reason: unknown) => reason)
      if (!hasTyped && !mayStillHold(problem)) return start()
      clearAuthToken()
    }
  }

  /** The panel is busy only once the desktop process tells of its progress. */
  const startUpdate = singleFlight(async (): Promise<void> => {
    const mandatory = update.value?.mandatory
    try {
      await getAppBridge()?.update.download()
    } catch (failure) {
      logError(logger, failure, { action: 'startUpdate' })
      if (!mandatory) showToast(getRequestErrorMessage(failure, '更新失败'), 'error')
    }
    if (!mandatory) await restoreLocalSession()
  })

  return { stage, covered, update, start, startUpdate, skipUpdate: () => restoreLocalSession() }
}

/** A server that is away or too busy has said nothing about the session. */
const mayStillHold = (failure: unknown) => isApiError(failure) && !isSessionInvalid(failure)

/** Asks whether the stored token still holds; there may be none. */
function checkStoredSession(): Promise<{ uid: number }> | undefined {
  const token = getAppBridge()?.auth.getSessionSync().token
  if (!token) return undefined
  setAuthToken(token)
  const session = getCurrentUserInfo({ silent: true })
  // Whoever waits for it hears of a failure; with an update on offer that's nobody.
  session.catch(() => undefined)
  return session
}

async function enterWith(session: Promise<{ uid: number }>): Promise<void> {
  const auth = getAppBridge()?.auth
  try {
    const { uid } = await session
    logger.info('本地 token 校验成功', { uid })
    await auth?.enterMain()
  } catch (failure) {
    clearAuthToken()
    logError(logger, failure, { action: 'restoreLocalSession' })
    if (!mayStillHold(failure)) {
      await auth
        ?.logout()
        .catch((problem) => logError(logger, problem, { action: 'restoreLocalSession' }))
    }
    throw failure
  }
}
