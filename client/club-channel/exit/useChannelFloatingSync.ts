import { type Ref, watch } from 'vue'
import { showToast } from '@/client/core/http/toast'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { stopVoiceFloatingKeeper } from '@/client/voice/handoff/floatingKeeper'
import { pushFloatingVoiceMembers } from '@/client/voice/handoff/floatingMembers'
import { floatVoiceRoom } from '@/client/voice/handoff/floatVoiceRoom'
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
    const isFloated = await floatVoiceRoom({ minimizeMain: true })
    if (!isFloated || !getActiveVoiceSession()) return false
    showToast('已打开语音浮窗', 'success')
    page.leaveNavigationHandled.value = true
    await armAfterMinimize()
    return true
  }

  return { pushMembers, openVoiceFloatingWindow }
}
