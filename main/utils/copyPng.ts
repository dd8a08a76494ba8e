import { ClipboardItem, clipboard } from 'electron'

/** Puts a picture on the system's clipboard. */
export function copyPng(bytes: Buffer): Promise<void> {
  const png = new Blob([new Uint8Array(bytes)], { type: 'image/png' })
  return clipboard.write([new ClipboardItem({ [png.type]: png })])
}
