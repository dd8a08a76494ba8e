import type { BrowserWindow } from 'electron'
import { delay } from '@/shared/utils/delay'

const limit = 30_000

/** The windows whose page sends messages or files, which would be lost with it or with the login. */
const sending = new Set<BrowserWindow>()

export function noteSending(window: BrowserWindow, isSending: boolean): void {
  if (isSending) sending.add(window)
  else sending.delete(window)
}

export const isSending = (window?: BrowserWindow): boolean =>
  [...sending].some((one) => !one.isDestroyed() && (!window || one === window))

/** Gives up after half a minute: on a dead line nothing arrives. */
export async function untilAllSent(): Promise<void> {
  const end = Date.now() + limit
  while (isSending() && Date.now() < end) await delay(100)
}
