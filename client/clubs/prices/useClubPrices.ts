import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import { latestOnly } from '@/client/core/http/latestOnly'
import { openImageViewer } from '@/client/core/image-viewer/openImageViewer'
import { type ClubPriceCategory, getClubPrices } from '../clubApi'

/** What a club's services cost, by category and picture. */
export function useClubPrices(clubId: Ref<number>) {
  const categories = shallowRef<ClubPriceCategory[]>([])
  const selectedId = ref('')
  const position = ref(0)
  const loading = ref(false)
  const latest = latestOnly()

  const selected = computed(() => categories.value.find(({ id }) => id === selectedId.value))
  const pictures = computed(() => selected.value?.images ?? [])

  async function load(): Promise<void> {
    if (!clubId.value) return
    loading.value = true
    const request = getClubPrices(clubId.value, { silent: true, skipErrorToast: true })
    const answer = await latest(request.catch(() => []))
    if (!answer) return
    categories.value = answer
    select(selected.value?.id ?? answer[0]?.id ?? '')
    loading.value = false
  }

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

  watch(
    clubId,
    () => {
      categories.value = []
      void load()
    },
    { immediate: true },
  )

  return { categories, selected, pictures, position, loading, load, select, nameOf, enlarge }
}
