import { createEventHook } from '@vueuse/core'
import { ref } from 'vue'
import { showToast } from '@/client/core/http/toast'
import { setTalentFollow } from '../talents/talentApi'

const changes = createEventHook<{ uid: number; followed: 0 | 1 }>()
/** For the cards of a page that is kept while the talent's own page is shown. */
export const onTalentFollowChanged = changes.on

/** Follows or unfollows a talent; every card has its own. */
export function useTalentFollow() {
  const submitting = ref(false)

  /** Answers the new state (1: followed), or nothing when it stays as it is. */
  async function toggleFollow(uid: number, current: number): Promise<0 | 1 | undefined> {
    if (!Number.isFinite(uid) || uid <= 0 || submitting.value) return
    submitting.value = true
    const followed = current === 1 ? 0 : 1
    try {
      await setTalentFollow(uid, followed === 1)
      void changes.trigger({ uid, followed })
      showToast(followed ? '已关注达人' : '已取消关注', 'success')
      return followed
    } catch {
      // The HTTP client has told the user.
    } finally {
      submitting.value = false
    }
  }

  return { submitting, toggleFollow }
}
