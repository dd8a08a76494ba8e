import { computed, ref, shallowRef, watch } from 'vue'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import { showToast } from '@/client/core/http/toast'
import { getMyCoupons, type UserCoupon } from '@/client/ordering/vouchers/couponApi'
import { getUserInventory } from '@/client/wallet/appearance/appearanceApi'
import {
  type AppearanceKind,
  appearanceKindLabels,
  normalizeAppearanceKind,
  sortByAppearanceKind,
} from '@/client/wallet/appearance/kinds'
import type { InventoryItem } from '@/client/wallet/appearance/records'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { errorText } from '@/shared/utils/errorText'

export type BackpackTab = 'all' | AppearanceKind | 'coupon'

interface Contents {
  items: InventoryItem[]
  coupons: UserCoupon[]
}
const nothing: Contents = { items: [], coupons: [] }
const quiet = { silent: true, skipErrorToast: true }
const toldHere = { skipErrorToast: true }

/** People collect more than fits a page. */
async function readAll<Item>(
  readPage: (page: number) => Promise<{ total: number; items: Item[] }>,
): Promise<Item[]> {
  const all: Item[] = []
  for (let page = 1; ; page++) {
    const { total, items } = await readPage(page)
    all.push(...items)
    if (!items.length || all.length >= total) return all
  }
}

const readItems = (kind?: AppearanceKind) =>
  readAll((page) => getUserInventory({ kind, page, pageSize: 100, validOnly: 0 }, quiet))

/** Also the used ones, which only grow in number. */
const readCoupons = () =>
  readAll(async (page) => {
    const { total, list } = await getMyCoupons({ page, size: 50 }, quiet)
    return { total, items: list }
  })

/** Without a tab all items come as the server has them, expired ones too. */
async function readTab(tab?: BackpackTab): Promise<Contents> {
  if (tab === 'coupon') return { ...nothing, coupons: await readCoupons() }
  const kind = tab === 'all' ? undefined : tab
  const items = await readItems(kind)
  return { ...nothing, items: tab === 'all' ? sortByAppearanceKind(items) : items }
}

/** What the user has to wear and to pay with. */
export function useBackpack() {
  const appearance = useAppearanceStore()
  const tab = ref<BackpackTab | undefined>('all')
  const contents = shallowRef(nothing)
  const loading = ref(false)
  const error = ref('')
  const latest = latestOnly()

  const isEmpty = computed(() => contents.value.items.length + contents.value.coupons.length === 0)

  /** What is shown stays until the answer is there, and also where none comes. */
  async function refresh({ quietly = false } = {}): Promise<void> {
    loading.value = true
    error.value = ''
    try {
      const read = await latest(readTab(tab.value))
      if (!read) return
      contents.value = read
    } catch (failure) {
      if (isEmpty.value) error.value = errorText(failure)
      else if (!quietly) showToast(`背包刷新失败：${errorText(failure)}`, 'error')
    }
    loading.value = false
  }

  // Of that failure the user has been told.
  onFailedChange(['/user/appearance/', '/my/clearInvalidItems'], () => refresh({ quietly: true }))

  function showTab(): void {
    contents.value = nothing
    void refresh()
  }
  watch(tab, showTab, { immediate: true })

  /** The item that is being put on or taken off. */
  const changingId = ref('')
  async function toggleBackpackEquip({
    instanceId,
    catalogId,
    isExpired,
    isEquipped,
    ...item
  }: InventoryItem): Promise<void> {
    if (changingId.value || isExpired) return
    const kind = normalizeAppearanceKind(item.kind)
    const label = appearanceKindLabels[kind]
    changingId.value = instanceId
    try {
      if (isEquipped) await appearance.unequipAppearance(kind, toldHere)
      else await appearance.equipAppearance(kind, catalogId, toldHere)
      showToast(isEquipped ? `已取消使用${label}` : `${label}已使用`, 'success')
      await refresh()
    } catch (failure) {
      showToast(`${label}状态更新失败：${errorText(failure)}`, 'error')
    }
    changingId.value = ''
  }

  return { tab, contents, isEmpty, loading, error, refresh, changingId, toggleBackpackEquip }
}
