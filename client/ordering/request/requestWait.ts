import { computed, type Ref, ref } from 'vue'
import type { RawRecord } from '@/client/core/api/readers'
import { getTalentRequestDetail } from '@/client/core/api/talentRequest'
import { whileOnline } from '@/client/core/http/onceOnline'
import { getRequestErrorMessage, type RequestOptions } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { createLogger } from '@/client/core/log/logger'
import { TalentRequestStatus } from '../domain/orderStatus'
import { computeRequestDeadline, storedDeadline } from './requestDeadline'
import { isTerminalRequestError, isTransientRequestError } from './requestErrors'

const logger = createLogger('自助下单')
/** Milliseconds until the automatic cancel tries once more, and then once again. */
const retryDelays = [5000, 15_000]

interface WaitingFlow {
  requestId: Readonly<Ref<number>>
  /** While the customer publishes, pays or cancels, that decides what becomes of the request. */
  submitting: Readonly<Ref<boolean>>
  cancelling: Readonly<Ref<boolean>>
  sendCancel: (requestId: number, options: RequestOptions) => Promise<unknown>
  /** `look` counts the looks at the request since it waits. */
  onDetail: (detail: RawRecord, look: number) => void
  /** The request is over; `message` says so to the customer, and `status` how, if that is known. */
  onEnd: (message: string, status?: number) => void
}

export type RequestWait = ReturnType<typeof startRequestWait>

/**
 * Waits with a published request: looks at it again and again, counts down, and cancels it when its
 * time is up. Once the wait is closed, answers still on their way change nothing.
 */
export function startRequestWait(record: RawRecord | undefined, flow: WaitingFlow) {
  const clock = ref(Date.now())
  const deadline = ref(0)
  let isOpen = true
  let looks = 0
  const newestLook = ref(0)
  /** The last look that may not tell yet what the request costs by now. */
  const outdatedLook = ref(0)
  /** It rests between two tries, and for good when it has given up. */
  let automaticCancel: 'due' | 'running' | 'resting' = 'due'
  let retries = 0
  let retry: ReturnType<typeof setTimeout> | undefined

  const poll = setInterval(whileOnline(readRequestDetail), 3000)
  const countdown = setInterval(tick, 1000)
  applyDeadline(record)

  function close(): void {
    isOpen = false
    clearInterval(poll)
    clearInterval(countdown)
    clearTimeout(retry)
  }

  function tick(): void {
    if (automaticCancel !== 'due') return
    clock.value = Date.now()
    const isBusy = flow.submitting.value || flow.cancelling.value
    if (clock.value >= deadline.value && !isBusy) void autoCancelRequest()
  }

  function resumeCountdown(): void {
    automaticCancel = 'due'
    if (isOpen) tick()
  }

  function applyDeadline(detail: RawRecord | undefined): void {
    const requestId = flow.requestId.value
    const stored = storedDeadline(requestId)
    const next = computeRequestDeadline(detail, stored.read(), Date.now())
    if (next.warning && next.deadline !== deadline.value) {
      const { expire_at: expireAt, created_at: createdAt } = detail ?? {}
      logger.warn(next.warning, { requestId, expireAt, createdAt })
    }
    deadline.value = next.deadline
    stored.write(next.deadline)
    clock.value = Date.now()
    tick()
  }

  async function look() {
    const number = ++looks
    const detail = await getTalentRequestDetail(flow.requestId.value, { silent: true })
    return { number, detail, status: detail.status }
  }

  function applyRequestDetail({ number, detail }: Awaited<ReturnType<typeof look>>): void {
    // An earlier look whose answer comes later knows less.
    if (number < newestLook.value) return
    newestLook.value = number
    flow.onDetail(detail, number)
    applyDeadline(detail)
  }

  async function refreshRequestDetail(): Promise<void> {
    await readRequestDetail().catch(() => {})
  }

  async function readRequestDetail(): Promise<void> {
    const seen = await look()
    if (!isOpen) return
    if (!seen.status) return applyRequestDetail(seen)
    if (flow.submitting.value || flow.cancelling.value || automaticCancel === 'running') return
    finishRequest('需求单已结束', seen.status)
  }

  /** Whoever has paid, perhaps on another device, isn't told of cancelling. */
  function finishRequest(message: string, status?: number): void {
    flow.onEnd(status === TalentRequestStatus.SELECTED ? '需求单已完成' : message, status)
  }

  function refreshPrice(): Promise<void> {
    outdatedLook.value = looks
    return refreshRequestDetail()
  }

  /**
   * Looks once more before or after a cancel, whose failure may say that the request is over, and
   * answers whether it still waits. If not, the wait ends, unless the customer is just paying.
   */
  async function probeRequest(failure?: unknown): Promise<boolean> {
    let isOver = isTerminalRequestError(failure)
    let status: number | undefined
    try {
      const seen = await look()
      if (!isOpen) return false
      status = seen.status
      if (status !== undefined) isOver = status !== TalentRequestStatus.PENDING
      if (!isOver) applyRequestDetail(seen)
    } catch (unseen) {
      isOver ||= isTerminalRequestError(unseen)
    }
    if (isOpen && isOver && !flow.submitting.value) {
      finishRequest('需求单已结束，无需重复取消', status)
    }
    return isOpen && !isOver
  }

  async function autoCancelRequest(): Promise<void> {
    automaticCancel = 'running'
    const requestId = flow.requestId.value
    if (!(await probeRequest()) || flow.submitting.value) return resumeCountdown()
    if (deadline.value > Date.now()) {
      const details = { requestId, nextDeadline: deadline.value }
      logger.info('需求单截止时间已刷新，跳过自动取消', details)
      return resumeCountdown()
    }
    try {
      await flow.sendCancel(requestId, { silent: true })
      // A payment that began meanwhile decides.
      if (!isOpen || flow.submitting.value) return resumeCountdown()
      flow.onEnd('需求超时未确认，已自动取消')
    } catch (failure) {
      if (!(await probeRequest(failure))) return resumeCountdown()
      automaticCancel = 'resting'
      const delay = isTransientRequestError(failure) ? retryDelays[retries++] : undefined
      if (delay) retry = setTimeout(resumeCountdown, delay)
      else showToast(`${getRequestErrorMessage(failure, '需求超时取消失败')}，请手动取消`, 'error')
    }
  }

  /** The customer cancels. */
  async function cancel(): Promise<void> {
    try {
      await flow.sendCancel(flow.requestId.value, { silent: true })
      if (isOpen) flow.onEnd('')
    } catch (failure) {
      if (await probeRequest(failure)) {
        showToast(getRequestErrorMessage(failure, '取消需求失败'), 'error')
      }
    }
  }

  return {
    remainingSeconds: computed(() => Math.max(0, Math.ceil((deadline.value - clock.value) / 1000))),
    isPriceKnown: computed(() => newestLook.value > outdatedLook.value),
    lastLook: () => looks,
    /** Fails where the other one leaves all as it is. */
    readRequestDetail,
    refreshRequestDetail,
    /** When it has changed, or may have. */
    refreshPrice,
    cancel,
    close,
  }
}
