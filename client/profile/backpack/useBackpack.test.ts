import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { showToast } from '@/client/core/http/toast'
import { getMyCoupons } from '@/client/ordering/vouchers/couponApi'
import { equipAppearanceItem, getUserInventory } from '@/client/wallet/appearance/appearanceApi'
import { mapInventoryItem } from '@/client/wallet/appearance/records'
import { delay } from '@/shared/utils/delay'
import { eventually } from '@/standins/eventually'
import { useBackpack } from './useBackpack'

vi.mock('@/client/core/http/toast')
vi.mock('@/client/wallet/appearance/appearanceApi')
vi.mock('@/client/ordering/vouchers/couponApi')

const items = ['hat', 'avatarFrame', 'vehicle'].map((kind, place) =>
  mapInventoryItem({ instance_id: place, catalog_id: `${kind}-1`, kind }),
)
const answer = { total: 3, page: 1, pageSize: 100, items }

beforeEach(() => {
  vi.resetAllMocks()
  setActivePinia(createPinia())
  vi.mocked(getUserInventory).mockResolvedValue(answer)
  vi.mocked(getMyCoupons).mockResolvedValue({ total: 0, list: [] })
})

async function open() {
  const backpack = effectScope().run(useBackpack) as ReturnType<typeof useBackpack>
  await eventually(() => expect(backpack.loading.value).toBe(false))
  return backpack
}
const kinds = ({ contents }: ReturnType<typeof useBackpack>) =>
  contents.value.items.map(({ kind }) => kind)

test('all items stand in the backpack’s order, and without a tab in the server’s', async () => {
  const backpack = await open()
  expect(kinds(backpack)).toEqual(['vehicle', 'hat', 'avatarFrame'])
  backpack.tab.value = undefined
  await eventually(() => expect(kinds(backpack)).toEqual(['hat', 'avatarFrame', 'vehicle']))
})

test('a backpack of more than one page is read to its end', async () => {
  const page = (count: number) => ({ ...answer, total: 101, items: Array(count).fill(items[0]) })
  vi.mocked(getUserInventory).mockResolvedValueOnce(page(100)).mockResolvedValueOnce(page(1))
  const backpack = await open()
  expect(kinds(backpack)).toHaveLength(101)

  const coupons = (count: number) => ({ total: 51, list: Array(count).fill({ id: 1 }) })
  vi.mocked(getMyCoupons).mockResolvedValueOnce(coupons(50)).mockResolvedValueOnce(coupons(1))
  backpack.tab.value = 'coupon'
  await eventually(() => expect(backpack.contents.value.coupons).toHaveLength(51))
})

test('a slow tab changes nothing once another one is chosen, nor does its failure', async () => {
  const backpack = await open()
  let fail = (_failure: Error) => {}
  vi.mocked(getUserInventory).mockReturnValue(
    new Promise((_, reject) => {
      fail = reject
    }),
  )
  backpack.tab.value = 'vehicle'
  await eventually(() => expect(getUserInventory).toHaveBeenCalledTimes(2))
  backpack.tab.value = 'coupon'
  await eventually(() => expect(backpack.loading.value).toBe(false))
  fail(new Error('太慢'))
  await delay(0)
  expect([kinds(backpack), backpack.error.value]).toEqual([[], ''])
})

test('what is of an unknown kind is worn as a frame, one change at a time', async () => {
  const backpack = await open()
  const [hat, frame] = items
  if (!hat || !frame) throw new Error('no items')
  vi.mocked(equipAppearanceItem).mockRejectedValueOnce(new Error('已下架'))
  await Promise.all([backpack.toggleBackpackEquip(hat), backpack.toggleBackpackEquip(frame)])
  await backpack.toggleBackpackEquip({ ...hat, isExpired: true })
  const worn = { kind: 'avatarFrame', catalogId: 'hat-1' }
  expect(equipAppearanceItem).toHaveBeenCalledExactlyOnceWith(worn, { skipErrorToast: true })
  expect(showToast).toHaveBeenCalledExactlyOnceWith('头像框状态更新失败：已下架', 'error')
  expect(kinds(backpack)).toHaveLength(3)
})
