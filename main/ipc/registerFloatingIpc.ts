import { type FloatingSessionAnswer, floatingIpc } from '@/shared/ipc/FloatingIpc'
import { appWindows } from '../AppWindows'
import { floatingHostState } from '../windows/floatingHostState'
import { getFloatingSession } from '../windows/floatingSession'
import { closeFloatingWindow, pushFloatingMembers } from '../windows/floatingVoice'
import { livingWindow } from '../windows/openWindows'
import { push } from './broadcast'
import { serve } from './serve'

export function registerFloatingIpc(): void {
  serve(floatingIpc.getSession, (): FloatingSessionAnswer => {
    const session = getFloatingSession()
    if (!session) return { success: false, error: '无浮窗会话数据' }
    const { kind, roomId, roomName, clubId, members } = session
    return { success: true, data: { kind, roomId, roomName, clubId, members } }
  })
  serve(floatingIpc.getHostState, floatingHostState)
  serve(floatingIpc.pushMembers, ({ roomId, members }) => {
    pushFloatingMembers(roomId, members)
    return { success: true }
  })
  serve(floatingIpc.closeAndLeaveRoom, () => {
    closeFloatingWindow()
    push(livingWindow('main'), floatingIpc.leaveRoomRequest)
    appWindows.showMainWindow()
    return { success: true }
  })
  serve(floatingIpc.navigateToChannel, ({ clubId }) => {
    closeFloatingWindow()
    push(livingWindow('main'), floatingIpc.navigateToChannelRequest, { clubId })
    appWindows.showMainWindow()
    return { success: true }
  })
}
