import { ref, shallowRef } from 'vue'
import { getTalentGames } from '@/client/core/api/talent'
import { latestOnly } from '@/client/core/http/latestOnly'
import { type TalentGameWithSkills, toGameWithSkills } from '../shared/talentSkills'
import { getTalentReviews } from '../talents/talentApi'

const quiet = { silent: true, skipErrorToast: true }

/** What a talent can be ordered for, and how many customers have written about it. */
export function useTalentSkills(talent_id: number) {
  const games = shallowRef<TalentGameWithSkills[]>([])
  const loading = ref(false)
  const reviewCount = ref<number>()
  const latestGames = latestOnly()
  const latestCount = latestOnly()

  async function loadGames(): Promise<void> {
    loading.value = true
    const request = getTalentGames({ talent_id }, quiet)
    const answer = await latestGames(request, loadGames).catch(() => [])
    if (!answer) return
    games.value = answer.map(toGameWithSkills)
    loading.value = false
  }

  async function countReviews(): Promise<void> {
    const query = { talent_id, page: 1, size: 1 }
    const request = getTalentReviews(query, quiet)
    const answer = await latestCount(request, countReviews).catch(() => undefined)
    reviewCount.value = answer?.total
  }

  // Without an id the server would answer with the user's own games.
  if (talent_id > 0) {
    void loadGames()
    void countReviews()
  }
  return { games, loading, reviewCount }
}
