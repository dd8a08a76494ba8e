import { watch } from 'vue'
import { onBeforeRouteLeave, type RouteLocationNormalized, useRoute, useRouter } from 'vue-router'
import { readPositiveInteger } from '@/client/core/api/readers'
import { singleFlight } from '@/client/core/session/singleFlight'
import {
  applyLeaveDecision,
  decideSwitchClub,
  type VoiceNavigationOutcome,
} from '@/client/voice/handoff/decisions'
import { decideEnterOrderRoom } from '@/client/voice/handoff/roomChange'
import { useTurnBack } from '@/client/voice/handoff/turnBack'
import { classifyVoiceNavigation, isOrderRoomRoute } from '@/client/voice/handoff/voiceNavigation'
import { isSpeaker } from '@/client/voice/session/micState'
import { getCurrentVoiceRoomSession } from '@/client/voice/session/state'
import type { ChannelPage } from '../channelPage'
import type { useChannelChoice } from '../tree/useChannelChoice'

interface ExitGuardOptions {
  page: ChannelPage
  leaveActiveRoomSession: () => Promise<void>
  loadClub: (clubId: number) => Promise<void>
  openChannel: ReturnType<typeof useChannelChoice>['openChannel']
}

/**
 * What becomes of the page's room when the user goes elsewhere, be it another page or another club's
 * channels on this page.
 */
export function useChannelExitGuard({
  page,
  leaveActiveRoomSession,
  loadClub,
  openChannel,
}: ExitGuardOptions) {
  const route = useRoute()
  const router = useRouter()

  const { givenAwayChannel, enteredChannel } = page

  /** In the room that was given away; whoever was only on the way in would have sat down. */
  let spoke = false

  async function leavePageRoom(): Promise<void> {
    spoke = page.roomInfo.value === null || isSpeaker()
    const isHeld = page.roomInfo.value !== null || page.roomLoading.value
    const left = leaveActiveRoomSession()
    if (isHeld) givenAwayChannel.value = enteredChannel.value
    await left
  }
  const hooks = {
    leavePageRoom,
    clearPageRoomInfo: () => {
      page.roomInfo.value = null
      givenAwayChannel.value = enteredChannel.value
    },
  }
  function takeBackRoom(): void {
    const channel = givenAwayChannel.value
    const isOfPage = clubIdOfPage() === page.currentClubId.value
    if (channel && isOfPage) void openChannel(channel, { skipPasswordGate: true, isMoved: !spoke })
  }

  /** Without a route the user stays on the page, and another club takes this one's place. */
  async function decide(to?: RouteLocationNormalized): Promise<VoiceNavigationOutcome> {
    const session = getCurrentVoiceRoomSession()
    const isEntering = page.roomLoading.value && session?.target.roomId !== page.activeRoomId.value
    // Nothing is lost with a text channel, and nobody would see a room that is entered too late.
    if (isEntering || session?.kind === 'im-only') {
      await leavePageRoom()
      return 'proceed'
    }
    // Rooms that aren't a club's have screens of their own.
    if (!session?.target.clubId) return 'proceed'
    if (to && isOrderRoomRoute(to)) return decideEnterOrderRoom(to, hooks)
    const place = to ? classifyVoiceNavigation(to, session.target.clubId) : 'switch-club'
    const decision = place === 'switch-club' ? await decideSwitchClub(place) : 'auto-float'
    return applyLeaveDecision(decision, hooks)
  }

  /** Overlapping navigations share one decision. */
  const resolveVoiceChannelExitForNavigation = singleFlight(
    async (to?: RouteLocationNormalized): Promise<VoiceNavigationOutcome> => {
      const { leaveNavigationHandled } = page
      let outcome: VoiceNavigationOutcome
      do {
        leaveNavigationHandled.value = true
        outcome = await decide(to)
        // A room that the page has entered meanwhile is to be decided on too.
      } while (outcome === 'proceed' && !leaveNavigationHandled.value)
      if (outcome === 'cancel') leaveNavigationHandled.value = false
      return outcome
    },
  )
  const noteGoal = useTurnBack(takeBackRoom)
  onBeforeRouteLeave(async (to) => {
    noteGoal(to)
    return (await resolveVoiceChannelExitForNavigation(to)) === 'proceed'
  })

  /** Also changes while the page is already going away. */
  const clubIdOfPage = () =>
    route.name === 'club-channel' ? readPositiveInteger(route.params.clubId) : undefined

  watch(
    clubIdOfPage,
    async (clubId) => {
      const current = page.currentClubId.value
      if (!clubId || clubId === current) return
      const outcome = current ? await resolveVoiceChannelExitForNavigation() : 'proceed'
      takeBackRoom()
      if (clubIdOfPage() !== clubId) return
      if (outcome === 'proceed') await loadClub(clubId)
      else await router.replace({ params: { clubId: String(current) } })
    },
    { immediate: true },
  )
}
