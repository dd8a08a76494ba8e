import { computed } from 'vue'
import { identityKeySet, matchesIdentity } from '@/client/core/im/roomIdentity'
import { useImStore } from '@/client/core/im/store'
import { useUserStore } from '@/client/core/stores/user'
import type { RoomMemberView } from '@/client/im/model/chatTypes'

/** All ids under which the rooms know the user. */
export function useSelfIdentity() {
  const selfIdentityValues = computed(() => {
    const { user_id, im_user_id } = useImStore().credential ?? {}
    return [useUserStore().profile?.uid, user_id, im_user_id]
  })
  const keys = computed(() => identityKeySet(selfIdentityValues.value))

  return {
    selfIdentityValues,
    isSelf: (member: Pick<RoomMemberView, 'id'>): boolean => matchesIdentity(member, keys.value),
  }
}
