import type { AppBridge } from '@/page-bridge/appBridge'

declare global {
  interface Window {
    AppBridge?: AppBridge
  }
}

/** Absent in a plain browser and in tests that set none. Read afresh, so that tests can set one. */
export const getAppBridge = (): AppBridge | undefined => globalThis.window?.AppBridge

/**
 * Work of the main window alone is chosen by this: `windowRole` of `bootstrap` says "main" in the
 * message and popup windows too.
 */
export const isMainWindow = (): boolean => getAppBridge()?.role === 'main'

/** A copy without reactive proxies: the road to the desktop process takes plain values only. */
export function toPlain<Value>(value: Value): Value {
  if (Array.isArray(value)) return value.map(toPlain) as Value
  if (typeof value !== 'object' || value === null) return value
  if (Object.prototype.toString.call(value) !== '[object Object]') return value
  return Object.fromEntries(Object.entries(value).map(([key, one]) => [key, toPlain(one)])) as Value
}
