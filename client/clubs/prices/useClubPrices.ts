import { computed, type Ref, ref, watch } from 'vue'
import { openImageViewer } from '@/client/core/image-viewer/openImageViewer'
import { type ClubPriceCategory, getClubPrices } from '../clubApi'
import { useClubPageList } from '../shared/useClubPageList'

/** What a club's services cost, by category and picture. */
export function useClubPrices(clubId: Ref<number>) {
  const {
    listed: categories,
    loading,
    failed,
    load,
  } = useClubPageList<ClubPriceCategory[]>(clubId, [], () =>
    getClubPrices(clubId.value, { silent: true, skipErrorToast: true }),
  )
  const selectedId = ref('')
  const position = ref(0)

  const selected = computed(() => categories.value.find(({ id }) => id === selectedId.value))
  const pictures = computed(() => selected.value?.images ?? [])

  watch(categories, ([first]) => select(selected.value?.id ?? first?.id ?? ''))

  function select(categoryId: string): void {
    selectedId.value = categoryId
    position.value = 0
  }

  const nameOf = (index: number) => pictures.value[index]?.title || `图片 ${index + 1}`

  function enlarge(): void {
    openImageViewer(
      pictures.value.map(({ url }) => url),
      { curIndex: position.value },
    )
  }

  return {
    categories,
    selected,
    pictures,
    position,
    loading,
    failed,
    load,
    select,
    nameOf,
    enlarge,
  }
}
