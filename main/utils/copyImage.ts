import { ClipboardItem, clipboard, type NativeImage } from 'electron'

/** Puts a picture on the system's clipboard. */
export const copyImage = (image: NativeImage): Promise<void> => copyPng(image.toPNG())

export function copyPng(bytes: Buffer): Promise<void> {
  const png = new Blob([new Uint8Array(bytes)], { type: 'image/png' })
  return clipboard.write([new ClipboardItem({ [png.type]: png })])
}
