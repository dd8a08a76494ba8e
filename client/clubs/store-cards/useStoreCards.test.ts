import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { showToast } from '@/client/core/http/toast'
import {
  buyStoreCard,
  type ClubStoreCardItem,
  getStoreCardList,
  getStoreCardLogs,
  rechargeStoreCard,
} from './storeCardApi'
import { useCardPurchase, useCardRecharge, useStoreCardList } from './useStoreCards'

vi.mock('@/client/core/api/user')
vi.mock('@/client/core/http/toast')
vi.mock('./storeCardApi')

const card = { id: 1, user_card_id: 2, price: 100 } as ClubStoreCardItem

test('a card is not bought once its dialog was closed, or opened anew, while the price is read', async () => {
  setActivePinia(createPinia())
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

test('a recharge that is paid late leaves the next one of its card open', async () => {
  setActivePinia(createPinia())
  const { open, amount, askFor, recharge } = useCardRecharge(vi.fn())
  vi.mocked(getStoreCardLogs).mockResolvedValue({ total: 0, list: [] })
  vi.mocked(rechargeStoreCard).mockImplementation(async () => {
    open.value = false
    askFor(card)
  })
  askFor(card)
  amount.value = '500'
  await recharge()
  expect(open.value).toBe(true)
})
