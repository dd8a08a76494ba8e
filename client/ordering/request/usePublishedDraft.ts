import { toValue } from 'vue'
import { buildPayParams, type PayParams, PayType } from '@/client/core/api/currency'
import { useAccountMemory } from '@/client/core/preferences/accountMemory'
import type { ClubPlaceOrderDraft } from '@/shared/settings/accountMemorySchema'
import type { PlaceOrderFlowOptions } from './flowOptions'

/** The form as it was last published. It is kept until an order comes of it. */
export function usePublishedDraft({ clubId, persistDraft = true }: PlaceOrderFlowOptions) {
  const account = useAccountMemory()

  /** A draft of another club counts as none. */
  function read(): ClubPlaceOrderDraft | null {
    const draft = persistDraft ? account.memory.clubPlaceOrderDraft : null
    return draft?.clubId === toValue(clubId) ? draft : null
  }

  function write(draft: ClubPlaceOrderDraft | null): void {
    if (persistDraft) account.patch({ clubPlaceOrderDraft: draft })
  }

  /** Answers how to have the earlier one back, which may be another club's. */
  function replace(draft: ClubPlaceOrderDraft): () => void {
    const earlier = account.memory.clubPlaceOrderDraft
    write(draft)
    return () => write(earlier)
  }

  /** How a request that is found again was to be paid; null when nobody knows. */
  function payment(): PayParams | null {
    const { payType, selectedCardId } = read() ?? {}
    if (payType === PayType.DIAMOND) return buildPayParams()
    return selectedCardId ? buildPayParams(selectedCardId) : null
  }

  return { read, write, replace, payment }
}
