import { computed } from 'vue'
import { isSameImUser } from '@/client/core/im/ids'
import type { useScreenShare } from '@/client/screen-share/useScreenShare'
import { isolated } from '@/shared/utils/isolated'
import type { OrderRoom } from './useOrderRoom'

export type OrderShare = ReturnType<typeof useOrderShare>

/** The shared screen of an order's room, and whose it is. */
export function useOrderShare(
  share: ReturnType<typeof useScreenShare>,
  { members, self }: Pick<OrderRoom, 'members' | 'self'>,
) {
  const { active, sharingLocally, state, viewOpen } = share
  const owner = computed(() => {
    if (!active.value) return
    if (sharingLocally.value) return self.value
    return members.value.find(({ imUserId }) => isSameImUser(imUserId, state.value.ownerUserId))
  })

  return {
    ...share,
    owner,
    ownerName: computed(() => {
      const name = owner.value?.name ?? '房间成员'
      return sharingLocally.value ? `${isolated(name)}（我）` : name
    }),
    watching: computed(() => active.value && viewOpen.value),
    toggleView: () => (viewOpen.value ? share.closeView() : share.reopenView()),
  }
}
