import { useIntervalFn } from '@vueuse/core'
import { ref } from 'vue'
import { type RawRecord, readPositiveInteger } from '@/client/core/api/readers'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { showToast } from '@/client/core/http/toast'
import { tellWhyLeft } from '@/client/voice/session/tellWhyLeft'
import { idText } from '@/shared/utils/imUserId'
import { heartbeatScreenShare } from '../api/screenShareApi'
import type { usePackageInfo } from './packageInfo'
import type { ShareState } from './state'

export interface ScreenShareExpireWarning {
  sessionId: string
  remainSeconds: number
}

interface ExpiryNeeds extends Pick<ReturnType<typeof usePackageInfo>, 'packageInfo'> {
  scheduleActiveSharesRefresh: () => void
}

const ignore = () => undefined

export const isFreePackage = (info?: { is_free?: boolean; package_type?: number }): boolean =>
  info?.is_free || (info?.package_type ?? 1) <= 1

const remainSecondsOf = (data: RawRecord): number =>
  readPositiveInteger(data.expire_in ?? data.remain_seconds) ?? 0

/** The time of the user's own share is nearly up; that of a paid one begins anew. */
export function renewOrWarn(data: RawRecord, room: string, isFree: boolean): void {
  if (isFree) warnSharer(remainSecondsOf(data), data.reason)
  else if (room) heartbeatScreenShare(room).catch(ignore)
}

/** The share has ended, and not by a click of its user. */
export const tellWhyOver = ({ byManager = false } = {}): void =>
  tellWhyLeft(byManager ? '管理员已结束您的屏幕共享' : '屏幕共享已结束')

function warnSharer(remainSeconds: number, reason: unknown): void {
  const kind = reason === 'heartbeat' ? '共享租约即将到期' : '本次共享时长即将用尽'
  const minutes = Math.max(1, Math.round(remainSeconds / 60))
  const text = remainSeconds
    ? `屏幕共享${kind}，约 ${minutes} 分钟后自动结束`
    : '屏幕共享即将自动结束'
  showToast(text, 'warning')
  getAppBridge()?.window.showNotification('屏幕分享即将到期', text).catch(ignore)
}

/** Tells before a share's time is up. */
export function useShareExpiry(
  { lease, isOwnShareRecord }: ShareState,
  { packageInfo, scheduleActiveSharesRefresh }: ExpiryNeeds,
) {
  const expireWarning = ref<ScreenShareExpireWarning | null>(null)

  const countdown = useIntervalFn(
    () => {
      const warning = expireWarning.value
      if (!warning) return
      warning.remainSeconds--
      if (warning.remainSeconds > 0) return
      countdown.pause()
      scheduleActiveSharesRefresh()
    },
    1000,
    { immediate: false },
  )

  function clearExpireWarning(sessionId?: string): void {
    if (sessionId && expireWarning.value?.sessionId !== sessionId) return
    countdown.pause()
    expireWarning.value = null
  }

  /** The data of "screen_expire_warn"; the sender has been checked. */
  function applyExpireWarning(data: RawRecord): void {
    const sessionId = idText(data.session_id) || idText(data.screen_room_id)
    const remainSeconds = remainSecondsOf(data)
    const isFree = isFreePackage(packageInfo.value ?? lease.value?.snapshot ?? undefined)
    const isOwn = isOwnShareRecord(data)
    if (isOwn) renewOrWarn(data, sessionId || (lease.value?.room_id ?? ''), isFree)
    if (sessionId && remainSeconds && (isFree || !isOwn)) {
      expireWarning.value = { sessionId, remainSeconds }
      countdown.resume()
    }
  }

  return { expireWarning, applyExpireWarning, clearExpireWarning }
}
