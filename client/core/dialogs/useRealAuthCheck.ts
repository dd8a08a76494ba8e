import { useIntervalFn } from '@vueuse/core'
import { storeToRefs } from 'pinia'
import { ref, watch } from 'vue'
import { getFaceAuthUrl, getRealAuthStatus } from '../api/user'
import { whileOnline } from '../http/onceOnline'
import { getRequestErrorMessage } from '../http/request'
import { showToast } from '../http/toast'
import { useUserStore } from '../stores/user'
import { useRealAuthGate } from './useRealAuthGate'

const quiet = { silent: true }
const defaultLifetime = 900

/** Keeps a valid QR code in the open gate and closes it once the user is verified. */
export function useRealAuthCheck() {
  const { open, qrUrl, expireIn } = storeToRefs(useRealAuthGate())
  const { updateQr, closeGate } = useRealAuthGate()
  const loading = ref(false)
  const remaining = ref(0)
  const expired = ref(false)

  const statusPoll = useIntervalFn(
    whileOnline(async () => {
      const { auth_status } = await getRealAuthStatus(quiet)
      if (auth_status === 1 && open.value) finish()
    }),
    3000,
    { immediate: false },
  )
  const countdown = useIntervalFn(
    () => {
      remaining.value -= 1
      if (remaining.value > 0) return
      expired.value = true
      countdown.pause()
    },
    1000,
    { immediate: false },
  )

  function finish(): void {
    closeGate()
    showToast('实名认证已完成', 'success')
    useUserStore()
      .refreshProfile(quiet)
      .catch(() => undefined)
  }

  function startCountdown(): void {
    remaining.value = expireIn.value > 0 ? expireIn.value : defaultLifetime
    expired.value = false
    countdown.resume()
  }

  async function fetchQr(): Promise<void> {
    if (loading.value) return
    loading.value = true
    try {
      const answer = await getFaceAuthUrl(quiet)
      updateQr(answer?.url, answer?.expire_in)
      if (qrUrl.value) startCountdown()
    } catch (failure) {
      showToast(getRequestErrorMessage(failure, '获取认证二维码失败'), 'error')
    } finally {
      loading.value = false
    }
  }

  watch(
    open,
    (isOpen) => {
      countdown.pause()
      statusPoll.pause()
      if (!isOpen) return
      statusPoll.resume()
      if (qrUrl.value) startCountdown()
      else void fetchQr()
    },
    { immediate: true },
  )
  // A further refused request brings a fresh address into the open gate.
  watch(qrUrl, (url) => {
    if (url && open.value) startCountdown()
  })

  return { loading, remaining, expired, fetchQr }
}
