import { computed, type MaybeRefOrGetter, ref } from 'vue'
import type { StoreCard } from '@/client/core/api/club'
import { buildPayParams, type PayParams } from '@/client/core/api/currency'
import { pending } from '@/client/core/pending'

interface StoreCardPaymentOptions {
  /** 0 or absent: no club, and no cards. */
  clubId: MaybeRefOrGetter<number | undefined>
}

/** How a screen's orders are paid: by diamonds or by one of the user's store cards of the club. */
export const useClubStoreCardPayment = pending((_options: StoreCardPaymentOptions) => ({
  cards: ref<StoreCard[]>([]),
  /** Absent: diamonds. */
  selectedCardId: ref<number>(),
  selectedCard: computed((): StoreCard | undefined => undefined),
  usingStoreCard: computed(() => false),
  paymentParams: computed((): PayParams => buildPayParams()),
  loadingCards: ref(false),
  loadCardsFailed: ref(false),
  async loadCards(): Promise<void> {},
  selectCard(_userCardId: number | undefined): void {},
  /** A published request is paid the way it was published; null lets the user choose again. */
  lockPayment(_payment: PayParams | null): void {},
  /** `amount` is what is due, after the card's discount. */
  isBalanceInsufficient: (_amount: number, _diamondBalance: number): boolean => false,
  getBalanceInsufficientHint: (_amount: number, _diamondBalance: number): string => '',
}))
