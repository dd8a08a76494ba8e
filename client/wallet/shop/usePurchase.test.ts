import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { ApiError } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { mapPurchase, mapShopCatalogItem } from './records'
import { purchaseShopItem } from './shopApi'
import { usePurchase } from './usePurchase'

vi.mock('./shopApi')
vi.mock('@/client/core/dialogs/appConfirm')
vi.mock('@/client/core/http/toast')

const skus = [
  { sku_id: 'week', price: 10, duration_days: 7, user_state: 'locked' },
  { sku_id: 'month', price: 30, duration_days: 30, user_state: 'purchasable' },
  { sku_id: 'ever', price: 60, user_state: 'owned' },
]
const raw = { catalog_id: 'frame', name: '极光', skus }
const item = mapShopCatalogItem(raw)
const onPurchased = vi.fn()

function open({ diamondBalance = 60, userUid = 5 } = {}) {
  const readAgain = vi.fn(async () => {})
  const offer = reactive({ open: true, item, userUid, diamondBalance, readAgain })
  return { offer, ...usePurchase(offer, onPurchased) }
}

beforeEach(() => {
  vi.resetAllMocks()
  vi.mocked(showAppConfirm).mockResolvedValue(true)
  vi.mocked(purchaseShopItem).mockRejectedValue(new ApiError(1, '已售罄'))
})

const keys = () =>
  vi.mocked(purchaseShopItem).mock.calls.map(([{ idempotencyKey }]) => idempotencyKey)

test('only a retry of the same offer in the same opening carries the same key', async () => {
  const { offer, skuId, pay } = open({ userUid: 0 })
  expect(skuId.value).toBe('month')
  await pay()
  skuId.value = 'ever'
  skuId.value = 'month'
  await pay()
  skuId.value = 'ever'
  await pay()
  skuId.value = 'month'
  await pay()
  offer.open = false
  await nextTick()
  offer.open = true
  await nextTick()
  await pay()

  const [first, retry, ...others] = keys()
  expect(first).toMatch(/^purchase-unknown-month-./)
  expect(retry).toBe(first)
  expect(new Set([first, ...others]).size).toBe(4)
})

test('nothing is bought without a confirmation, beyond the balance, or twice at once', async () => {
  const { offer, skuId, affordable, pay } = open({ diamondBalance: 50 })
  vi.mocked(showAppConfirm).mockResolvedValueOnce(false)
  await pay()
  skuId.value = 'ever'
  expect(affordable.value).toBe(false)
  await pay()
  expect(purchaseShopItem).not.toHaveBeenCalled()

  offer.diamondBalance = 60
  await Promise.all([pay(), pay()])
  expect(purchaseShopItem).toHaveBeenCalledTimes(1)
})

test('nobody pays a price that has changed under the question', async () => {
  const { offer, affordable, pay } = open()
  offer.readAgain.mockImplementationOnce(async () => {
    offer.item = mapShopCatalogItem({ ...raw, skus: [{ ...skus[1], price: 50 }] })
  })
  await pay()
  expect(purchaseShopItem).not.toHaveBeenCalled()
  expect(showToast).toHaveBeenCalledExactlyOnceWith('价格有变动，请确认后再下单', 'warning')
  expect(affordable.value).toBe(true)
  await pay()
  expect(purchaseShopItem).toHaveBeenCalledOnce()
})

test.each([
  [true, 1, '头像框购买成功，已立即使用'],
  [true, 0, '购买成功，去背包手动穿戴'],
  [false, 0, '头像框购买成功，已放入我的背包'],
])('wearing it at once: %o, worn: %i', async (wanted, equip_done, text) => {
  vi.mocked(purchaseShopItem).mockResolvedValue(mapPurchase({ inventory: { equip_done } }))
  const { autoEquip, pay } = open()
  autoEquip.value = wanted
  await pay()
  expect(showToast).toHaveBeenCalledWith(text, 'success')
  expect(onPurchased).toHaveBeenCalled()
})

test('a purchase whose answer gets lost is asked for once more, by its key', async () => {
  vi.mocked(purchaseShopItem)
    .mockRejectedValueOnce(new ApiError(-1, '请求超时'))
    .mockResolvedValueOnce(mapPurchase({ inventory: { equip_done: 1 } }))
  await open().pay()
  const [first, again] = keys()
  expect(again).toBe(first)
  expect(vi.mocked(showToast).mock.calls).toEqual([['头像框购买成功，已立即使用', 'success']])
})

test('a purchase is sent no more once its dialog has closed, though another one opens', async () => {
  vi.useFakeTimers()
  vi.mocked(purchaseShopItem).mockRejectedValue(new ApiError(-1, '网络异常'))
  const { offer, pay } = open()
  const paying = pay()
  await vi.advanceTimersByTimeAsync(0)
  const sent = keys().length
  offer.open = false
  await nextTick()
  Object.assign(offer, { open: true, item: mapShopCatalogItem({ ...raw, catalog_id: 'bubble' }) })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(keys()).toHaveLength(sent)
  await paying
  vi.useRealTimers()
})
