import { computed, type MaybeRefOrGetter, ref, shallowRef, toValue } from 'vue'
import { getMyStoreCards, type StoreCard } from '@/client/core/api/club'
import { buildPayParams, DIAMOND, type PayParams, PayType } from '@/client/core/api/currency'
import { tellFailure } from '@/client/core/http/attempt'
import { latestOnly } from '@/client/core/http/latestOnly'
import { isPriceAsShown } from '@/client/core/payment/isPriceAsShown'
import { applyStoreCardDiscount } from '../domain/totals'

interface StoreCardPaymentOptions {
  /** 0 or absent: no club, and no cards. */
  clubId: MaybeRefOrGetter<number | undefined>
  /** Whether the first card is taken where the user has chosen none; true when absent. */
  preselect?: boolean
}

/** How a screen's orders are paid: by diamonds or by one of the user's store cards of the club. */
export function useClubStoreCardPayment({ clubId, preselect = true }: StoreCardPaymentOptions) {
  const cards = shallowRef<StoreCard[]>([])
  /** Absent: diamonds. */
  const selectedCardId = ref<number>()
  const locked = shallowRef<PayParams | null>(null)
  const loadingCards = ref(false)
  /** In a row. */
  const failedReads = ref(0)
  const loadCardsFailed = computed(() => failedReads.value > 0)
  /** The user is told so, and may pay by diamonds. One failure is first made up for before the payment. */
  const cardsUnknown = computed(() => failedReads.value > (preselect ? 1 : 0))
  const latest = latestOnly()

  const selectedCard = computed(() =>
    cards.value.find(({ user_card_id }) => user_card_id === selectedCardId.value),
  )
  const usingStoreCard = computed(() => (selectedCardId.value ?? 0) > 0)
  const paymentParams = computed(
    (): PayParams => ({ ...(locked.value ?? buildPayParams(selectedCardId.value)) }),
  )

  async function loadCards(): Promise<void> {
    loadingCards.value = Boolean(toValue(clubId))
    const answer = await latest(readCards(), loadCards).catch(() => null)
    if (answer === undefined) return
    loadingCards.value = false
    failedReads.value = answer ? 0 : failedReads.value + 1
    offer(answer ?? [])
  }

  async function readCards(): Promise<StoreCard[]> {
    const club_id = toValue(clubId)
    return club_id ? (await getMyStoreCards({ club_id }, { silent: true })).list : []
  }

  function offer(list: StoreCard[]): void {
    cards.value = list
    if (locked.value) return
    const first = preselect ? list[0] : undefined
    selectedCardId.value = (selectedCard.value ?? first)?.user_card_id
  }

  /**
   * To ask before paying: whether `due` is still what the customer sees. Else they have been told why
   * not. `readPrices` brings anew what it hangs on besides the card.
   */
  async function isDueAsShown(
    due: () => number | undefined,
    readPrices?: () => Promise<unknown>,
  ): Promise<boolean> {
    const chosen = selectedCardId.value
    try {
      const isSame = await isPriceAsShown(due, () => Promise.all([refreshCards(), readPrices?.()]))
      if (isSame) selectCard(chosen)
      return isSame
    } catch (failure) {
      tellFailure(failure)
      return false
    }
  }

  /** Diamonds cost the same whatever the cards are, unless a card should stand in their place. */
  async function refreshCards(): Promise<void> {
    if (!usingStoreCard.value && !(preselect && loadCardsFailed.value)) return
    const canDoWithout = !usingStoreCard.value && cardsUnknown.value
    const list = await readCards().catch(() => {
      failedReads.value += 1
      if (!canDoWithout) throw new Error('店存卡信息加载失败，请稍后重试')
    })
    if (!list) return
    if (loadCardsFailed.value) offer(list)
    else cards.value = list
    failedReads.value = 0
  }

  function selectCard(userCardId: number | undefined): void {
    selectedCardId.value = userCardId
  }

  /** A published request is paid the way it was published; null lets the user choose again. */
  function lockPayment(payment: PayParams | null): void {
    locked.value = payment && { ...payment }
    selectedCardId.value =
      payment?.pay_type === PayType.STORE_CARD ? payment.user_card_id : undefined
  }

  /** What an amount comes to when it is paid this way. */
  const priceToPay = (amount: number): number =>
    usingStoreCard.value ? applyStoreCardDiscount(amount, selectedCard.value?.discount) : amount

  /** `amount` is what is due, after the card's discount. A balance that isn't known yet suffices. */
  function isBalanceInsufficient(amount: number, diamondBalance = Infinity): boolean {
    const balance = usingStoreCard.value ? (selectedCard.value?.balance ?? 0) : diamondBalance
    return amount > 0 && balance < amount
  }

  function getBalanceInsufficientHint(amount: number, diamondBalance?: number): string {
    if (!isBalanceInsufficient(amount, diamondBalance)) return ''
    return `${usingStoreCard.value ? '店存卡' : DIAMOND.name}余额不足`
  }

  return {
    cards,
    selectedCardId,
    selectedCard,
    usingStoreCard,
    paymentParams,
    loadingCards,
    loadCardsFailed,
    cardsUnknown,
    loadCards,
    isDueAsShown,
    selectCard,
    lockPayment,
    priceToPay,
    isBalanceInsufficient,
    getBalanceInsufficientHint,
  }
}
