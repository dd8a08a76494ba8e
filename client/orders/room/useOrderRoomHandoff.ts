import { type Ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import { trimmedText } from '@/client/core/api/readers'
import { showToast } from '@/client/core/http/toast'
import { singleFlight } from '@/client/core/session/singleFlight'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { onFloatAway } from '@/client/voice/handoff/floatAway'
import { pushFloatingVoiceMembers } from '@/client/voice/handoff/floatingMembers'
import { isFloatingHostOpen, openFloatingWindow } from '@/client/voice/handoff/floatingWindow'
import { closeFloatingWindow } from '@/client/voice/handoff/leaveRoom'
import { useRestoreDismissWatcher } from '@/client/voice/room/useRestoreDismissWatcher'
import { setVoiceRoomHostContext } from '@/client/voice/session/state'
import { startOrderRoomFloatingKeeper, stopOrderRoomFloatingKeeper } from './state/floatingKeeper'
import type { OrderPage } from './useOrderPage'

interface HandoffOptions {
  page: OrderPage
  members: Readonly<Ref<readonly RoomMemberView[]>>
  forceLeave: (message: string) => Promise<void>
}

export type OrderRoomHandoff = ReturnType<typeof useOrderRoomHandoff>

/** Gives the order's room to the floating window, and takes it back with the main window. */
export function useOrderRoomHandoff({ page, members, forceLeave }: HandoffOptions) {
  const { roomId, heldSession, entered, order, orderNo, title } = page
  const route = useRoute()
  /** The room goes on when the page goes. */
  let isKept = false

  const pushMembers = () => pushFloatingVoiceMembers(roomId, members.value)
  watch(members, pushMembers)

  const coverOf = () => trimmedText(order.value?.game_logo) || trimmedText(order.value?.cover)
  function describeRoom(): void {
    if (!heldSession()) return
    const returnTarget = { kind: 'order-room-home' as const, orderRoomId: roomId }
    setVoiceRoomHostContext({
      title: title.value,
      coverImageUrl: coverOf(),
      returnTarget: orderNo.value ? { ...returnTarget, orderNo: orderNo.value } : returnTarget,
    })
  }
  watch([entered, title, coverOf, orderNo], describeRoom)

  const { armAfterMinimize, disarm } = useRestoreDismissWatcher({
    canDismiss: () => route.name === 'order-room-home' && entered.value,
    onDismiss: takeBack,
  })

  /** The room is the page's again. */
  function takeBack(): void {
    forget()
    stopOrderRoomFloatingKeeper()
    void closeFloatingWindow()
  }

  function forget(): void {
    isKept = false
    disarm()
  }

  /** `minimize`: the main window gives way. What fails is told, and leaves the room here. */
  const floatRoom = singleFlight(async ({ minimize = false } = {}): Promise<void> => {
    describeRoom()
    void pushMembers()
    const session = heldSession()
    if (!session) return
    const name = title.value
    const opened = await openFloatingWindow(session, {
      main: minimize ? 'minimizeToTray' : 'showMain',
      failed: '打开订单房浮窗失败',
      look: { kind: 'orderRoom', title: name, roomName: name, subtitle: '订单房托管中' },
    })
    if (!opened || !heldSession()) return forget()
    isKept = true
    startOrderRoomFloatingKeeper({ roomId, onForcedLeave: forceLeave })
    if (!minimize) return
    await armAfterMinimize()
    showToast('已托管到订单房浮窗', 'success')
  })

  const isFloated = () => isKept && heldSession() !== null && isFloatingHostOpen()
  onFloatAway(async () => {
    await floatRoom({ minimize: true })
    return isFloated()
  })

  return {
    floatRoom,
    /** The room needs its page no more. */
    isFloated,
    takeBack,
    /** Nobody holds the room any more. */
    forget,
  }
}
