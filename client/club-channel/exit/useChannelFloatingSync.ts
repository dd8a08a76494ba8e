import { type Ref, watch } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { showToast } from '@/client/core/http/request'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { stopVoiceFloatingKeeper } from '@/client/voice/handoff/floatingKeeper'
import { pushFloatingVoiceMembers } from '@/client/voice/handoff/floatingMembers'
import { markFloatingHostOpen, openFloatingWindow } from '@/client/voice/handoff/floatingWindow'
import { floatVoiceRoom, type OpenFloating } from '@/client/voice/handoff/floatVoiceRoom'
import { closeFloatingWindow } from '@/client/voice/handoff/leaveRoom'
import { useRestoreDismissWatcher } from '@/client/voice/room/useRestoreDismissWatcher'
import { getActiveVoiceSession } from '@/client/voice/session/state'
import type { ChannelPage } from '../channelPage'
import { floatingMembersSignature } from '../members/floatingMembersSignature'

interface FloatingSyncOptions {
  page: ChannelPage
  framedMembers: Readonly<Ref<readonly RoomMemberView[]>>
}

/** Shows the page's room in the floating window, with its members as the page knows them. */
export function useChannelFloatingSync({ page, framedMembers }: FloatingSyncOptions) {
  const pushMembers = () =>
    void pushFloatingVoiceMembers(page.activeRoomId.value, framedMembers.value)
  watch(() => floatingMembersSignature(framedMembers.value), pushMembers)

  const openFloating: OpenFloating = async (toast, { minimizeMain, silent }) => {
    const session = getActiveVoiceSession()
    if (!session) return false
    const { success, error } = await openFloatingWindow(session)
    if (!success) {
      showToast(error || '打开语音浮窗失败', 'error')
      return false
    }
    markFloatingHostOpen(session)
    pushMembers()
    const main = getAppBridge()?.window
    const moved = minimizeMain ? main?.minimizeToTray() : main?.showMain()
    await moved?.catch(() => undefined)
    if (!silent) showToast(toast, 'success')
    return true
  }

  const { armAfterMinimize } = useRestoreDismissWatcher({
    canDismiss: () => page.roomInfo.value !== null && getActiveVoiceSession() !== null,
    onDismiss() {
      stopVoiceFloatingKeeper()
      void closeFloatingWindow()
      page.leaveNavigationHandled.value = false
    },
  })

  /**
   * The main window gives way to the floating one, until the user brings it back. Answers whether it
   * did.
   */
  async function openVoiceFloatingWindow(): Promise<boolean> {
    const isFloated =
      getActiveVoiceSession() !== null &&
      (await floatVoiceRoom({
        openFloating: (_toast, options) => openFloating('已打开语音浮窗', options),
        minimizeMain: true,
      }))
    if (isFloated) {
      page.leaveNavigationHandled.value = true
      await armAfterMinimize()
    }
    return isFloated
  }

  return { pushMembers, openFloating, openVoiceFloatingWindow }
}
