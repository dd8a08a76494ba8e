import { whenever } from '@vueuse/core'
import { storeToRefs } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { getUserInfoById, getUserPhotos } from '@/client/core/api/user'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getImUserId } from '@/client/core/im/client'
import { isSameNumericUid } from '@/client/core/im/ids'
import { useUserStore } from '@/client/core/stores/user'
import { resolveAvatarFrame } from '@/client/wallet/appearance/resolve'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { type PublicProfile, toPublicProfile } from './publicProfile'
import { onTeammateRelationChanged, useTeammateRelation } from './teammateRelation'
import { type UserProfileCardPayload, useUserProfileCard } from './useUserProfileCard'

const quiet = { silent: true, skipErrorToast: true }

const readProfile = async (uid: number) =>
  toPublicProfile({ uid, ...(await getUserInfoById({ id: uid }, quiet)) })

/** Whoever's photos can't be seen shows no profile either. */
const readVisibleProfile = async (uid: number) =>
  (await Promise.all([readProfile(uid), getUserPhotos({ id: uid }, quiet)]))[0]

/** Whom the card shows: what its opener knows of them, then what their profile says. */
export function useCardProfile() {
  const { payload, shown } = storeToRefs(useUserProfileCard())
  const user = useUserStore()
  const appearance = useAppearanceStore()

  const profile = shallowRef<PublicProfile>()
  const loading = ref(false)
  const latest = latestOnly()

  async function load(opening: UserProfileCardPayload): Promise<void> {
    profile.value = undefined
    loading.value = true
    const again = () => payload.value === opening && load(opening)
    const read = await latest(readVisibleProfile(opening.uid), again).catch(() => undefined)
    // A card may stand in this one's place by now.
    if (shown.value !== opening) return
    profile.value = read
    loading.value = false
  }
  whenever(payload, load, { immediate: true })

  onFailedChange(['/talent/teammate'], async () => {
    const opening = payload.value
    const fresh = opening && (await readVisibleProfile(opening.uid).catch(() => undefined))
    if (fresh && payload.value === opening) profile.value = fresh
  })

  const uid = computed(() => shown.value?.uid ?? 0)
  const name = computed(() => profile.value?.nickname || shown.value?.name || '用户')
  const avatar = computed(() => profile.value?.avatar || shown.value?.avatar)
  /** Until the own profile is read, messaging tells who one is. */
  const isSelf = computed(() => isSameNumericUid(uid.value, user.profile?.uid ?? getImUserId()))
  const frame = computed(() => {
    const { avatarFrameStatic: staticUrl, avatarFrameAnimated: animatedUrl } = shown.value ?? {}
    const known = [
      profile.value && resolveAvatarFrame(profile.value.frame, appearance.publishedItemMap),
      { staticUrl, animatedUrl },
      isSelf.value ? appearance.equippedAvatarFrame : undefined,
    ]
    return known.find((one) => one?.staticUrl || one?.animatedUrl)
  })

  const { changing, toggleRelation } = useTeammateRelation()
  async function changeRelation(): Promise<void> {
    const opening = shown.value
    const { talent, relation } = profile.value ?? {}
    if (!opening || !talent) return
    await toggleRelation({ talentId: talent.id, name: name.value, relation }, async () => {
      const fresh = await readProfile(opening.uid)
      if (shown.value === opening) profile.value = fresh
      return fresh.relation
    })
  }
  onTeammateRelationChanged(({ talentId, relation }) => {
    if (profile.value?.talent?.id === talentId) profile.value = { ...profile.value, relation }
  })

  return {
    payload: shown,
    profile,
    loading,
    uid,
    name,
    avatar,
    isSelf,
    frame,
    changing,
    changeRelation,
  }
}
