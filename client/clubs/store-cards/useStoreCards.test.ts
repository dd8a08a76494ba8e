import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { showToast } from '@/client/core/http/toast'
import { buyStoreCard, type ClubStoreCardItem, getStoreCardList } from './storeCardApi'
import { useCardPurchase, useStoreCardList } from './useStoreCards'

vi.mock('@/client/core/api/user')
vi.mock('@/client/core/http/toast')
vi.mock('./storeCardApi')

const card = { id: 1, user_card_id: 2, price: 100 } as ClubStoreCardItem

test('a card is not bought once its dialog was closed while the price is read', async () => {
  setActivePinia(createPinia())
  vi.mocked(getStoreCardList).mockResolvedValue([card])
  const { open, agreed, askFor, buy } = useCardPurchase(useStoreCardList(ref(1), ref(0)))
  askFor(card)
  agreed.value = true
  const bought = buy()
  open.value = false
  await bought
  expect(buyStoreCard).not.toHaveBeenCalled()
  expect(showToast).not.toHaveBeenCalled()
})
