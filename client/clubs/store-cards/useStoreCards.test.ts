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

test('what is paid late closes no dialog of another card', async () => {
  setActivePinia(createPinia())
  const other = { ...card, id: 3, user_card_id: 4 }
  vi.mocked(getStoreCardList).mockResolvedValue([])
  vi.mocked(getStoreCardLogs).mockResolvedValue({ total: 0, list: [] })
  const purchase = useCardPurchase(useStoreCardList(ref(1), ref(0)))
  const recharge = useCardRecharge(async () => {})
  for (const [dialog, call, pay] of [
    [purchase, buyStoreCard, purchase.buy],
    [recharge, rechargeStoreCard, recharge.recharge],
  ] as const) {
    vi.mocked(call).mockImplementation(async () => {
      dialog.open.value = false
      dialog.askFor(other)
    })
    dialog.askFor(card)
    purchase.agreed.value = true
    recharge.amount.value = '500'
    await pay()
    expect(call).toHaveBeenCalledOnce()
    expect(dialog.open.value).toBe(true)
  }
})
