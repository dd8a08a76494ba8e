import { ref, shallowRef } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { getGiftCatalog, getGiftCategories } from './giftApi'
import type { GiftCatalogItem, GiftCategory } from './records'

const quietly = { silent: true, skipErrorToast: true }

/** The gifts on offer, one category at a time, and the one that is chosen. */
export function useGiftShelf() {
  const categories = shallowRef<GiftCategory[]>([])
  /** 0 holds all gifts; null before the first time. */
  const activeCategoryId = ref<number | null>(null)
  const gifts = shallowRef<GiftCatalogItem[]>([])
  const selectedGift = shallowRef<GiftCatalogItem | null>(null)
  const loading = ref(false)
  const loadError = ref('')
  const latest = latestOnly()

  async function load<Answer>(read: () => Promise<Answer>, show: (answer: Answer) => void) {
    selectedGift.value = null
    loading.value = true
    loadError.value = ''
    try {
      const answer = await latest(read(), () => load(read, show))
      if (!answer) return
      loading.value = false
      show(answer)
    } catch (failure) {
      loading.value = false
      loadError.value = getRequestErrorMessage(failure)
    }
  }

  function loadGifts(category_id: number): void {
    activeCategoryId.value = category_id
    const read = () => getGiftCatalog({ category_id }, quietly)
    void load(read, (list) => {
      gifts.value = list
    })
  }

  function loadShelf(): void {
    void load(
      () => getGiftCategories(quietly),
      (list) => {
        categories.value = list
        loadGifts(0)
      },
    )
  }

  function selectGift(gift: GiftCatalogItem): void {
    selectedGift.value = gift
  }

  return {
    categories,
    activeCategoryId,
    gifts,
    selectedGift,
    loading,
    loadError,
    loadGifts,
    loadShelf,
    selectGift,
  }
}
