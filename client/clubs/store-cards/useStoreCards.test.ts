import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { showToast } from '@/client/core/http/toast'
import { buyStoreCard, type ClubStoreCardItem, getStoreCardList } from './storeCardApi'
import { useCardPurchase, useStoreCardList } from './useStoreCards'

vi.mock('@/client/core/http/toast')
vi.mock('./storeCardApi')

test('a card is not bought once its dialog was closed, or opened anew, while the price is read', async () => {
  setActivePinia(createPinia())
  const card = { id: 1, price: 100 } as ClubStoreCardItem
  vi.mocked(getStoreCardList).mockResolvedValue([card])
  const { open, agreed, askFor, buy } = useCardPurchase(useStoreCardList(ref(1), ref(0)))
  for (const isOpenedAnew of [false, true]) {
    askFor(card)
    agreed.value = true
    const bought = buy()
    open.value = false
    if (isOpenedAnew) askFor(card)
    await bought
  }
  expect(buyStoreCard).not.toHaveBeenCalled()
  expect(showToast).not.toHaveBeenCalled()
})
