import { type Ref, ref, shallowRef, watch } from 'vue'
import { DIAMOND } from '@/client/core/api/currency'
import { setProfileCover } from '@/client/core/api/user'
import { showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { attempt, tellFailure } from '@/client/core/http/attempt'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { isPriceAsShown } from '@/client/core/payment/isPriceAsShown'
import { useRecordedSend } from '@/client/core/payment/useRecordedSend'
import { useUserStore } from '@/client/core/stores/user'
import { isolated } from '@/shared/utils/isolated'
import { useClubPageList } from '../shared/useClubPageList'
import {
  buyStoreCard,
  type ClubStoreCardItem,
  getStoreCardList,
  getStoreCardLogs,
  rechargeStoreCard,
  StoreCardListType,
  type StoreCardLogEntry,
} from './storeCardApi'

const quiet = { silent: true, skipErrorToast: true }
const toldHere = { skipErrorToast: true }

/** The cards of a club; `type` is a value of `StoreCardListType`. */
export function useStoreCardList(clubId: Ref<number>, type: Ref<number>) {
  const readCards = (wanted: number) =>
    getStoreCardList({ club_id: clubId.value, type: wanted }, quiet)
  const {
    listed: cards,
    loading,
    failed,
    load,
    begin,
  } = useClubPageList<ClubStoreCardItem[]>(clubId, [], () => readCards(type.value))
  watch(type, begin)
  onFailedChange(['/club/buyStoreCard', '/club/rechargeStoreCard'], load)

  return { cards, loading, failed, load, readCards }
}

export function useCardPurchase({ load, readCards }: ReturnType<typeof useStoreCardList>) {
  const card = shallowRef<ClubStoreCardItem>()
  const open = ref(false)
  const agreed = ref(false)
  const buying = ref(false)
  const sendRecorded = useRecordedSend('store card', open)

  function askFor(chosen: ClubStoreCardItem): void {
    card.value = chosen
    agreed.value = false
    open.value = true
  }

  async function buy(): Promise<void> {
    if (!card.value || !agreed.value || buying.value) return
    buying.value = true
    await pay(card.value).catch((failure) => tellFailure(failure, '购买失败'))
    buying.value = false
  }

  async function pay(wanted: ClubStoreCardItem): Promise<void> {
    const isIt = ({ id }: ClubStoreCardItem) => id === wanted.id
    let offered = wanted
    const readOffer = async () => {
      offered = (await readCards(StoreCardListType.ALL)).find(isIt) ?? wanted
    }
    const shown = () => (open.value ? offered.price : undefined)
    if (!(await isPriceAsShown(shown, readOffer))) {
      card.value = offered
      return load()
    }
    await sendRecorded(wanted.id, () => buyStoreCard(wanted.id, toldHere), {
      read: () => readCards(StoreCardListType.PURCHASED),
      keyOf: ({ id }) => id,
      isIt,
    })
    showToast('购买成功', 'success')
    // By now the dialog may ask about another card.
    if (card.value?.id === wanted.id) open.value = false
    void load()
    void useUserStore().updateBalance()
  }

  return { card, open, agreed, buying, askFor, buy }
}

export function useCardRecharge(reload: () => Promise<void>) {
  const card = shallowRef<ClubStoreCardItem>()
  const open = ref(false)
  const amount = ref('')
  const recharging = ref(false)
  const sendRecorded = useRecordedSend('recharge', open)

  function askFor(chosen: ClubStoreCardItem): void {
    card.value = chosen
    amount.value = String(chosen.min_recharge ?? '')
    open.value = true
  }

  async function recharge(): Promise<void> {
    if (!card.value || recharging.value) return
    const { user_card_id, min_recharge = 0 } = card.value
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
    const logs = { user_card_id, page: 1, size: 30 }
    const body = { user_card_id, diamonds: wanted }
    const payment = sendRecorded(body, () => rechargeStoreCard(body, toldHere), {
      read: async () => (await getStoreCardLogs(logs, quiet)).list,
      keyOf: ({ id }) => id,
      isIt: ({ diamonds }) => diamonds === wanted,
    })
    const succeeded = await attempt(payment, { done: '充值成功', failed: '充值失败' })
    recharging.value = false
    if (!succeeded) return
    if (card.value.user_card_id === user_card_id) open.value = false
    await Promise.all([reload(), useUserStore().updateBalance()])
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
    const reading = latest(getStoreCardLogs(query, quiet), () => open.value && show(chosen))
    const answer = await reading.catch(() => ({ list: [] }))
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
  const description = `将「${isolated(name)}」的封面设为个人主页封面？`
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
