import type { CommandResult } from '@/shared/ipc/AppIpc'
import type { ScreenShareRenderAttach } from '@/shared/ipc/TrtcIpc'

export type ScreenShareView = ScreenShareRenderAttach & { elementId: string }

/** Draws screen shares into page elements. The engine sends no frames yet, so no view opens. */
export const screenShareRenderClient = {
  async attach(_view: ScreenShareView): Promise<CommandResult> {
    return { success: false, error: '创建屏享渲染器失败' }
  },
  detach(_elementId?: string): void {},
}
