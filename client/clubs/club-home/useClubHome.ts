import { ref, shallowRef, watch } from 'vue'
import { type ClubInfo, getClubDetail } from '@/client/core/api/club'
import { latestOnly } from '@/client/core/http/latestOnly'
import { onReturn } from '../shared/onReturn'
import { useRouteClubId } from '../shared/useRouteClubId'

/** The club that the address names; the page follows it while others are shown, too. */
export function useClubHome(onOpen: () => void) {
  const routeClubId = useRouteClubId()
  const clubId = ref(0)
  const detail = shallowRef<ClubInfo>()
  const loading = ref(false)
  const latest = latestOnly()

  async function open(id: number): Promise<void> {
    clubId.value = id
    detail.value = undefined
    loading.value = true
    onOpen()
    const request = getClubDetail(id, { silent: true, skipErrorToast: true })
    const reading = request.then((club) => [club])
    const answer = await latest(reading, openAddress).catch(() => [])
    if (!answer) return
    detail.value = answer[0]
    loading.value = false
  }

  function openAddress(): void {
    const id = routeClubId.value
    if (id && (id !== clubId.value || !(detail.value || loading.value))) void open(id)
  }
  watch(routeClubId, openAddress, { immediate: true })
  // The club's other pages have the same id: one that couldn't be loaded gets another chance.
  onReturn(openAddress)

  return { clubId, detail, loading, retry: openAddress }
}
