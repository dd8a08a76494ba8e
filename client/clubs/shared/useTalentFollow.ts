import { ref } from 'vue'
import { showToast } from '@/client/core/http/toast'
import { toggleTalentFollow } from '../talents/talentApi'

/** Follows or unfollows a talent; every card has its own. */
export function useTalentFollow() {
  const submitting = ref(false)

  /** Answers the new state (1: followed), or nothing when it stays as it is. */
  async function toggleFollow(uid: number, current: number): Promise<0 | 1 | undefined> {
    if (!Number.isFinite(uid) || uid <= 0 || submitting.value) return
    submitting.value = true
    try {
      await toggleTalentFollow(uid)
      const followed = current === 1 ? 0 : 1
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
