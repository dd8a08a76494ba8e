import { useIntervalFn } from '@vueuse/core'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { rowsIn } from '@/client/core/api/lists'
import {
  numberOf,
  presentFieldsOf,
  presentTextsOf,
  type RawRecord,
  readText,
} from '@/client/core/api/readers'
import {
  getTalentRequestDetail,
  getUnfinishedTalentRequests,
  type TalentRequest,
  type TalentRequestDetail,
  toTalentRequest,
} from '@/client/core/api/talentRequest'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import { whileOnline } from '@/client/core/http/onceOnline'
import { isApiError } from '@/client/core/http/request'
import { createLogger } from '@/client/core/log/logger'
import { parseServerTime } from '@/client/core/time/serverTime'

const logger = createLogger('全局需求卡片')

/** The request that the customer has published, for as long as it looks for talents. */
export const useActiveRequestStore = defineStore('activeRequest', () => {
  const activeRequest = shallowRef<TalentRequest | null>(null)
  const acceptedCount = shallowRef(0)
  /** The count is the server's, not just where it begins. */
  const acceptedCountLoaded = shallowRef(false)
  const expireAtMs = computed(() => parseServerTime(activeRequest.value?.expire_at) ?? 0)
  const poll = useIntervalFn(whileOnline(look), 3000, {
    immediate: false,
    immediateCallback: true,
  })
  const latest = latestOnly()

  function track(request: TalentRequest | null): void {
    // Whatever is being read knows less.
    latest.drop()
    if (request?.id !== activeRequest.value?.id) {
      acceptedCount.value = 0
      acceptedCountLoaded.value = false
    }
    activeRequest.value = request
  }

  /** What the record leaves out is read as the server's missing fields are. */
  function startTracking(record?: Partial<TalentRequest>): void {
    const request = toTalentRequest(record ?? {})
    if (request) track(request)
    if (!poll.isActive.value) poll.resume()
  }

  function stopTracking(): void {
    poll.pause()
    track(null)
  }

  /** Finds what the signed-in customer has open. */
  async function bootstrap(): Promise<void> {
    const reading = getUnfinishedTalentRequests(undefined, { silent: true })
    // Meanwhile a request may be published, or somebody else sign in.
    const answer = await latest(reading, bootstrap).catch(() => undefined)
    if (!answer) return
    const own = answer.list.find(({ cs_uid }) => cs_uid === 0)
    if (own) startTracking(own)
    else stopTracking()
  }

  onFailedChange(
    ['/talent/createRequest', '/talent/cancelRequest', '/talent/selectTalents', '/talent/addPrice'],
    bootstrap,
  )

  function consumeIfMatch(requestId: number): void {
    if (requestId > 0) consume(requestId, '需求终态事件，消费全局卡片')
  }

  function consume(requestId: number, reason: string, details?: object): void {
    if (activeRequest.value?.id !== requestId) return
    logger.info(reason, { requestId, ...details })
    stopTracking()
  }

  async function look(): Promise<void> {
    const id = activeRequest.value?.id
    if (!id) return
    if (expireAtMs.value && Date.now() >= expireAtMs.value) {
      consume(id, '需求已到过期时间，消费全局卡片')
      return
    }
    try {
      adopt(id, await getTalentRequestDetail(id, { silent: true }))
    } catch (failure) {
      if (!isApiError(failure) || failure.status !== 404) throw failure
      consume(id, '需求详情已不存在，消费全局卡片')
    }
  }

  function adopt(id: number, detail: TalentRequestDetail): void {
    const request = activeRequest.value
    if (request?.id !== id) return
    const { status = 0 } = detail
    if (status !== 0) {
      consume(id, '在途需求已结束，消费全局卡片', { status })
      return
    }
    acceptedCount.value = rowsIn(detail.accepted_talents ?? detail.talents).length
    acceptedCountLoaded.value = true
    activeRequest.value = {
      ...request,
      ...presentTextsOf(detail, 'game_name', 'service_name', 'expire_at'),
      ...presentCountsOf(detail, 'companion_type', 'companion_count', 'quantity'),
      buyer: {
        ...request.buyer,
        nickname: buyerText(detail, 'nickname') ?? request.buyer.nickname,
        avatar: buyerText(detail, 'avatar') ?? request.buyer.avatar,
      },
    }
  }

  return {
    activeRequest,
    tracking: poll.isActive,
    acceptedCount,
    acceptedCountLoaded,
    expireAtMs,
    startTracking,
    stopTracking,
    bootstrap,
    consumeIfMatch,
  }
})

const presentCountsOf = presentFieldsOf((value) => numberOf(value) || undefined)

const buyerText = (detail: RawRecord, name: string): string | undefined =>
  readText(detail[`user_${name}`]) ?? readText(detail[`buyer_${name}`]) ?? readText(detail[name])
