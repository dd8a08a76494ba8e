/*
 * Builds the audition room's member lists on top of the general room members. Records, microphone
 * state and buyer feed one computed list, from which the user's own view, the shown members and
 * the uid lists derive. Voices are added last, so a change of voice doesn't rebuild the member
 * views.
 */
import { computed, type Ref } from 'vue'
import { readPositiveInteger } from '@/client/core/api/readers'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { useRoomMembers } from '@/client/voice/room/useRoomMembers'
import type { VoiceRoomSession } from '@/client/voice/session/state'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { auditionMemberViews, shownAuditionMembers, withAuditionRole } from './auditionMembers'
import { logger } from './log'

interface AuditionMembersOptions {
  session: Readonly<Ref<VoiceRoomSession | null>>
  buyerUid: () => number
}

/**
 * A uid that can't be read as a positive integer is left out.
 */
const uidsOf = (members: readonly RoomMemberView[]): number[] =>
  members.flatMap(({ uid }) => readPositiveInteger(uid) ?? [])

/** Who is in the audition room, and who of them can be heard. */
export function useAuditionMembers({ session, buyerUid }: AuditionMembersOptions) {
  const room = useRoomMembers({
    session,
    onLoadFailed: (failure) => logger.warn('试音房成员列表加载失败', { error: String(failure) }),
  })
  const { memberRecords, micState, isSelf, withVoice } = room

  const listed = computed(() =>
    auditionMemberViews(
      memberRecords.value,
      micState.value,
      buyerUid(),
      useAppearanceStore().publishedItemMap,
    ),
  )
  const self = computed(() => {
    // Until the list holds the user, they count as level 2; the next line still makes them the
    // buyer if the uid matches.
    const roleLevel = listed.value.find(isSelf)?.roleLevel ?? 2
    return withAuditionRole({ ...room.self.value, roleLevel }, buyerUid())
  })
  const members = computed(() =>
    shownAuditionMembers(
      self.value,
      listed.value.filter((member) => !isSelf(member)),
    ),
  )

  // The spread comes first, so that self and members below replace any of the same name from the
  // room.
  return {
    ...room,
    self,
    members,
    /** With the voices, and so drawn anew with each of them. */
    shownMembers: computed(() => (session.value ? members.value.map(withVoice) : [])),
    onlineUids: computed(() => uidsOf(listed.value)),
    speakingUids: computed(() => uidsOf(listed.value.filter((one) => withVoice(one).speaking))),
  }
}
