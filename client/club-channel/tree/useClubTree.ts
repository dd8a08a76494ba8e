import { useIntervalFn } from '@vueuse/core'
import { ref, watch } from 'vue'
import { getClubDetail } from '@/client/core/api/club'
import { onFailedChange } from '@/client/core/http/failedChange'
import { keepTrying } from '@/client/core/http/keepTrying'
import { latestOnly } from '@/client/core/http/latestOnly'
import { whileOnline } from '@/client/core/http/onceOnline'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { getClubChannels } from '@/client/voice/members/channels'
import { setVoiceRoomHostContext } from '@/client/voice/session/state'
import type { ChannelPage } from '../channelPage'

interface ClubTreeOptions {
  page: ChannelPage
  loadClubRole: () => Promise<void>
  refreshMicApplications: () => Promise<void>
  enterOnArrival: () => Promise<void>
}

const silent = { silent: true }

/** The club with its channels, read anew all the time for who is where. */
export function useClubTree({
  page,
  loadClubRole,
  refreshMicApplications,
  enterOnArrival,
}: ClubTreeOptions) {
  const { currentClubId, clubDetail, channelGroups } = page

  const clubLoading = ref(false)
  const latestClub = latestOnly()

  async function loadClub(clubId: number): Promise<void> {
    currentClubId.value = clubId
    clubDetail.value = null
    channelGroups.value = []
    page.enteredChannel.value = null
    page.givenAwayChannel.value = null
    page.focusedChannelId.value = ''
    try {
      await readClub()
    } catch (failure) {
      showToast(getRequestErrorMessage(failure, '俱乐部频道加载失败'), 'error')
      const isMissing = () => clubId === currentClubId.value && !clubDetail.value
      void keepTrying(readClub, isMissing, failure, 5000)
      // A room that has gone on without the page needs no list for it.
      await enterOnArrival()
    }
  }

  async function readClub(): Promise<void> {
    const clubId = currentClubId.value
    clubLoading.value = true
    const parts = [getClubDetail(clubId, silent), getClubChannels(clubId, silent)] as const
    const reading = latestClub(Promise.all([...parts, loadClubRole()]))
    const club = await reading.catch((failure: unknown) => {
      clubLoading.value = false
      throw failure
    })
    if (!club) return
    clubDetail.value = club[0] ?? null
    channelGroups.value = club[1]
    clubLoading.value = false
    if (!page.enteredChannel.value) await enterOnArrival()
  }

  const latestChannels = latestOnly()

  async function reloadChannels(): Promise<void> {
    const clubId = currentClubId.value
    const answer = await latestChannels(getClubChannels(clubId, silent))
    if (answer && clubId === currentClubId.value) channelGroups.value = answer
  }

  onFailedChange(['/club/admin/channel'], () => reloadChannels().catch(() => undefined))

  const look = whileOnline(() => reloadChannels().then(refreshMicApplications))
  const { resume } = useIntervalFn(look, 5000, { immediate: false })
  watch(currentClubId, resume)

  /** The floating window and the title bar show the room by these. */
  watch(
    () => [clubDetail.value, page.currentChannel.value.name, page.roomInfo.value] as const,
    ([club, title, roomInfo]) => {
      if (!club || !roomInfo) return
      setVoiceRoomHostContext({
        coverImageUrl: club.logo?.trim() ?? '',
        title: title || roomInfo.room_name,
        returnTarget: { kind: 'club-channel', clubId: currentClubId.value },
      })
    },
  )

  return { clubLoading, loadClub, reloadChannels }
}
