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

/** The taken seats of the room, as the stage shows them. */
export function useMicSeats({
  page,
  members,
  seatAudio,
  isSelf,
  playbackState,
}: MicSeatsOptions): Readonly<Ref<MicSeatView[]>> {
  function seatViewOf(seated: RoomMemberView, index: number): MicSeatView {
    const { micEnabled, speakerEnabled } = usePreferences().preferences.voice
    const self = isSelf(seated)
    const speaking = members.isMemberSpeakingNow(seated)
    const { muted, volume } = playbackState(seated)
    return {
      index,
      member: { ...members.withOwnAvatarFrame(seated), speaking },
      speaking,
      micMuted: self ? !micEnabled : seatAudio.isRemoteMicMuted(seated),
      speakerMuted: self ? !speakerEnabled : seatAudio.isRemoteSpeakerMuted(seated),
      localPlaybackMuted: muted,
      localPlaybackVolume: volume,
    }
  }

  return computed(() => {
    const catalog = useAppearanceStore().publishedItemMap
    return seatedMembers(page.roomMicState.value, page.members.value, catalog).map(seatViewOf)
  })
}
