import { bridgeIpc, type WebPageInvocation } from '@/shared/ipc/BridgeIpc'
import { invoke } from './channels'

type Method = WebPageInvocation['method']

const ask = (method: Method, params?: Record<string, unknown>) =>
  invoke(bridgeIpc.invoke, params === undefined ? { method } : { method, params })

/** What the platform's own web pages may ask; the desktop process answers allowed origins only. */
export const webPageBridge = {
  invoke: ask,
  isLogin: () => ask('isLogin'),
  getUserInfo: () => ask('getUserInfo'),
  isRealNameVerified: () => ask('isRealNameVerified'),
  sessionExpired: () => ask('sessionExpired'),
  openPrivateChat: (params: { uid: number; nickname?: string; avatar?: string }) =>
    ask('openPrivateChat', params),
}
