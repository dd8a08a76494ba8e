import { showToast } from '@/client/core/http/toast'
import { fetchRemoteBytes } from '../media/remoteBytes'
import { emojiIdOf } from './editorText'

/** Emoji are part of the text. */
export const pastedImageSources = (body: HTMLElement): string[] =>
  [...body.querySelectorAll('img')]
    .filter((image) => !emojiIdOf(image))
    .map((image) => image.getAttribute('src')?.trim() ?? '')
    .filter((source) => /^(?:blob:|data:image\/|https?:\/\/)/i.test(source))

/** In their order; the user is told of each that can't be had. */
export async function loadPastedImages(sources: readonly string[]): Promise<File[]> {
  const loaded = await Promise.all(sources.map(loadPastedImage))
  return loaded.filter((file) => file !== undefined)
}

async function loadPastedImage(source: string, index: number): Promise<File | undefined> {
  try {
    const image = await readImage(source)
    const { type } = image
    if (!type.startsWith('image/')) return
    const other = ['gif', 'webp', 'svg'].find((one) => type.includes(one)) ?? 'png'
    const extension = type.includes('jpeg') ? 'jpg' : other
    return new File([image], `paste-${Date.now()}-${index}.${extension}`, { type })
  } catch (failure) {
    showToast((failure instanceof Error && failure.message) || '图片粘贴失败', 'error')
  }
}

async function readImage(source: string): Promise<Blob> {
  const response = await fetch(source).catch(() => undefined)
  // Most servers let no page of another origin read their pictures; the desktop process can.
  if (!response) return toImage(await fetchRemoteBytes(source))
  if (!response.ok) throw new Error(`图片读取失败：${response.status}`)
  return response.blob()
}

const beginnings = {
  'image/png': '\x89PNG',
  'image/jpeg': '\xff\xd8\xff',
  'image/gif': 'GIF8',
  'image/webp': 'RIFF',
}

function toImage(bytes: ArrayBuffer): Blob {
  const beginning = String.fromCharCode(...new Uint8Array(bytes).subarray(0, 4))
  const known = Object.entries(beginnings).find(([, expected]) => beginning.startsWith(expected))
  return new Blob([bytes], { type: known?.[0] })
}
