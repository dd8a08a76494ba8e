import { useIntervalFn, useTimeoutFn } from '@vueuse/core'
import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import { DIAMOND, formatNumber } from '@/client/core/api/currency'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useUserStore } from '@/client/core/stores/user'
import { formatYuan, ungrouped } from '../money/amounts'
import {
  createRechargeOrder,
  getRechargePackages,
  getRechargePayStatus,
  type PayChannel,
  type RechargeOrder,
  type RechargePackage,
  rechargeQrText,
} from './rechargeApi'

const checkEveryMs = 2000
/** Without an answer for so many ticks, the payment is asked for only this rarely. */
const patientTicks = 8
const typingPauseMs = 700
/** A payment takes a moment to arrive, and whoever has made it may close the dialog at once. */
const lateMs = 60_000
/** The dialog itself says what went wrong. */
const toldHere = { skipErrorToast: true, skipApiFailureLog: false }

/** Buys diamonds: every choice makes an order at once, whose code is scanned with a phone. */
export function useRecharge(open: Ref<boolean>) {
  const user = useUserStore()
  const packages = shallowRef<RechargePackage[]>([])
  const loading = ref(false)
  const loadError = ref('')
  const packageId = ref<number>()
  const customAmount = ref('')
  const channel = ref<PayChannel>('wechat')
  const creating = ref(false)
  const createError = ref('')
  /** The one whose payment is waited for. */
  const order = shallowRef<RechargeOrder>()
  /** Since the last answer to a check. */
  let ticks = 0
  const latestPackages = latestOnly()
  const latestOrder = latestOnly()

  const qrText = computed(() => (order.value ? rechargeQrText(order.value) : ''))
  const choice = computed(() => {
    const chosen = packages.value.find(({ id }) => id === packageId.value)
    if (chosen) return { package_id: chosen.id, amount: chosen.price }
    const amount = Number(formatYuan(ungrouped(customAmount.value)))
    return amount > 0 ? { amount } : undefined
  })

  const checks = useIntervalFn(checkPayment, checkEveryMs, {
    immediate: false,
    immediateCallback: true,
  })
  const typingPause = useTimeoutFn(createOrder, typingPauseMs, { immediate: false })
  const late = useTimeoutFn(checks.pause, lateMs, { immediate: false })

  async function loadPackages(): Promise<void> {
    loading.value = true
    loadError.value = ''
    try {
      const answer = await latestPackages(
        getRechargePackages(toldHere),
        () => open.value && loadPackages(),
      )
      if (!answer) return
      packages.value = answer
    } catch (failure) {
      packages.value = []
      loadError.value = getRequestErrorMessage(failure, '充值套餐加载失败')
    }
    loading.value = false
  }

  /** Also the one that is still on its way. */
  function makeNoOrder(): void {
    latestOrder.drop()
    typingPause.stop()
  }

  function dropOrder(): void {
    makeNoOrder()
    checks.pause()
    late.stop()
    order.value = undefined
    createError.value = ''
    creating.value = false
  }

  async function createOrder(): Promise<void> {
    dropOrder()
    if (!choice.value) return
    creating.value = true
    const request = createRechargeOrder({ ...choice.value, channel: channel.value }, toldHere)
    try {
      const created = await latestOrder(request)
      if (!created) return
      if (rechargeQrText(created)) {
        order.value = created
        ticks = 0
        checks.resume()
      } else createError.value = '未获取到支付二维码，请重试'
    } catch (failure) {
      createError.value = getRequestErrorMessage(failure, '创建充值订单失败')
    }
    creating.value = false
  }

  async function checkPayment(): Promise<void> {
    const checked = order.value
    ticks += 1
    if (!checked || (ticks > patientTicks && ticks % patientTicks)) return
    const request = getRechargePayStatus(checked.order_no, { silent: true })
    const answer = await request.catch(() => undefined)
    if (answer) ticks = 0
    const paid = answer?.is_paid || answer?.status === 1
    if (!paid || checked !== order.value || !checks.isActive.value) return
    checks.pause()
    void user.updateBalance()
    const diamonds = formatNumber(answer.zs_amount ?? checked.zs_amount)
    showToast(`充值成功，${diamonds} ${DIAMOND.name}已到账`, 'success')
    open.value = false
  }

  function choosePackage(id: number): void {
    if (id === packageId.value && order.value) return
    packageId.value = id
    customAmount.value = ''
    void createOrder()
  }

  /** Whoever turns to the amount field no longer wants a package. */
  function leavePackage(): void {
    if (packageId.value === undefined) return
    packageId.value = undefined
    dropOrder()
  }

  function typeAmount(text: string): void {
    customAmount.value = text
    if (choice.value) typingPause.start()
    else dropOrder()
  }

  function chooseChannel(chosen: PayChannel): void {
    channel.value = chosen
    if (choice.value) void createOrder()
  }

  watch(open, (isOpen) => {
    // The last code stays in the picture while the dialog fades out.
    if (!isOpen) {
      makeNoOrder()
      return late.start()
    }
    packageId.value = undefined
    customAmount.value = ''
    channel.value = 'wechat'
    dropOrder()
    void loadPackages()
    void user.updateBalance()
  })

  return {
    packages,
    loading,
    loadError,
    packageId,
    customAmount,
    channel,
    creating,
    createError,
    order,
    qrText,
    choice,
    loadPackages,
    createOrder,
    choosePackage,
    leavePackage,
    typeAmount,
    chooseChannel,
  }
}
