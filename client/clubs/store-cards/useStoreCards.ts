import { type Ref, ref, shallowRef, watch } from 'vue'
import { DIAMOND } from '@/client/core/api/currency'
import { setProfileCover } from '@/client/core/api/user'
import { showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { attempt } from '@/client/core/http/attempt'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage, showToast } from '@/client/core/http/request'
import { payFromBalance } from '@/client/core/stores/payFromBalance'
import { useUserStore } from '@/client/core/stores/user'
import {
  buyStoreCard,
  type ClubStoreCardItem,
  getStoreCardList,
  getStoreCardLogs,
  rechargeStoreCard,
  type StoreCardLogEntry,
} from './storeCardApi'

const quiet = { silent: true, skipErrorToast: true }
const toldHere = { skipErrorToast: true }

/** The cards of a club; `type` is a value of `StoreCardListType`. */
export function useStoreCardList(clubId: Ref<number>, type: Ref<number>) {
  const cards = shallowRef<ClubStoreCardItem[]>([])
  const loading = ref(false)
  const latest = latestOnly()

  const read = () =>
    getStoreCardList({ club_id: clubId.value, type: type.value }, quiet).catch(() => [])

  async function load(): Promise<void> {
    if (!clubId.value) return
    loading.value = true
    const answer = await latest(read())
    if (!answer) return
    cards.value = answer
    loading.value = false
  }

  watch(
    [clubId, type],
    () => {
      cards.value = []
      void load()
    },
    { immediate: true },
  )

  return { cards, loading, load, read }
}

export function useCardPurchase({ load, read }: ReturnType<typeof useStoreCardList>) {
  const user = useUserStore()
  const card = shallowRef<ClubStoreCardItem>()
  const open = ref(false)
  const agreed = ref(false)
  const buying = ref(false)

  function askFor(chosen: ClubStoreCardItem): void {
    card.value = chosen
    agreed.value = false
    open.value = true
    // By it a payment without an answer is judged, and diamonds are spent in other windows, too.
    void user.updateBalance()
  }

  async function buy(): Promise<void> {
    if (!card.value || !agreed.value || buying.value) return
    const bought = card.value
    buying.value = true
    // The user has agreed to the price that is shown, which the club may have changed since.
    const offered = (await read()).find(({ id }) => id === bought.id) ?? bought
    if (offered.price !== bought.price) {
      card.value = offered
      buying.value = false
      showToast('价格有变动，请确认后再购买', 'warning')
      return load()
    }
    const payment = buyStoreCard(bought.id, toldHere)
    const texts = { done: '购买成功', failed: '购买失败' }
    const succeeded = await attempt(payFromBalance('zs', bought.price, payment), texts)
    buying.value = false
    if (!succeeded) return
    if (card.value === bought) open.value = false
    await Promise.all([load(), user.updateBalance()])
  }

  return { card, open, agreed, buying, askFor, buy }
}

export function useCardRecharge(reload: () => Promise<void>) {
  const user = useUserStore()
  const card = shallowRef<ClubStoreCardItem>()
  const open = ref(false)
  const amount = ref('')
  const recharging = ref(false)

  function askFor(chosen: ClubStoreCardItem): void {
    card.value = chosen
    amount.value = String(chosen.min_recharge ?? '')
    open.value = true
    void user.updateBalance()
  }

  async function recharge(): Promise<void> {
    if (!card.value || recharging.value) return
    const charged = card.value
    const { user_card_id, min_recharge = 0 } = charged
    const wanted = Number(amount.value)
    if (!(Number.isFinite(wanted) && wanted > 0)) {
      showToast('请输入有效充值数量', 'error')
      return
    }
    if (wanted < min_recharge) {
      showToast(`起充数量为 ${min_recharge}${DIAMOND.name}`, 'error')
      return
    }
    recharging.value = true
    const payment = rechargeStoreCard({ user_card_id, diamonds: wanted }, toldHere)
    const texts = { done: '充值成功', failed: '充值失败' }
    const succeeded = await attempt(payFromBalance('zs', wanted, payment), texts)
    recharging.value = false
    if (!succeeded) return
    if (card.value === charged) open.value = false
    await Promise.all([reload(), user.updateBalance()])
  }

  return { card, open, amount, recharging, askFor, recharge }
}

export function useCardLogs() {
  const card = shallowRef<ClubStoreCardItem>()
  const open = ref(false)
  const rows = shallowRef<StoreCardLogEntry[]>([])
  const loading = ref(false)
  const latest = latestOnly()

  async function show(chosen: ClubStoreCardItem): Promise<void> {
    card.value = chosen
    rows.value = []
    open.value = true
    loading.value = true
    const query = { user_card_id: chosen.user_card_id, page: 1, size: 30 }
    const answer = await latest(getStoreCardLogs(query, quiet).catch(() => ({ list: [] })))
    if (!answer) return
    rows.value = answer.list
    loading.value = false
  }

  return { card, open, rows, loading, show }
}

/** Makes the card's picture the cover of the user's own profile. */
export async function takeAsProfileCover({ name, cover }: ClubStoreCardItem): Promise<void> {
  if (!cover) {
    showToast('该店存卡暂无可用的封面图', 'error')
    return
  }
  const description = `将「${name}」的封面设为个人主页封面？`
  if (!(await showAppConfirm({ title: '设为封面', description, confirmLabel: '确认' }))) return
  try {
    await setProfileCover(cover, quiet)
  } catch (failure) {
    showToast(getRequestErrorMessage(failure, '设置封面失败'), 'error')
    return
  }
  showToast('封面已更新', 'success')
  await useUserStore()
    .refreshProfile(quiet)
    .catch(() => {})
}
