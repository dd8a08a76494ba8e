import { computed, shallowRef } from 'vue'
import { getVoiceRoomMembers } from '@/client/core/api/voice'
import type { RoomMemberRecord } from '@/client/core/api/voiceRecords'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage, showToast } from '@/client/core/http/request'
import { identityKeySet, matchesIdentity } from '@/client/core/im/roomIdentity'
import { usePreferences } from '@/client/core/preferences/preferences'
import { useUserStore } from '@/client/core/stores/user'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { ownMember, wearOwnFrame } from '@/client/voice/members/ownMember'
import { useRoomSpeaking } from '@/client/voice/room/useRoomSpeaking'
import { isSelfOnMic } from '@/client/voice/session/micState'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { orderMemberViews } from './memberViews'
import { orderRolesOf } from './orderRoles'
import type { OrderPage } from './useOrderPage'

const mostShown = 20

/** Who is in the order's room, and what the user is among them. */
export function useOrderMembers({ roomId, entered, session, order, orderNo }: OrderPage) {
  /** As the server lists them. */
  const memberRecords = shallowRef<readonly RoomMemberRecord[]>([])
  const membersLoading = shallowRef(false)

  const roomUserId = computed(
    () => session.value?.roomInfo.user_id ?? session.value?.joinResult.user_id,
  )
  const selfIds = computed(() => {
    const { uid, custom_id } = useUserStore().profile ?? {}
    return [uid, custom_id, roomUserId.value]
  })
  const selfKeys = computed(() => identityKeySet(selfIds.value))
  const isSelf = (member: object) => matchesIdentity(member, selfKeys.value)

  // On their own: the session is a new object whenever it is told who is here.
  const micState = computed(() => session.value?.micState ?? null)
  const members = computed(() =>
    orderMemberViews(
      memberRecords.value,
      order.value,
      micState.value,
      useAppearanceStore().publishedItemMap,
    ).map((member) => (isSelf(member) ? wearOwnFrame(member) : member)),
  )
  const roles = computed(() =>
    orderRolesOf({
      order: order.value,
      orderNo: orderNo.value,
      ownUid: useUserStore().profile?.uid,
      listedLevel: members.value.find(isSelf)?.roleLevel,
      entered: entered.value,
    }),
  )

  const selfOnMic = computed(() => isSelfOnMic(micState.value, session.value))
  const self = computed((): RoomMemberView => {
    const { isBuyer, isOrderTalent, roleLevel } = roles.value
    const role = isBuyer ? '买家' : isOrderTalent ? '达人' : '观众'
    const own = ownMember()
    return {
      ...own,
      id: roomUserId.value ?? String(own.uid ?? 'self'),
      imUserId: roomUserId.value,
      userId: roomUserId.value,
      role,
      permissionLabel: role,
      roleLevel,
      onMic: selfOnMic.value,
    }
  })

  const voice = () => usePreferences().preferences.voice
  const speaking = useRoomSpeaking({
    selfMemberIds: selfIds,
    selfOnMic,
    micEnabled: () => voice().micEnabled,
    systemLoopback: () => voice().systemLoopback,
  })
  function withVoice(member: RoomMemberView): RoomMemberView {
    const isHeard = speaking.isMemberSpeaking(member)
    if (isHeard === member.speaking) return member
    return { ...member, speaking: isHeard, presence: isHeard ? 'speaking' : 'online' }
  }

  const latest = latestOnly()
  /** Never fails; a list that can't be read anew stays. */
  async function loadMembers(): Promise<void> {
    membersLoading.value = true
    const answer = await latest(
      getVoiceRoomMembers({ room_id: roomId }, { silent: true }).catch((failure: unknown) => ({
        list: undefined,
        failure,
      })),
    )
    if (!answer) return
    membersLoading.value = false
    if (!session.value) return
    if (answer.list) memberRecords.value = answer.list
    else showToast(getRequestErrorMessage(answer.failure, '成员列表加载失败'), 'error')
  }

  function forgetMembers(): void {
    void latest(Promise.resolve())
    membersLoading.value = false
    memberRecords.value = []
    speaking.stop()
  }

  return {
    memberRecords,
    membersLoading,
    members,
    /** The user first, then as many others as fit. */
    shownMembers: computed(() => {
      const others = members.value.filter((member) => !isSelf(member))
      return [self.value, ...others].slice(0, mostShown).map(withVoice)
    }),
    roles,
    self,
    selfIds,
    isSelf,
    loadMembers,
    followVoices: speaking.start,
    forgetMembers,
  }
}
