import { tryOnScopeDispose, until } from '@vueuse/core'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import type { ShareState } from './state'

interface PopupNeeds {
  startViewing: (sessionId: string) => Promise<void>
  leaveUnseen: () => Promise<void>
}

const titleLength = 24
const ignore = () => undefined
const shell = () => getAppBridge()?.window

/** The small window that shows a share while the user is elsewhere. */
export function useSharePopup(state: ShareState, { startViewing, leaveUnseen }: PopupNeeds) {
  const { currentViewUserId, ownSession, popupSessionId, screenShare, sessions, viewing } = state

  const closeSharePopup = () => shell()?.closeScreenSharePopup().catch(ignore)

  /** Only the one that this page opened. */
  async function closeOwnPopup(): Promise<void> {
    if (!popupSessionId.value) return
    popupSessionId.value = ''
    await closeSharePopup()
  }

  /** Also one that the page found open. */
  async function ensureSharePopupClosed(): Promise<void> {
    if (popupSessionId.value) return closeOwnPopup()
    const popup = await shell()?.getScreenSharePopupState().catch(ignore)
    if (popup?.open) await closeSharePopup()
  }

  async function enterPopup(title: string): Promise<void> {
    const local = screenShare.sharingLocally.value && !currentViewUserId.value
    const session = local ? ownSession.value : state.viewSession.value
    const subRoomId = session?.sub_room_id?.trim()
    const userId = session?.im_user_id?.trim()
    if (!viewing.value || !subRoomId || !userId) return
    if (popupSessionId.value && popupSessionId.value !== subRoomId) {
      // An open window keeps its first share.
      void closeSharePopup()
      await until(popupSessionId).toBe('', { timeout: 1000 })
    }
    const payload = {
      subRoomId,
      userId,
      title: title.slice(0, titleLength),
      withCamera: !local,
      local,
    }
    const answer = await shell()?.openScreenSharePopup(payload).catch(ignore)
    if (answer?.success) popupSessionId.value = subRoomId
  }

  /** The share goes on in the page. */
  async function exitPopup(): Promise<void> {
    const room = popupSessionId.value
    await closeOwnPopup()
    if (!room || viewing.value) return
    const session = [...sessions.value.values()].find(
      ({ session_id, sub_room_id }) => session_id === room || sub_room_id?.trim() === room,
    )
    if (session?.is_streaming) await startViewing(session.session_id)
  }

  shell()
    ?.getScreenSharePopupState()
    .then(({ open, payload }) => {
      if (open) popupSessionId.value ||= payload?.subRoomId ?? ''
      else void leaveUnseen()
    })
    .catch(ignore)
  tryOnScopeDispose(
    shell()?.onScreenSharePopupClosed(() => {
      popupSessionId.value = ''
      void leaveUnseen()
    }) ?? ignore,
  )

  return { enterPopup, exitPopup, closeOwnPopup, ensureSharePopupClosed }
}
