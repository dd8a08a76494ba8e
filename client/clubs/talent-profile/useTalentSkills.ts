import { ref, shallowRef } from 'vue'
import { getTalentGames } from '@/client/core/api/talent'
import { onServerBack } from '@/client/core/http/onceOnline'
import { type TalentGameWithSkills, toGameWithSkills } from '../shared/talentSkills'
import { getTalentReviews } from '../talents/talentApi'

const quiet = { silent: true, skipErrorToast: true }

/** What a talent can be ordered for, and how many customers have written about it. */
export function useTalentSkills(talent_id: number) {
  const games = shallowRef<TalentGameWithSkills[]>([])
  const loading = ref(false)
  const reviewCount = ref<number>()

  async function loadGames(): Promise<void> {
    loading.value = true
    const answer = await getTalentGames({ talent_id }, quiet).catch(() => [])
    games.value = answer.map(toGameWithSkills)
    loading.value = false
  }

  async function countReviews(): Promise<void> {
    const query = { talent_id, page: 1, size: 1 }
    reviewCount.value = (await getTalentReviews(query, quiet).catch(() => undefined))?.total
  }

  // Without an id the server would answer with the user's own games.
  if (talent_id > 0) {
    void loadGames()
    void countReviews()
    onServerBack(() => !games.value.length && loadGames())
  }
  return { games, loading, reviewCount }
}
