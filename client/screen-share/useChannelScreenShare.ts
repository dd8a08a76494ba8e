/*
 * Puts the sharing of a voice room together from parts that work over one state object, with
 * package data kept apart, and hands the screen a flat set of refs and actions. Parts made later
 * receive earlier ones directly; where two need each other, one side gets a small wrapper that
 * looks the other up when it is called. Leaving the voice room forgets the own room, resets
 * viewing and loads the active shares again. Signals go through a part made last, which can reach
 * the others.
 */
import { tryOnScopeDispose } from '@vueuse/core'
import { computed, shallowRef } from 'vue'
import { onVoiceRoomLeave } from '@/client/voice/session/leaveVoiceRoom'
import { useShareExpiry } from './channel/expiry'
import { useShareLease } from './channel/lease'
import { useOwnShare } from './channel/ownShare'
import { usePackageInfo } from './channel/packageInfo'
import { useSharePopup } from './channel/popup'
import { useShareRecording } from './channel/recording'
import { useViewerRosters } from './channel/rosters'
import { useShareSignals } from './channel/signals'
import { type ChannelScreenShareOptions, createShareState } from './channel/state'
import { useShareSubmit } from './channel/submit'
import { useShareViewing } from './channel/viewing'

/** The shares of a club's voice room: the user's own, and those that others watch. */
export function useChannelScreenShare(options: ChannelScreenShareOptions) {
  // Both callbacks must be arrow functions, because `submits` and `own` are constants declared
  // further down. Passing `own.afterLocalStopped` itself would throw a ReferenceError here, as
  // would running either callback before setup has reached those declarations.
  const state = createShareState(options, {
    afterLocalStarted: () => submits.afterLocalStarted(),
    afterLocalStopped: (reason) => own.afterLocalStopped(reason),
  })
  const { lease, localSessionId, ownSurvivingShareRoomId, screenShare } = state

  // Some parts need one that is made after them.
  const refreshActiveShares = (): Promise<void> => viewing.refreshActiveShares()
  const scheduleActiveSharesRefresh = (): void => viewing.scheduleActiveSharesRefresh()
  const startViewing = (sessionId: string): Promise<void> => viewing.startViewing(sessionId)
  const leaveUnseen = (): Promise<void> => viewing.leaveUnseen()
  const pauseDeadShare = (shareRoom: string): void => own.pauseDeadShare(shareRoom)
  const reconcileSurvivingShare = (): Promise<void> => own.reconcileSurvivingShare()
  const untilOver = (): Promise<unknown> => own.untilOver()

  const packages = usePackageInfo()
  const { packageInfo } = packages
  const leases = useShareLease(state, refreshActiveShares)
  const recording = useShareRecording(state)
  const expiry = useShareExpiry(state, { packageInfo, scheduleActiveSharesRefresh })
  const { clearExpireWarning } = expiry
  const rosters = useViewerRosters(state)
  const { forgetOwnViewers } = rosters
  const popup = useSharePopup(state, { startViewing, leaveUnseen })
  // Popup and viewing depend on each other. The popup is made first with wrappers, so viewing can
  // take the real object; those wrappers must not be called before this assignment is done.
  const viewing = useShareViewing(state, {
    rosters,
    popup,
    clearExpireWarning,
    pauseDeadShare,
    reconcileSurvivingShare,
  })

  // Has to come before `own`, which takes `submits` as a whole. The way back is the `untilOver`
  // wrapper.
  const submits = useShareSubmit(state, {
    leases,
    packages,
    recording,
    forgetOwnViewers,
    untilOver,
    refreshActiveShares,
  })
  const own = useOwnShare(state, {
    leases,
    submits,
    clearExpireWarning,
    forgetOwnViewers,
    refreshActiveShares,
  })
  // With the voice room its shares end; a room that floats keeps them.
  const endSubscription = onVoiceRoomLeave(() => {
    // The reset of viewing below is not awaited, so the refresh starts before any asynchronous
    // part of it has finished.
    own.forgetRoom()
    clearExpireWarning()
    void viewing.resetViewing()
    // The page may show the next room already.
    void refreshActiveShares()
  })
  // Without this the leave handler would outlive the screen and go on changing its state. Outside
  // an effect scope nothing is registered, so the composable should be called within one.
  tryOnScopeDispose(endSubscription)
  const signals = useShareSignals(state, { own, expiry, viewing, rosters, popup })

  /** The user shares, or holds a share room that they can go on in at no cost. */
  const hasLocalScreenShare = computed(() =>
    Boolean(
      screenShare.sharingLocally.value ||
        localSessionId.value ||
        lease.value ||
        ownSurvivingShareRoomId.value,
    ),
  )

  // Refs are handed out rather than their values, so the screen stays reactive. `audienceLimit`
  // uses `||`, so a missing lease, a missing snapshot and a `max_audience` of 0 all give 50, while
  // 200 stays 200.
  return {
    screenShare,
    enabled: options.isVoiceChannel,
    canShare: state.canShare,
    sharingBySelf: computed(() => screenShare.state.value.local),
    hasLocalScreenShare,
    hasReusableOwnRoom: hasLocalScreenShare,
    activeSessions: computed(() =>
      options.isVoiceChannel.value
        ? [...state.sessions.value.values()].filter(({ status }) => status === 'active')
        : [],
    ),
    localSessionId,
    audienceLimit: computed(() => lease.value?.snapshot?.max_audience || 50),
    packageInfo,
    recordConfig: recording.recordConfig,
    expireWarning: expiry.expireWarning,
    submitPending: submits.submitPending,

    viewing: state.viewing,
    currentViewUserId: state.currentViewUserId,
    viewSession: state.viewSession,
    viewRemoteUserId: computed(() => state.currentViewUserId.value ?? ''),
    viewSubRoomId: state.viewSubRoomId,
    viewMode: viewing.viewMode,
    viewersRoster: rosters.viewersRoster,
    renderStats: viewing.renderStats,
    popupActive: computed(() => state.popupSessionId.value !== ''),
    popupSessionId: state.popupSessionId,
    /** The screen puts its `RoomScreenSharePanel` here. */
    panelRef: shallowRef<{ captureThumbnail: () => Promise<string | null> } | null>(null),

    entryClick: submits.entryClick,
    submitFromPicker: submits.submitFromPicker,
    closeRoom: own.closeRoom,
    /** Ends somebody else's share, the watched one when none is named. */
    forceStop(sessionId?: string): Promise<void> {
      const sessions = [...state.sessions.value.values()]
      const named = sessions.find(({ session_id }) => session_id === sessionId)
      // An id that matches no session passes undefined on and does not fall back to the watched
      // share: with sessions 7 and 8, asking for 9 never stops the one on view. An empty id counts
      // as none.
      return own.forceStop(sessionId ? named : state.viewSession.value)
    },
    refreshPackageInfo: packages.refreshPackageInfo,
    updateRecordConfig: recording.updateRecordConfig,
    startViewing,
    stopViewing: viewing.stopViewing,
    viewAsCard: viewing.viewAsCard,
    viewAsPanel: viewing.viewAsPanel,
    enterPopup: popup.enterPopup,
    exitPopup: popup.exitPopup,
    handleSignal: signals.handleSignal,
    notifyMemberLeft: signals.notifyMemberLeft,
  }
}
