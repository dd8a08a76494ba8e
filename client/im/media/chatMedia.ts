import { showToast } from '@/client/core/http/toast'
import { isolated } from '@/shared/utils/isolated'
import type { ComposerSendPayload } from '../model/chatTypes'

export type ChatMediaKind = 'image' | 'video' | 'audio'

const megabyte = 1024 * 1024

/** What chats can carry: MIME types by file extension. */
const media = {
  image: {
    label: '图片',
    megabytes: 10,
    types: {
      jpg: 'image/jpeg',
      jpeg: 'image/jpeg',
      png: 'image/png',
      gif: 'image/gif',
      bmp: 'image/bmp',
      webp: 'image/webp',
    },
  },
  video: {
    label: '视频',
    megabytes: 20,
    types: { mp4: 'video/mp4', mov: 'video/quicktime' },
  },
  audio: {
    label: '语音',
    megabytes: 20,
    types: {
      mp3: 'audio/mpeg',
      wav: 'audio/wav',
      aac: 'audio/aac',
      m4a: 'audio/mp4',
      ogg: 'audio/ogg',
      amr: 'audio/amr',
    },
  },
}
const kinds = Object.keys(media) as ChatMediaKind[]
const typesOf = (kind: ChatMediaKind): Record<string, string> => media[kind].types
const extensionsOf = (kind: ChatMediaKind) => Object.keys(media[kind].types)

/** For the file picker. */
export const chatMediaAccept = kinds
  .flatMap(extensionsOf)
  .map((extension) => `.${extension}`)
  .join()

const extensionOfName = (name: string): string | undefined =>
  /\.([^.]*)$/.exec(name.trim().toLowerCase())?.[1]

export const mediaKindOfName = (name: string): ChatMediaKind | undefined =>
  kinds.find((kind) => extensionsOf(kind).includes(extensionOfName(name) ?? ''))

export const mediaKindOfMime = ({ type }: File): ChatMediaKind | undefined =>
  kinds.find((kind) => type.toLowerCase().startsWith(`${kind}/`))

/** An extension says more than the MIME type: no chat shows a "photo.heic". */
export const chatMediaKindOf = (file: File): ChatMediaKind | undefined =>
  extensionOfName(file.name) === undefined ? mediaKindOfMime(file) : mediaKindOfName(file.name)

export const renameFile = (file: File, name: string, type = file.type): File =>
  new File([file], name, { type, lastModified: file.lastModified })

/** The file with the MIME type that the messaging service asks for; none for other files. */
export function ensureMediaMimeType(file: File): File | undefined {
  const kind = chatMediaKindOf(file)
  if (!kind || file.type) return kind && file
  return renameFile(file, file.name.trim(), typesOf(kind)[extensionOfName(file.name) ?? ''])
}

const usualExtensions = { image: 'png', video: 'mp4', audio: 'mp3' }

/** The name under which a file is sent: as the user wrote it, yet with an extension of its kind. */
export function attachmentName(file: File, written: string, position: number): string {
  const kind = chatMediaKindOf(file)
  const usual = usualExtensions[kind ?? 'image']
  const name = written.trim() || file.name.trim()
  if (!name) return `${kind ?? 'attachment'}-${position}.${usual}`
  if (!kind || mediaKindOfName(name) === kind) return name
  return `${name.replace(/\.+$/, '')}.${extensionOfName(file.name) || usual}`
}

export type ChatMediaFiles = Pick<ComposerSendPayload, 'images' | 'videos' | 'audios'>

/** Files that no chat can carry are left out. */
export function splitMediaFiles(files: readonly File[]): ChatMediaFiles {
  const known = files.map(ensureMediaMimeType).filter((file) => file !== undefined)
  const of = (kind: ChatMediaKind) => known.filter((file) => chatMediaKindOf(file) === kind)
  return { images: of('image'), videos: of('video'), audios: of('audio') }
}

const shownName = ({ name }: File) => isolated(name.trim() || '未知文件')

/** Why a file can't be sent, if so. */
export function validateMediaFile(file: File, kind: ChatMediaKind): string | undefined {
  const { label, megabytes } = media[kind]
  if (file.size === 0) return `${label}文件无效：${shownName(file)}`
  if (file.size > megabytes * megabyte) return `${label}不能超过 ${megabytes}MB：${shownName(file)}`
}

export function unsupportedMediaMessage(file: File, expected = mediaKindOfMime(file)): string {
  const formats = (kind: ChatMediaKind) => extensionsOf(kind).join('/').toUpperCase()
  if (expected) {
    return `不支持的${media[expected].label}格式：${shownName(file)}，仅支持 ${formats(expected)}`
  }
  const known = kinds.map((kind) => `${media[kind].label}支持 ${formats(kind)}`)
  return [`不支持的文件类型：${shownName(file)}`, ...known].join('，')
}

/** Tells the user of each file that is left out. */
function keepSound(file: File, kind: ChatMediaKind): boolean {
  const fault = validateMediaFile(file, kind)
  if (fault) showToast(fault, 'error')
  return !fault
}

export function filterMediaFilesOfKind(files: readonly File[], kind: ChatMediaKind): File[] {
  return files.filter((file) => {
    if (chatMediaKindOf(file) === kind) return keepSound(file, kind)
    showToast(unsupportedMediaMessage(file, kind), 'error')
    return false
  })
}

/** Says nothing of files that are no media at all. */
export function filterValidMediaFiles(files: readonly File[]): File[] {
  return files.filter((file) => {
    const kind = chatMediaKindOf(file)
    return kind && keepSound(file, kind)
  })
}

type TimedMedia = 'video' | 'audio'

/** Seconds, read from the file's head; 0 when it doesn't say. */
export async function probeMediaDuration(file: File, kind: TimedMedia): Promise<number> {
  const element = document.createElement(kind)
  const address = URL.createObjectURL(file)
  let timer: number | undefined
  const duration = await new Promise<number>((resolve) => {
    timer = window.setTimeout(resolve, 6000, 0)
    element.onloadedmetadata = () => resolve(element.duration)
    element.onerror = () => resolve(0)
    element.preload = 'metadata'
    element.src = address
  })
  clearTimeout(timer)
  element.onerror = null
  element.removeAttribute('src')
  URL.revokeObjectURL(address)
  return Number.isFinite(duration) ? duration : 0
}

/** What `getMediaDuration` has found before. */
export function cachedMediaDuration(file: File): number | undefined {
  const { duration } = file as File & { duration?: unknown }
  return Number.isFinite(duration) ? (duration as number) : undefined
}

/** Whole seconds of a video, milliseconds of a voice message, as the messaging service has them. */
export async function getMediaDuration(file: File, kind: TimedMedia): Promise<number> {
  const unit = kind === 'video' ? 1 : 1000
  const known = cachedMediaDuration(file)
  if (known !== undefined) return known
  const duration = Math.max(unit, Math.round((await probeMediaDuration(file, kind)) * unit))
  Object.assign(file, { duration })
  return duration
}
