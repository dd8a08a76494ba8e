import { computed, ref, shallowRef } from 'vue'
import { numberOf } from '@/client/core/api/readers'
import { type BankCard, getBankCards } from '@/client/core/api/user'
import { attempt } from '@/client/core/http/attempt'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { useRecordedSend } from '@/client/core/payment/useRecordedSend'
import { useAppStore } from '@/client/core/stores/app'
import { useUserStore } from '@/client/core/stores/user'
import { coinsOfWholeYuan, formatYuan, isWholeNumber, parseRate, wholeCount } from './amounts'
import { useCharmSpending } from './useCharmSpending'
import {
  applyWithdraw,
  type ContractInfo,
  getContractStatus,
  getWithdrawList,
  getWithdrawPackages,
  isContractSigned,
  type WithdrawPackage,
  type WithdrawRecord,
} from './withdrawApi'

export const leastYuan = 10
const loadFailed = '提现信息加载失败'
const quiet = { silent: true, skipErrorToast: true }

/** Turns charm coins into money, once the contract for that is signed. */
export function useWithdraw(onApplied: () => void) {
  const app = useAppStore()
  const user = useUserStore()
  const spending = useCharmSpending<WithdrawPackage>(
    ({ rmb_amount }) => `¥${formatYuan(rmb_amount)}`,
  )
  /** From the question for the contract until the dialog has all it needs. */
  const checking = ref(false)
  const contract = shallowRef<ContractInfo>()
  const contractOpen = ref(false)
  /** Undefined until they are known: a withdrawal mustn't leave without the user's card. */
  const cards = shallowRef<BankCard[]>()
  const cardId = ref<number>()
  const card = computed(() => cards.value?.find(({ id }) => id === cardId.value))
  const agreed = ref(false)
  const latest = latestOnly()
  const sendRecorded = useRecordedSend('withdrawal', spending.open)

  const rate = computed(() => parseRate(app.siteConfig?.ml2rmb))
  const yuan = computed(() => {
    if (spending.chosen.value) return Math.max(0, numberOf(spending.chosen.value.rmb_amount))
    return rate.value ? spending.coins.value / rate.value : 0
  })
  const problem = computed(() => {
    if (!spending.coins.value) return ''
    if (!isWholeNumber(yuan.value)) return '提现金额须为整数元'
    return Math.round(yuan.value) < leastYuan ? `最低提现 ¥${leastYuan}` : ''
  })
  const allowed = computed(() =>
    Boolean(
      rate.value && spending.affordable.value && !problem.value && agreed.value && cards.value,
    ),
  )

  async function startWithdraw(): Promise<void> {
    if (!rate.value || checking.value) return
    checking.value = true
    try {
      const answer = await latest(getContractStatus(quiet))
      if (answer && isContractSigned(answer.status)) await openWithdrawDialog()
      else if (answer) askToSign(answer)
    } catch (failure) {
      showToast(getRequestErrorMessage(failure, '签约状态查询失败'), 'error')
    }
    checking.value = false
  }

  function askToSign(answer: ContractInfo): void {
    const { qrcode_url, fail_reason, status_name } = answer
    if (qrcode_url) {
      contract.value = answer
      contractOpen.value = true
    } else showToast(fail_reason || status_name || '请先完成签约认证', 'error')
  }

  async function openWithdrawDialog(): Promise<void> {
    spending.show()
    agreed.value = false
    cards.value = undefined
    await load()
  }

  async function load(): Promise<void> {
    const loads = [user.refreshBalance(quiet), readOffers(), loadCards()]
    const reading = latest(Promise.all(loads), () => spending.open.value && load())
    await attempt(reading, { failed: loadFailed })
    await Promise.allSettled(loads)
  }

  async function readOffers(): Promise<void> {
    const [{ list }] = await Promise.all([
      getWithdrawPackages({ silent: true }),
      app.refreshSiteConfig(quiet),
    ])
    spending.packages.value = list
  }

  const reloadCards = () => attempt(loadCards(), { failed: loadFailed })

  /** Chooses the card that has just been bound, if there is one. */
  async function loadCards(): Promise<void> {
    const known = cards.value
    const list = (await getBankCards(quiet)).filter(({ id }) => id > 0)
    const isKnown = (one: BankCard) => known?.some(({ id }) => id === one.id) ?? true
    cards.value = list
    cardId.value = (list.find((one) => !isKnown(one)) ?? card.value ?? list[0])?.id
  }

  function takeAll(): void {
    const coins = wholeCount(spending.balance.value)
    spending.take(rate.value ? coinsOfWholeYuan(coins, rate.value) : coins)
  }

  async function submitWithdraw(): Promise<void> {
    if (!allowed.value) return
    const coins = spending.coins.value
    const withdrawals = {
      read: async () => (await getWithdrawList({ page: 1, size: 20 }, quiet)).list,
      keyOf: ({ id }: WithdrawRecord) => id,
      isIt: ({ ml_amount }: WithdrawRecord) => numberOf(ml_amount) === coins,
    }
    const to = card.value && { bank_card_id: Number(card.value.id) }
    const body = { ...to, ...spending.body.value }
    const apply = () => applyWithdraw(body, { skipErrorToast: true })
    const applied = await spending.spend({
      worth: () => yuan.value,
      readAgain: readOffers,
      pay: () => sendRecorded(body, apply, withdrawals),
      done: '提现申请已提交',
      failed: '提现失败',
    })
    if (applied) onApplied()
  }

  return {
    spending,
    checking,
    contract,
    contractOpen,
    cards,
    cardId,
    card,
    agreed,
    rate,
    yuan,
    problem,
    allowed,
    startWithdraw,
    reloadCards,
    takeAll,
    submitWithdraw,
  }
}
