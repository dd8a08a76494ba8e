import { computed, ref, shallowRef } from 'vue'
import { getUserPhotos, type UserPhoto } from '@/client/core/api/user'
import { latestOnly } from '@/client/core/http/latestOnly'

const pageSize = 10
const loadAhead = 5

/** The photos of one talent, loaded page by page as the reader moves through them. */
export function useTalentAlbum(uid: number) {
  const photos = shallowRef<UserPhoto[]>([])
  const total = ref(0)
  const current = ref(0)
  const loading = ref(false)
  const latest = latestOnly()
  let nextPage = 1
  const complete = ref(false)

  const isLast = computed(() => current.value >= photos.value.length - 1)
  const canGoBack = computed(() => current.value > 0)
  const canGoOn = computed(() => !isLast.value || !(complete.value || loading.value))

  async function loadProfilePhotos(): Promise<void> {
    if (loading.value || complete.value) return
    loading.value = true
    try {
      const query = { id: uid, page: nextPage, size: pageSize }
      const request = getUserPhotos(query, { silent: true, skipErrorToast: true })
      const answer = await latest(request, loadProfilePhotos)
      if (!answer) return
      // A photo that was added meanwhile pushes the last one of a page onto the next.
      const known = new Set(photos.value.map(({ id }) => id))
      photos.value = [
        ...photos.value,
        ...answer.list.filter(({ id, url }) => url && !known.has(id)),
      ]
      total.value = Math.max(answer.total, photos.value.length)
      complete.value = photos.value.length >= total.value || answer.list.length < pageSize
      nextPage += 1
    } catch {
      // The next move near the end tries again, too.
    }
    loading.value = false
  }

  function select(index: number): void {
    current.value = index
    if (photos.value.length - index <= loadAhead) void loadProfilePhotos()
  }

  async function goOn(): Promise<void> {
    const next = current.value + 1
    if (isLast.value) await loadProfilePhotos()
    if (photos.value[next] && current.value === next - 1) select(next)
  }

  void loadProfilePhotos()
  return { photos, total, current, loading, canGoBack, canGoOn, select, goOn }
}
