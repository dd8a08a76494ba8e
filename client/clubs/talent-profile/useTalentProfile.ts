import { computed, type Ref, shallowRef, watch } from 'vue'
import { getUserInfoById } from '@/client/core/api/user'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import { isSameNumericUid } from '@/client/core/im/ids'
import { useUserStore } from '@/client/core/stores/user'
import { type PublicProfile, toPublicProfile } from '@/client/profile/card/publicProfile'
import {
  onTeammateRelationChanged,
  type TeammateRelation,
  useTeammateRelation,
} from '@/client/profile/card/teammateRelation'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { useTalentFollow } from '../shared/useTalentFollow'

const loadFailure = '加载达人资料失败'

export type TalentProfile = PublicProfile & { talent: NonNullable<PublicProfile['talent']> }

const quiet = { silent: true, skipErrorToast: true }

/** The talent of a club, or the reason why there is none to show. */
async function loadTalentProfile(clubId: number, uid: number): Promise<TalentProfile | string> {
  if (!clubId || !uid) return '缺少俱乐部或用户参数'
  try {
    const [user] = await Promise.all([
      getUserInfoById({ id: uid }, quiet),
      useAppearanceStore().ensurePublishedCatalogFresh(),
    ])
    const { talent, ...profile } = toPublicProfile({ uid, ...user })
    if (!talent) return '该用户不是达人或资料不可用'
    return talent.club_id === clubId ? { ...profile, talent } : '达人不属于当前俱乐部'
  } catch {
    return loadFailure
  }
}

/** Whose page it is, and how the user stands to them. */
export function useTalentProfile(clubId: Ref<number>, uid: Ref<number>) {
  const user = useUserStore()
  /** Nothing while it loads. */
  const found = shallowRef<TalentProfile | string>()
  const profile = computed(() => (typeof found.value === 'object' ? found.value : undefined))
  const error = computed(() => (typeof found.value === 'string' ? found.value : undefined))
  const failed = computed(() => error.value === loadFailure)
  const isSelf = computed(() => isSameNumericUid(profile.value?.uid, user.profile?.uid))
  const latest = latestOnly()

  async function load(): Promise<void> {
    found.value = undefined
    const answer = await latest(loadTalentProfile(clubId.value, uid.value))
    if (!answer) return
    found.value = answer
    if (isSelf.value) user.refreshLevelInfo(quiet).catch(() => {})
  }
  watch([clubId, uid], load, { immediate: true })

  /** What comes back later counts only while the same talent is shown. */
  function update(uid: number, change: (shown: TalentProfile) => TalentProfile): void {
    if (profile.value?.uid === uid) found.value = change(profile.value)
  }

  const { submitting: following, toggleFollow } = useTalentFollow()
  async function follow({ uid, talent }: TalentProfile): Promise<void> {
    const is_follow = await toggleFollow(uid, talent.is_follow)
    if (is_follow === undefined) return
    update(uid, (shown) => ({ ...shown, talent: { ...shown.talent, is_follow } }))
  }

  async function reread({ uid, talent }: TalentProfile): Promise<TeammateRelation> {
    const fresh = await loadTalentProfile(talent.club_id, uid)
    if (typeof fresh === 'string') throw new Error(fresh)
    update(uid, () => fresh)
    return fresh.relation
  }
  onFailedChange(
    ['/talent/teammate'],
    () => profile.value && reread(profile.value).catch(() => undefined),
  )

  const { changing: relating, toggleRelation } = useTeammateRelation()
  function toggleTeammateRelation(shown: TalentProfile): Promise<void> {
    const { nickname, relation, talent } = shown
    const name = nickname || '该用户'
    return toggleRelation({ talentId: talent.id, name, relation }, () => reread(shown))
  }
  onTeammateRelationChanged(({ talentId, relation }) => {
    if (profile.value?.talent.id === talentId) found.value = { ...profile.value, relation }
  })

  return {
    profile,
    error,
    failed,
    load,
    isSelf,
    following,
    follow,
    relating,
    toggleTeammateRelation,
  }
}
