import { defineStore } from 'pinia'
import { ref } from 'vue'
import { pending, tellPending } from '@/client/core/pending'

export interface GiftCandidate {
  uid: number
  nickname: string
}

/** Who can be given something from the panel. */
export type GiftTarget =
  | ({ kind: 'user'; roomId?: string } & GiftCandidate)
  | {
      kind: 'room-all'
      /** A function is asked anew whenever the panel shows them. */
      candidates: readonly GiftCandidate[] | (() => readonly GiftCandidate[])
      roomId?: string
    }

export const openGiftPanel = pending((_target: GiftTarget): void => tellPending('送礼'))

export const setGiftRechargeHandler = pending((_handler: (() => void) | null): void => {})

export const useGiftPanel = pending(
  defineStore('giftPanel', () => ({
    /** Rises with each gift that the user has sent. */
    giftSentEpoch: ref(0),
    lastGiftSentReceiverUid: ref<number | null>(null),
  })),
)
