import { type ImEvent, imIpc } from '@/shared/ipc/ImIpc'
import { createBridgeLogger } from './bridgeLogger'
import { type Dispose, subscribe } from './channels'

export type ImEventCallback = (event: ImEvent) => void

const logger = createBridgeLogger('IM')
const subscribers = new Set<ImEventCallback>()

/** One listener for the whole page; a callback that throws does not stop the others. */
export function listenForImEvents(): void {
  subscribe(imIpc.event, (event) => {
    for (const callback of subscribers) {
      try {
        callback(event)
      } catch (error) {
        logger.error('[IM] 事件订阅回调执行失败', { type: event.type, error })
      }
    }
  })
}

export function onImEvent(callback: ImEventCallback): Dispose {
  subscribers.add(callback)
  return () => {
    subscribers.delete(callback)
  }
}
