/*
 * Asks the update service through the app bridge whether a newer client exists, turns the answer
 * into a phase for the screen and follows a download. The request in flight and the cached answer
 * are shared by all callers, while phase, message and progress belong to each call of the
 * composable. A check tries the cache first and goes to the service only when that has nothing.
 * Answers and failures each pass through one function that sets message and phase together.
 */
import { onScopeDispose, readonly, ref, shallowReadonly, shallowRef } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { createLogger } from '@/client/core/log/logger'
import { singleFlight } from '@/client/core/session/singleFlight'
import type { UpdateCheckResult, UpdateProgress } from '@/shared/ipc/UpdateIpc'
import { clearUpdateCheckCache, readCachedUpdateCheck, storeUpdateCheck } from './updateCheckCache'

export type UpdateCheckPhase =
  'idle' | 'checking' | 'available' | 'downloading' | 'error' | 'skipped'

interface Options {
  /** How the log names a check that failed. */
  checkFailure?: string
  /** What the user reads in place of the fixed sentences. */
  describe?: (failure: unknown) => string
}

const logger = createLogger('应用')

/** One question to the update service, whoever waits for its answer. */
const askService = singleFlight(async () => {
  // Without a bridge this yields undefined, which the next line turns into a failure.
  const answer = await getAppBridge()?.update.check()
  if (!answer) throw new Error('没有可用的更新服务')
  storeUpdateCheck(answer)
  return answer
})

/** Checks for a newer client and installs it. Each caller has a state of its own. */
export function useUpdateCheck({ checkFailure = '检查更新失败', describe }: Options = {}) {
  const phase = ref<UpdateCheckPhase>('idle')
  const checkResult = shallowRef<UpdateCheckResult>()
  const errorMessage = ref('')
  const progress = shallowRef<UpdateProgress>()
  // Does nothing until a download subscribes, so that it can be called without a check.
  let endProgress = () => {}

  function show(answer: UpdateCheckResult): void {
    checkResult.value = answer
    errorMessage.value = answer.error ?? ''
    phase.value = phaseOf(answer)
  }

  function fail(logText: string, failure: unknown, sentence: string): void {
    logger.warn(logText, { error: String(failure) })
    errorMessage.value = describe ? describe(failure) : sentence
    phase.value = 'error'
  }

  async function runCheck(force = false): Promise<void> {
    // A download shows its progress until it ends.
    if (phase.value === 'downloading') return
    // Has to come before the read below, which would otherwise return the old answer.
    if (force) clearUpdateCheckCache()
    const cached = readCachedUpdateCheck()
    // A cached answer is shown at once, without passing through 'checking'.
    if (cached) return show(cached)

    phase.value = 'checking'
    errorMessage.value = ''
    try {
      show(await askService())
    } catch (failure) {
      fail(checkFailure, failure, '检查更新失败，请稍后重试')
    }
  }

  async function startDownload(): Promise<void> {
    const update = getAppBridge()?.update
    // macOS only opens the download page.
    const opensPage = getAppBridge()?.platform === 'darwin'
    errorMessage.value = ''
    if (!opensPage) {
      phase.value = 'downloading'
      progress.value = undefined
      // Ends the subscription of an earlier download before its only handle is overwritten.
      endProgress()
      endProgress =
        update?.onProgress((latest) => {
          progress.value = latest
        }) ?? endProgress
    }
    try {
      await update?.download()
    } catch (failure) {
      const sentence = opensPage ? '无法打开下载页面，请稍后重试' : '下载失败，请稍后重试'
      fail('下载更新失败', failure, sentence)
    } finally {
      // Runs after success and failure alike, so no progress arrives once the download call has
      // settled.
      endProgress()
    }
  }

  onScopeDispose(() => endProgress())

  return {
    phase: readonly(phase),
    checkResult: shallowReadonly(checkResult),
    errorMessage: readonly(errorMessage),
    progress: shallowReadonly(progress),
    runCheck,
    startDownload,
  }
}

/**
 * The order decides: skipped outranks an error, and an error outranks an update. With error 'x'
 * and hasUpdate true the phase is 'error'.
 */
function phaseOf({ skipped, error, hasUpdate }: UpdateCheckResult): UpdateCheckPhase {
  if (skipped) return 'skipped'
  if (error) return 'error'
  return hasUpdate ? 'available' : 'idle'
}
