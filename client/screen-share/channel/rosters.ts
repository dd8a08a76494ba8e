import { useTimeoutFn } from '@vueuse/core'
import { computed, shallowReactive, shallowRef } from 'vue'
import { type RawRecord, trimmedText } from '@/client/core/api/readers'
import { latestOnly } from '@/client/core/http/latestOnly'
import { isSameImUser, isSameNumericUid } from '@/client/core/im/ids'
import { maySpeakFor } from '@/client/im/signals/senderRules'
import { idText } from '@/shared/utils/imUserId'
import { normalizeViewersPreview, type ViewersPreview } from '../api/records'
import { getScreenRoomAudiences } from '../api/screenShareApi'
import type { ShareState } from './state'

interface Viewer {
  uid: string
  name: string
  avatar: string
}

const rosterPauseMs = 1500

async function readRoster(shareRoom: string): Promise<ViewersPreview | undefined> {
  const audiences = await getScreenRoomAudiences(shareRoom).catch(() => undefined)
  return (
    audiences && {
      total: audiences.online_count + 1,
      list: audiences.list.slice(0, 5).map(({ nickname, avatar }) => ({ name: nickname, avatar })),
    }
  )
}

/** Who watches: the share that the user sees, and the user's own. */
export function useViewerRosters(state: ShareState) {
  const { currentViewUserId, localSessionId, ownImUserId, viewSubRoomId } = state
  const watchedRoster = shallowRef<ViewersPreview | null>(null)
  const ownRoster = shallowRef<ViewersPreview | null>(null)
  /** Of the own share, as signals told of them; by messaging id. */
  const localShareViewers = shallowReactive(new Map<string, Viewer>())
  const localRoster = computed(
    (): ViewersPreview => ({
      total: localShareViewers.size + 1,
      list: [...localShareViewers.values()]
        .slice(0, 5)
        .map(({ name, avatar }) => ({ name, avatar })),
    }),
  )
  const ownRosterPause = useTimeoutFn(refreshOwnShareRoster, rosterPauseMs, { immediate: false })
  const watchedRosterPause = useTimeoutFn(refreshViewersRoster, rosterPauseMs, { immediate: false })
  const latestWatched = latestOnly()
  const latestOwn = latestOnly()

  async function refreshViewersRoster(): Promise<void> {
    const shareRoom = viewSubRoomId.value
    const roster = await latestWatched(readRoster(shareRoom))
    if (roster && shareRoom === viewSubRoomId.value) watchedRoster.value = roster
  }

  async function refreshOwnShareRoster(): Promise<void> {
    const session = localSessionId.value
    const shareRoom = state.lease.value?.room_id || state.ownSurvivingShareRoomId.value
    if (!session || !shareRoom) return
    const roster = await latestOwn(readRoster(shareRoom))
    if (!roster || session !== localSessionId.value) return
    ownRoster.value = roster
    showOnCard(roster)
  }

  function showOnCard(roster: ViewersPreview): void {
    if (!localSessionId.value) return
    const viewers_preview = normalizeViewersPreview(roster)
    state.patchSession(ownImUserId.value, { viewers_count: roster.total, viewers_preview })
  }

  /** At once as the signals tell it, and soon as the server counts. */
  function followOwnViewers(): void {
    showOnCard(localRoster.value)
    ownRosterPause.start()
  }

  /** The sender has a say only in their own coming and going. */
  function applyViewerSignal(data: RawRecord, sender?: string): void {
    const sessionId = idText(data.session_id)
    const viewer = idText(data.viewer_im_user_id)
    if (!sessionId || !viewer || !maySpeakFor(sender, viewer)) return
    const isOwn = sessionId === localSessionId.value
    // Everybody who watches hears of it: with hundreds of them each may ask only now and then.
    const isWatched = !isOwn && isSameImUser(data.im_user_id, currentViewUserId.value)
    if (isWatched && !watchedRosterPause.isPending.value) watchedRosterPause.start()
    if (!isOwn || isSameImUser(viewer, ownImUserId.value)) return
    if (data.action === 'enter') {
      const name = trimmedText(data.viewer_name)
      const avatar = trimmedText(data.viewer_avatar)
      localShareViewers.set(viewer, { uid: idText(data.viewer_uid), name, avatar })
    } else localShareViewers.delete(viewer)
    followOwnViewers()
  }

  /** Somebody has left the voice room. */
  function dropOwnViewer({ uid, im_user_id }: RawRecord): void {
    const gone = [...localShareViewers].filter(
      ([viewer, known]) => isSameImUser(viewer, im_user_id) || isSameNumericUid(known.uid, uid),
    )
    for (const [viewer] of gone) localShareViewers.delete(viewer)
    if (gone.length > 0) followOwnViewers()
  }

  return {
    viewersRoster: computed(() =>
      state.screenShare.sharingLocally.value && !currentViewUserId.value
        ? (ownRoster.value ?? localRoster.value)
        : watchedRoster.value,
    ),
    refreshViewersRoster,
    refreshOwnShareRoster,
    applyViewerSignal,
    dropOwnViewer,
    /** Once the watched share is left. */
    clearWatchedRoster(): void {
      watchedRosterPause.stop()
      watchedRoster.value = null
    },
    /** Once the own share has ended, or a new one begins. */
    forgetOwnViewers(): void {
      ownRosterPause.stop()
      localShareViewers.clear()
      ownRoster.value = null
    },
  }
}
