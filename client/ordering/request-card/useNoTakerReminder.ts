import { useIntervalFn, whenever } from '@vueuse/core'
import { watch } from 'vue'
import { useRouter } from 'vue-router'
import { showAppConfirmWithChoice } from '@/client/core/dialogs/appConfirm'
import { attempt } from '@/client/core/http/attempt'
import { createLogger } from '@/client/core/log/logger'
import { singleFlight } from '@/client/core/session/singleFlight'
import { parseServerTime } from '@/client/core/time/serverTime'
import { cancelTalentRequest } from '../orderingApi'
import { useActiveRequestStore } from '../request/activeRequestStore'
import {
  dismissNoTakerReminder,
  isNoTakerReminderDismissed,
  noTakerCheckInterval,
  noTakerReminderAge,
} from './noTakerReminder'

const logger = createLogger('无人接单提醒')

/** Offers to close a request that nobody takes, and customer service in its stead. */
export function useNoTakerReminder(): void {
  const requests = useActiveRequestStore()
  const router = useRouter()
  const openId = () => requests.activeRequest?.id ?? 0
  let remindedAt = 0

  const isWithoutTakers = () => requests.acceptedCountLoaded && requests.acceptedCount === 0

  function isDue(): boolean {
    const createdAt = parseServerTime(requests.activeRequest?.created_at)
    if (!isWithoutTakers() || !createdAt || isNoTakerReminderDismissed(openId())) return false
    return Date.now() - Math.max(createdAt, remindedAt) >= noTakerReminderAge
  }

  /** One question at a time: it may stand open for long. */
  const check = singleFlight(async (): Promise<void> => {
    if (!isDue()) return
    const id = openId()
    remindedAt = Date.now()
    logger.info('触发无人接单提醒', { requestId: id })
    const { confirmed, checked } = await showAppConfirmWithChoice({
      title: '暂无达人接单',
      description: '当前下单高峰，暂无达人接单，是否关闭当前需求，联系客服下单？',
      confirmLabel: '是',
      cancelLabel: '否',
      checkbox: { label: '当前单不再提醒' },
    })
    if (checked) dismissNoTakerReminder(id)
    // Somebody may have taken it, or it may have ended, while the user thought about it.
    if (confirmed && openId() === id && isWithoutTakers()) await close(id)
  })

  async function close(id: number): Promise<void> {
    const clubId = requests.activeRequest?.club_id ?? 0
    const texts = { done: '需求已关闭，可在俱乐部频道联系客服下单', failed: '关闭需求失败' }
    if (!(await attempt(cancelTalentRequest(id, { silent: true }), texts))) return
    requests.consumeIfMatch(id)
    const params = { clubId: String(clubId) }
    if (clubId > 0) await router.push({ name: 'club-channel', params })
  }

  const checks = useIntervalFn(check, noTakerCheckInterval, {
    immediate: false,
    immediateCallback: true,
  })
  watch(
    openId,
    (id) => {
      remindedAt = 0
      if (id > 0) checks.resume()
      else checks.pause()
    },
    { immediate: true },
  )
  whenever(() => requests.acceptedCountLoaded, check)
}
