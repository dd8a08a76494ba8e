import { computed } from 'vue'
import { useRoute } from 'vue-router'
import { readPositiveInteger } from '@/client/core/api/readers'

/** The club that the page's address names; 0 when it names none. */
export function useRouteClubId() {
  const route = useRoute()
  return computed(() => readPositiveInteger(route.params.clubId) ?? 0)
}
