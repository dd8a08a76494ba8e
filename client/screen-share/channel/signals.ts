import { type RawRecord, readText } from '@/client/core/api/readers'
import { showToast } from '@/client/core/http/toast'
import { isSameImUser, isSameNumericUid } from '@/client/core/im/ids'
import { ScreenShareEventType as Event } from '@/client/core/trtc/screenShareSignals'
import type { VoiceRoomUpdateSignal } from '@/client/im/signals/roomUpdate'
import { isSystemSignalSender, maySpeakFor } from '@/client/im/signals/senderRules'
import { idText } from '@/shared/utils/imUserId'
import { normalizeScreenShareSession } from '../api/records'
import type { useShareExpiry } from './expiry'
import type { useOwnShare } from './ownShare'
import type { useSharePopup } from './popup'
import type { useViewerRosters } from './rosters'
import { logger, type ShareState } from './state'
import type { useShareViewing } from './viewing'

interface SignalNeeds {
  own: Pick<ReturnType<typeof useOwnShare>, 'closeRoom' | 'stoppedByServer' | 'closedByServer'>
  expiry: Pick<ReturnType<typeof useShareExpiry>, 'applyExpireWarning' | 'clearExpireWarning'>
  viewing: Pick<
    ReturnType<typeof useShareViewing>,
    'scheduleActiveSharesRefresh' | 'stopViewingOf' | 'leaveUnwanted'
  >
  rosters: Pick<ReturnType<typeof useViewerRosters>, 'applyViewerSignal' | 'dropOwnViewer'>
  popup: Pick<ReturnType<typeof useSharePopup>, 'closeOwnPopup'>
}

type Handler = (data: RawRecord, sender?: string) => unknown

/** After these the server's list is another one. */
const listChanges: string[] = [Event.START, Event.STOP, Event.CLOSE, Event.FORCE_OFFLINE]

/** What the signals of the voice room's group say about its shares. */
export function useShareSignals(
  state: ShareState,
  { own, expiry, viewing, rosters, popup }: SignalNeeds,
) {
  const sessions = () => [...state.sessions.value.values()]

  /** Whose share it is about: whoever names another's uid or room speaks for that one. */
  function sharerOf(data: RawRecord): string {
    if (state.isOwnShareRecord(data)) return state.ownImUserId.value
    const known = sessions().find(({ session_id }) => session_id === idText(data.session_id))
    return known?.im_user_id ?? idText(data.im_user_id)
  }

  /** Signals that were missed come late: the sharer may share in another room by now. */
  function isOutdated({ im_user_id, session_id }: RawRecord): boolean {
    const known = state.sessionOf(im_user_id)
    const room = idText(session_id)
    return room !== '' && known !== undefined && known.session_id !== room
  }

  const handlers: Partial<Record<string, Handler>> = {
    [Event.START](data, sender) {
      const session = normalizeScreenShareSession(data)
      if (session?.status !== 'active' || !session.im_user_id) return
      if (state.tombstonedShareRooms.has(session.session_id)) return
      if (maySpeakFor(sender, sharerOf(data))) state.putSession(session)
      else dropForeign('屏享 start 信令发送者与共享者不一致，丢弃', session.im_user_id, sender)
    },

    async [Event.STOP](data, sender) {
      const sharer = sharerOf(data)
      if (!maySpeakFor(sender, sharer)) {
        return dropForeign('屏享 stop 信令发送者与共享者不一致，丢弃', sharer, sender)
      }
      const reason = readText(data.reason) ?? 'user_stop'
      const isDone = state.isOwnShareRecord(data)
        ? await own.stoppedByServer(idText(data.session_id), reason)
        : isOutdated(data)
      if (isDone) return
      if (idText(data.session_id) === state.popupSessionId.value) void popup.closeOwnPopup()
      state.pauseSession(sharer)
      viewing.stopViewingOf(sharer)
    },

    async [Event.CLOSE](data, sender) {
      const sharer = sharerOf(data)
      if (!sharer || !maySpeakFor(sender, sharer)) return
      const room = idText(data.session_id)
      if (room === state.popupSessionId.value) void popup.closeOwnPopup()
      expiry.clearExpireWarning(room)
      if (state.isOwnShareRecord(data)) return own.closedByServer(room)
      if (isOutdated(data)) return
      viewing.stopViewingOf(sharer)
      state.removeSession(sharer)
    },

    async [Event.FORCE_OFFLINE](data, sender) {
      const target = { im_user_id: data.target_im_user_id, uid: data.target_uid }
      if (!isSystemSignalSender(sender) || !state.isOwnShareRecord(target)) return
      if (!isOutdated({ ...target, session_id: data.session_id }))
        await own.closeRoom({ byManager: true })
    },

    [Event.EXPIRE_WARN](data, sender) {
      if (maySpeakFor(sender, sharerOf(data))) expiry.applyExpireWarning(data)
    },

    [Event.VIEW_REJECT](data, sender) {
      const sharer = sharerOf(data)
      const isForUser = state.isOwnShareRecord({ im_user_id: data.target_im_user_id })
      if (!isForUser || !maySpeakFor(sender, sharer)) return
      viewing.stopViewingOf(sharer)
      showToast('该屏享观看人数已满', 'info')
    },

    [Event.VIEW](data, sender) {
      const { viewer_im_user_id, session_id, action } = data
      const isOwn = isSameImUser(viewer_im_user_id, state.ownImUserId.value)
      // Let in so late that the user had given up.
      if (isOwn && action === 'enter') viewing.leaveUnwanted(idText(session_id))
      rosters.applyViewerSignal(data, sender)
    },
  }

  return {
    async handleSignal({ event, data, sender }: VoiceRoomUpdateSignal): Promise<void> {
      const room = readText(data.screen_room_id)
      const named = room && !data.session_id ? { session_id: room, sub_room_id: room } : {}
      if (listChanges.includes(event)) viewing.scheduleActiveSharesRefresh()
      await handlers[event]?.({ ...data, ...named }, sender)
    },

    notifyMemberLeft(data: RawRecord, sender?: string): void {
      const { im_user_id, uid } = data
      if (!state.isVoiceChannel.value) return
      rosters.dropOwnViewer(data)
      const session =
        state.sessionOf(im_user_id) ?? sessions().find((one) => isSameNumericUid(one.uid, uid))
      if (!session) return
      if (maySpeakFor(sender, session.im_user_id)) {
        viewing.stopViewingOf(session.im_user_id)
        state.removeSession(session.im_user_id)
      } else {
        // The server's list knows whether it's true.
        viewing.scheduleActiveSharesRefresh()
      }
    },
  }
}

function dropForeign(text: string, imUserId: string, sender?: string): void {
  logger.warn(text, { imUserId, sender })
}
