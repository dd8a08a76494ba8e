import { computed, ref } from 'vue'
import { DIAMOND, formatNumber } from '@/client/core/api/currency'
import { numberOf } from '@/client/core/api/readers'
import { tellFailure } from '@/client/core/http/attempt'
import { latestOnly } from '@/client/core/http/latestOnly'
import { useRecordedSend } from '@/client/core/payment/useRecordedSend'
import { useAppStore } from '@/client/core/stores/app'
import { useUserStore } from '@/client/core/stores/user'
import { parseRate, wholePart } from './amounts'
import { useCharmSpending } from './useCharmSpending'
import {
  type ExchangePackage,
  exchangeCharm,
  getExchangePackages,
  getWalletLog,
  type WalletLogEntry,
} from './walletApi'

const quiet = { silent: true, skipErrorToast: true }

/** Turns charm coins into diamonds. */
export function useCharmExchange(onExchanged: () => void) {
  const app = useAppStore()
  const user = useUserStore()
  const spending = useCharmSpending<ExchangePackage>(
    ({ zs_amount }) => `${formatNumber(zs_amount)} ${DIAMOND.name}`,
  )
  const loading = ref(false)
  const latest = latestOnly()
  const sendRecorded = useRecordedSend('exchange', spending.open)

  const rate = computed(() => parseRate(app.siteConfig?.ml2zs))
  const diamonds = computed(() => {
    if (spending.chosen.value) return numberOf(spending.chosen.value.zs_amount)
    return rate.value ? wholePart(spending.coins.value / rate.value) : 0
  })
  /** Too few coins for a single diamond would be lost. */
  const allowed = computed(() =>
    Boolean(rate.value && spending.affordable.value && diamonds.value > 0),
  )

  async function start(): Promise<void> {
    if (!rate.value) return
    spending.show()
    await load()
  }

  async function load(): Promise<void> {
    loading.value = true
    try {
      const reading = Promise.all([readOffers(), user.refreshBalance(quiet)])
      if (!(await latest(reading, () => spending.open.value && load()))) return
    } catch (failure) {
      tellFailure(failure, '兑换套餐加载失败')
    }
    loading.value = false
  }

  async function readOffers(): Promise<void> {
    const [{ list }] = await Promise.all([
      getExchangePackages({ silent: true }),
      app.refreshSiteConfig(quiet),
    ])
    spending.packages.value = list
  }

  async function exchange(): Promise<void> {
    const answer = await exchangeCharm(spending.body.value, { skipErrorToast: true })
    const { zs = 0, ml = 0, spend_zs = 0 } = user.balance ?? {}
    user.balance = {
      spend_zs,
      zs: numberOf(answer.zs_balance) || zs,
      ml: numberOf(answer.ml_balance, ml),
    }
  }

  async function submitCharmExchange(): Promise<void> {
    if (!allowed.value) return
    const coins = spending.coins.value
    const charmLog = {
      read: async () => (await getWalletLog({ code: 'ml', page: 1, size: 20 }, quiet)).list,
      // Entries have no number of their own.
      keyOf: ({ created_at, amount, balance }: WalletLogEntry) =>
        [created_at, amount, balance].join(' '),
      isIt: ({ type, amount }: WalletLogEntry) =>
        type !== 1 && Math.abs(numberOf(amount)) === coins,
    }
    const exchanged = await spending.spend({
      worth: () => diamonds.value,
      readAgain: readOffers,
      pay: () => sendRecorded(spending.body.value, exchange, charmLog),
      done: '兑换成功',
      failed: '兑换失败',
    })
    if (exchanged) onExchanged()
  }

  return { spending, loading, rate, diamonds, allowed, start, submitCharmExchange }
}
