import { type Ref, ref, watch } from 'vue'
import { numberOf } from '@/client/core/api/readers'
import { latestOnly } from '@/client/core/http/latestOnly'
import { showToast } from '@/client/core/http/toast'
import { createLogger } from '@/client/core/log/logger'
import type { ScrollTarget } from '@/client/core/scroll/scrollViewport'
import { useScrollPagination } from '@/client/core/scroll/useScrollPagination'
import { useAppStore } from '@/client/core/stores/app'
import { onOrdersChanged } from '@/client/core/stores/changedOrders'
import { useUserStore } from '@/client/core/stores/user'
import { errorText } from '@/shared/utils/errorText'
import { getPendingSettlement, getWalletLog } from './walletApi'
import { mapWalletLogEntry, type WalletLogRow } from './walletLog'
import { getWithdrawList, type WithdrawRecord } from './withdrawApi'

const pageSize = 20
const quiet = { silent: true, skipErrorToast: true }
const logger = createLogger('钱包')

/** What the user owns, and what became of it. Each list scrolls in an area of its own. */
export function useWallet(areas: {
  records: Readonly<Ref<ScrollTarget>>
  withdrawals: Readonly<Ref<ScrollTarget>>
}) {
  const app = useAppStore()
  const user = useUserStore()
  const selectedCurrency = ref<'diamond' | 'charm'>('diamond')
  const logTab = ref<'record' | 'withdraw'>('record')
  const pendingCharm = ref<number>()
  const refreshing = ref(false)
  /** Whether balances and store cards couldn't be read. */
  const summaryFailed = ref(false)
  const latestSummary = latestOnly()
  const latestPending = latestOnly()
  let withdrawTabOpened = false

  const records = useScrollPagination<WalletLogRow>({
    scrollAreaRef: areas.records,
    pageSize,
    async fetchPage(page, size) {
      const code = selectedCurrency.value === 'diamond' ? 'zs' : 'ml'
      const { list } = await getWalletLog({ code, page, size }, quiet)
      return list.map((entry, place) => mapWalletLogEntry(entry, (page - 1) * size + place))
    },
  })
  const withdrawals = useScrollPagination<WithdrawRecord>({
    scrollAreaRef: areas.withdrawals,
    pageSize,
    fetchPage: async (page, size) => (await getWithdrawList({ page, size }, quiet)).list,
  })

  async function refreshWalletSummary(): Promise<void> {
    refreshing.value = true
    summaryFailed.value = false
    // Without its rates nothing can be exchanged or withdrawn, and they change.
    app.refreshSiteConfig(quiet).catch(() => undefined)
    try {
      const reading = Promise.all([
        readPending(),
        user.refreshBalance(quiet),
        user.refreshStoreCards(quiet),
      ])
      // Something was spent meanwhile, and a newer reading knows of it.
      if (!(await latestSummary(reading, refreshWalletSummary))) return
    } catch (failure) {
      logger.warn('钱包刷新失败', { error: errorText(failure) })
      summaryFailed.value = true
    }
    refreshing.value = false
  }

  async function readPending(): Promise<void> {
    // With the rest, if that has failed too.
    const again = () => summaryFailed.value || readPending()
    const answer = await latestPending(getPendingSettlement(quiet), again).catch(() => undefined)
    if (answer) pendingCharm.value = numberOf(answer.total_ml)
  }

  /** Withdrawals aren't read before somebody wants to see them. */
  const refreshWithdrawals = async () => !withdrawTabOpened || withdrawals.refresh()

  async function refresh(): Promise<void> {
    await refreshWalletSummary()
    const isRead =
      !summaryFailed.value &&
      (await Promise.all([records.refresh(), refreshWithdrawals()])).every(Boolean)
    if (!isRead) showToast('刷新失败，请稍后重试', 'error')
  }

  function showTab(chosen: typeof logTab.value): void {
    logTab.value = chosen
    if (chosen === 'record') return void records.refresh()
    withdrawTabOpened = true
    void withdrawals.refresh()
  }

  function chooseCurrency(chosen: typeof selectedCurrency.value): void {
    if (chosen === selectedCurrency.value) return
    selectedCurrency.value = chosen
    if (chosen !== 'charm') logTab.value = 'record'
    void records.reset()
    void refreshWithdrawals()
  }

  /** A withdrawal has a list of its own, besides the log. */
  function showWithdrawal(): void {
    void refreshWalletSummary()
    showTab('withdraw')
  }

  // Whatever was paid or got, here or in another window, is a row of the log.
  watch([() => user.balance?.zs, () => user.balance?.ml], () => records.refresh())
  // Any notice may tell of coins: a gift, or an order that has begun or ended.
  onOrdersChanged(() => readPending())

  void refreshWalletSummary()
  void records.reset()

  return {
    selectedCurrency,
    logTab,
    pendingCharm,
    refreshing,
    summaryFailed,
    records,
    withdrawals,
    refresh,
    showTab,
    chooseCurrency,
    refreshWalletSummary,
    showWithdrawal,
  }
}
