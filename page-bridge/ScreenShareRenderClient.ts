/*
 * Keeps one view for each element id and connects it to the desktop process by a message channel.
 * Attaching ends the element's earlier view, builds a renderer, hands one port to the view and
 * sends the other away, then waits for the first drawn frame, a failure or the time limit.
 * Failures come back as results with a text.
 */
import type { CommandResult } from '@/shared/ipc/AppIpc'
import { type ScreenShareRenderAttach, trtcIpc } from '@/shared/ipc/TrtcIpc'
import { errorText } from '@/shared/utils/errorText'
import { sendPort } from './channels'
import { ScreenShareRenderView } from './ScreenShareRenderView'
import { createScreenShareRenderer, type ScreenShareRenderer } from './screenShareRenderer'

export type ScreenShareView = ScreenShareRenderAttach & { elementId: string }

const firstFrameLimitMs = 8000

/** By the element that each is drawn into. */
const views = new Map<string, ScreenShareRenderView>()

/** Draws a stream into an element of the page; answers when its first frame is seen. */
export async function attachScreenShareView({
  elementId,
  userId,
  local,
  streamType = 2,
  subRoomId,
}: ScreenShareView): Promise<CommandResult> {
  detachScreenShareView(elementId)
  const element = document.getElementById(elementId)
  if (!element) return { success: false, error: '找不到屏享渲染区域' }

  let drawing: ScreenShareRenderer | undefined
  // Changed as the steps go on, so an error without a text of its own is reported as the step it
  // happened in.
  let fallback = '创建屏享渲染器失败'
  try {
    drawing = createScreenShareRenderer(element)
    if (!element.isConnected) throw new Error('屏享渲染已取消')
    fallback = '创建屏享渲染通道失败'
    const channel = new MessageChannel()
    const stream = { userId, local, streamType, subRoomId }
    // The await matters: without it a rejection, as from the view's constructor, would pass by
    // this catch and leave the renderer undestroyed.
    return await showFirstFrame(elementId, stream, drawing, channel)
  } catch (error) {
    drawing?.renderer.destroy()
    return { success: false, error: errorText(error, fallback) }
  }
}

function showFirstFrame(
  elementId: string,
  stream: ScreenShareRenderAttach,
  drawing: ScreenShareRenderer,
  { port1, port2 }: MessageChannel,
): Promise<CommandResult> {
  return new Promise((resolve) => {
    // May be called again after the answer: the promise keeps its first result, but a later
    // failure still ends the view.
    const settle = (error?: string) => {
      clearTimeout(limit)
      // The limit of a view that was replaced can fire late; by then the id belongs to its
      // successor, which must stay.
      if (error !== undefined && views.get(elementId) === view) detachScreenShareView(elementId)
      resolve(error === undefined ? { success: true } : { success: false, error })
    }
    const limit = setTimeout(
      () => settle(view.isReady ? '屏享首帧加载超时' : '屏享渲染器连接超时'),
      firstFrameLimitMs,
    )
    const view = new ScreenShareRenderView(stream, drawing, port1, settle)
    // Registered before the port is sent, so that `settle` finds the view and ends it if sending
    // throws.
    views.set(elementId, view)
    try {
      sendPort(trtcIpc.attachScreenShareView, stream, port2)
    } catch (error) {
      settle(errorText(error, '屏享渲染通道初始化失败'))
    }
  })
}

/** Ends the view of an element, or every view of the page. */
export function detachScreenShareView(elementId?: string): void {
  // The ids are copied first, because the loop deletes from the map.
  const ending = elementId === undefined ? [...views.keys()] : [elementId]
  for (const id of ending) {
    const view = views.get(id)
    views.delete(id)
    view?.end()
  }
}
