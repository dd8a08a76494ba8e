import { computed, type Ref } from 'vue'
import { usePreferences } from '@/client/core/preferences/preferences'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import type { ChannelPage } from '../channelPage'
import type { useChannelMembers } from '../members/useChannelMembers'
import type { useVoiceCustomMsg } from '../room/useVoiceCustomMsg'
import type { MemberPlaybackState, MicSeatView } from '../types'
import { seatedMembers } from './seatedMembers'

interface MicSeatsOptions {
  page: ChannelPage
  members: Pick<ReturnType<typeof useChannelMembers>, 'isMemberSpeakingNow' | 'withOwnAvatarFrame'>
  seatAudio: Pick<ReturnType<typeof useVoiceCustomMsg>, 'isRemoteMicMuted' | 'isRemoteSpeakerMuted'>
  isSelf: (member: RoomMemberView) => boolean
  playbackState: (member: RoomMemberView) => MemberPlaybackState
}

interface SeatedMember {
  member: RoomMemberView
  otherwise: RoomMemberView
}

/** The taken seats of the room, as the stage shows them. */
export function useMicSeats({
  page,
  members,
  seatAudio,
  isSelf,
  playbackState,
}: MicSeatsOptions): Readonly<Ref<MicSeatView[]>> {
  const seated = computed(() => {
    const catalog = useAppearanceStore().publishedItemMap
    return seatedMembers(page.roomMicState.value, page.members.value, catalog).map((one) => {
      const member = members.withOwnAvatarFrame(one)
      // Made ahead: whoever is as before stays the same object, and isn't drawn anew.
      return { member, otherwise: { ...member, speaking: !member.speaking } }
    })
  })

  function seatViewOf({ member, otherwise }: SeatedMember, index: number): MicSeatView {
    const { micEnabled, speakerEnabled } = usePreferences().preferences.voice
    const self = isSelf(member)
    const speaking = members.isMemberSpeakingNow(member)
    const { muted, volume } = playbackState(member)
    return {
      index,
      member: speaking === otherwise.speaking ? otherwise : member,
      speaking,
      micMuted: self ? !micEnabled : seatAudio.isRemoteMicMuted(member),
      speakerMuted: self ? !speakerEnabled : seatAudio.isRemoteSpeakerMuted(member),
      localPlaybackMuted: muted,
      localPlaybackVolume: volume,
    }
  }

  return computed(() => seated.value.map(seatViewOf))
}
