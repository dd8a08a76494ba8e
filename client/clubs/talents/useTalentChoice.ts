import { shallowRef } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import {
  buildTalentFilterQuery,
  parseTalentFilterQuery,
  type TalentChoice,
} from './talentFilterQuery'

/**
 * Which talents the user wants to see. The address carries it, so that a talent's page leads back to
 * the same list.
 */
export function useTalentChoice() {
  const route = useRoute()
  const router = useRouter()
  const choice = shallowRef<TalentChoice>({ filters: {} })

  function readAddress(): void {
    choice.value = parseTalentFilterQuery(route.query)
  }

  function choose(change: Partial<TalentChoice>): void {
    const next = { ...choice.value, ...change }
    if (textOf(next) === textOf(choice.value)) return
    choice.value = next
    // The page hears of late changes while another one is shown: that one's address isn't touched.
    if (route.name !== 'club-home') return
    const query = buildTalentFilterQuery(route.query, next.categoryId, next.filters)
    void router.replace({ query })
  }

  return { choice, readAddress, choose }
}

const textOf = ({ categoryId, filters }: TalentChoice) =>
  JSON.stringify(buildTalentFilterQuery({}, categoryId, filters))
