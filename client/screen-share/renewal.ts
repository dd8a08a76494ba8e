import { showToast } from '@/client/core/http/toast'
import { createLogger } from '@/client/core/log/logger'
import { heartbeatScreenShare } from './api/screenShareApi'

const renewalMs = 600_000
/** After the first and the second try that failed. */
const retryMs = [2000, 5000]

const logger = createLogger('屏享续租')
let leased: string | undefined
let timer: ReturnType<typeof setTimeout> | undefined

/** The server ends a share that isn't renewed, on whatever page its user is. None: it is over. */
export function keepRenewing(room: string | undefined): void {
  if (room === leased) return
  leased = room
  plan()
}

function plan(wait = renewalMs, failures = 0): void {
  clearTimeout(timer)
  if (leased) timer = setTimeout(renew, wait, leased, failures)
}

async function renew(room: string, failures: number): Promise<void> {
  try {
    await heartbeatScreenShare(room)
    if (room === leased) plan()
  } catch (failure) {
    logger.warn('屏享心跳续租失败', { room, attempt: failures + 1, error: String(failure) })
    if (room !== leased) return
    const wait = retryMs[failures]
    if (wait) return plan(wait, failures + 1)
    showToast('屏享续租失败，分享可能到期自动结束', 'warning')
    plan()
  }
}
