import { useIntervalFn } from '@vueuse/core'
import { computed, type Ref, shallowRef } from 'vue'
import { getMicState, getVoiceRoomMembers } from '@/client/core/api/voice'
import type { RoomMemberRecord } from '@/client/core/api/voiceRecords'
import { latestOnly } from '@/client/core/http/latestOnly'
import { whileOnline } from '@/client/core/http/onceOnline'
import { identityKeySet, matchesIdentity } from '@/client/core/im/roomIdentity'
import { usePreferences } from '@/client/core/preferences/preferences'
import { useUserStore } from '@/client/core/stores/user'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { ownMember } from '../members/ownMember'
import { applyMicState, isSelfOnMic } from '../session/micState'
import { syncRoomAudio } from '../session/roomAudio'
import type { VoiceRoomSession } from '../session/state'
import { useRoomSpeaking } from './useRoomSpeaking'

interface RoomMembersOptions {
  /** From the moment the screen has entered its room until it lets go of it. */
  session: Readonly<Ref<VoiceRoomSession | null>>
  onLoadFailed: (failure: unknown) => void
}

const silent = { silent: true }
const pollMs = 8000

/** Who is in a room that seats everybody, and what is known there of the user. */
export function useRoomMembers({ session, onLoadFailed }: RoomMembersOptions) {
  /** As the server lists them. */
  const memberRecords = shallowRef<readonly RoomMemberRecord[]>([])
  const membersLoading = shallowRef(false)

  const roomUserId = computed(
    () => session.value?.roomInfo.user_id ?? session.value?.joinResult.user_id,
  )
  const selfIds = computed(() => [useUserStore().profile?.uid, roomUserId.value])
  const selfKeys = computed(() => identityKeySet(selfIds.value))

  // On their own: the session is a new object whenever it is told who is here.
  const micState = computed(() => session.value?.micState ?? null)
  const selfOnMic = computed(() => isSelfOnMic(micState.value, session.value))

  const voice = () => usePreferences().preferences.voice
  const speaking = useRoomSpeaking({
    selfMemberIds: selfIds,
    selfOnMic,
    micEnabled: () => voice().micEnabled,
    systemLoopback: () => voice().systemLoopback,
  })

  const latestList = latestOnly()
  let isFailureTold = false
  /** Never fails; a list that can't be read anew stays. */
  async function loadMembers(): Promise<void> {
    const room = session.value?.target
    if (!room) return
    membersLoading.value = true
    const answer = await latestList(
      getVoiceRoomMembers({ room_id: room.roomId }, silent).catch((failure: unknown) => ({
        list: undefined,
        failure,
      })),
    )
    if (!answer) return
    membersLoading.value = false
    if (session.value?.target.id !== room.id) return
    if (answer.list) memberRecords.value = answer.list
    else if (!isFailureTold) onLoadFailed(answer.failure)
    isFailureTold = !answer.list
  }

  const latestMic = latestOnly()
  /** The seats and who is here. */
  async function read(): Promise<void> {
    const room = session.value?.target
    if (!room) return
    const isThere = () => session.value?.target.id === room.id
    const state = await latestMic(getMicState({ room_id: room.roomId }, silent))
    if (!state || !isThere()) return
    await syncRoomAudio(applyMicState(state)).catch(ignore)
    if (isThere()) await loadMembers()
  }

  /** For signals: tells nothing that was told before. Never fails. */
  const readAgain = (): Promise<void> => read().catch(ignore)
  /** For the user, who is told when it doesn't work. Never fails. */
  async function refresh(): Promise<void> {
    isFailureTold = false
    // The list tells of its own failure.
    await read().catch(loadMembers)
  }
  const poll = useIntervalFn(whileOnline(read), pollMs, { immediate: false })

  function forgetMembers(): void {
    poll.pause()
    latestList.drop()
    isFailureTold = false
    membersLoading.value = false
    memberRecords.value = []
    speaking.stop()
  }

  return {
    memberRecords,
    membersLoading,
    micState,
    selfIds,
    isSelf: (member: object) => matchesIdentity(member, selfKeys.value),
    /** The user's own entry; what they are in the room its screen knows. */
    self: computed((): RoomMemberView => {
      const own = ownMember()
      const id = roomUserId.value
      return {
        ...own,
        id: id ?? String(own.uid ?? 'self'),
        imUserId: id,
        userId: id,
        role: '',
        onMic: selfOnMic.value,
      }
    }),
    /** Whoever is as before stays the same object. */
    withVoice(member: RoomMemberView): RoomMemberView {
      const isHeard = speaking.isMemberSpeaking(member)
      if (isHeard === member.speaking) return member
      return { ...member, speaking: isHeard, presence: isHeard ? 'speaking' : 'online' }
    },
    loadMembers,
    readAgain,
    refresh,
    /** Who comes and goes, sits and speaks, until they are forgotten. */
    followMembers(): void {
      speaking.start()
      poll.resume()
    },
    forgetMembers,
  }
}

const ignore = () => undefined
