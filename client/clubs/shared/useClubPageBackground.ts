import { computed, type MaybeRefOrGetter, shallowRef, toValue, watch } from 'vue'
import { type ClubInfo, getClubDetail } from '@/client/core/api/club'
import { useMainSurfaceOverride } from '@/client/core/dialogs/mainSurfaceOverride'
import { latestOnly } from '@/client/core/http/latestOnly'

type Pictures = Pick<ClubInfo, 'cover' | 'logo'>

interface Options {
  clubId: MaybeRefOrGetter<number | undefined>
  /** The page's own record of the club; its pictures go before those asked for here. */
  detail: MaybeRefOrGetter<Pictures | null | undefined>
}

/** Puts the club's picture, blurred, behind a page that belongs to it. */
export function useClubPageBackground({ clubId, detail }: Options): void {
  const fetched = shallowRef<Pictures>()
  const latest = latestOnly()

  async function load(): Promise<void> {
    const id = toValue(clubId)
    fetched.value = undefined
    const shown = toValue(detail)
    const needed = id && !shown?.cover && !shown?.logo
    const request = needed
      ? getClubDetail(id, { silent: true, skipErrorToast: true })
      : Promise.resolve(undefined)
    // A page that shows the club itself goes on asking for it.
    const again = detail === null ? load : undefined
    // Without a picture the page simply has none.
    const club = await latest(request, again).catch(() => undefined)
    if (club) fetched.value = club
  }
  watch(() => toValue(clubId), load, { immediate: true })

  const bgImage = computed(() => {
    const shown = toValue(detail)
    return shown?.cover || shown?.logo || fetched.value?.cover || fetched.value?.logo
  })
  useMainSurfaceOverride(() => (bgImage.value ? { bgImage: bgImage.value, bgBlur: '48px' } : null))
}
