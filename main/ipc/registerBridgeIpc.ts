import { bridgeIpc } from '@/shared/ipc/BridgeIpc'
import { bridgeService } from '../bridge/BridgeService'
import { hear, serve } from './serve'

export function registerBridgeIpc(): void {
  serve(bridgeIpc.invoke, (invocation) => bridgeService.answer(invocation))
  hear(bridgeIpc.respond, (response) => bridgeService.settle(response))
}
