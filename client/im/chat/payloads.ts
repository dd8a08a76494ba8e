import { type RawRecord, readNumber, readObject, readText, rowsOf } from '@/client/core/api/readers'
import { parseJsonObject } from '@/client/core/im/customMessage'
import type { MessageContent } from '../model/chatTypes'

/**
 * Messages reach the client live and as rows of the server's history, and were written by several
 * clients and servers: one field has many names there. A reader answers nothing for what isn't its
 * kind.
 */

type Content<Type extends MessageContent['type']> = Extract<MessageContent, { type: Type }>

export const isWebAddress = (text: string): boolean => /^https?:\/\//i.test(text)

/** The object in a JSON text, or the first one of a list. "[2764]" is a text: so are emoji written. */
export function recordIn(text: unknown): RawRecord | undefined {
  const value = parseJsonObject(readText(text) ?? '')
  return Array.isArray(value) ? value.map(readObject).find(Boolean) : (value ?? undefined)
}

/** "Url", "URL" and "url" are one field. */
function withSmallNames(record: RawRecord): RawRecord {
  const fields: RawRecord = {}
  for (const [name, value] of Object.entries(record)) fields[name.toLowerCase()] ??= value
  return fields
}

/** The record that holds a message's fields, under names in small letters. */
export function innerPayloadOf(payload: RawRecord | undefined): RawRecord {
  const outer = withSmallNames(payload ?? {})
  const content = outer.msgcontent ?? outer.content
  const inner = Array.isArray(content)
    ? content.map(readObject).find(Boolean)
    : (readObject(content) ?? recordIn(content))
  return inner ? withSmallNames(inner) : outer
}

/** As it stands: a name may end in a space that belongs to it. */
const firstText = (fields: RawRecord, ...names: string[]) =>
  names
    .map((name) => fields[name])
    .find((value): value is string => typeof value === 'string' && value.trim() !== '')

const firstNumber = (fields: RawRecord, ...names: string[]) =>
  names.map((name) => readNumber(fields[name])).find((value) => value !== undefined)

function readImageSize(record: RawRecord) {
  const { type, width, height, url, imageurl } = withSmallNames(record)
  const addresses = [url, imageurl].map(readText).filter((address) => address !== undefined)
  const address = addresses.find(isWebAddress) ?? addresses[0]
  return address
    ? { type: readNumber(type), url: address, width: readNumber(width), height: readNumber(height) }
    : undefined
}

type ImageSize = NonNullable<ReturnType<typeof readImageSize>>

export const imageOf = (url: string): Content<'image'> => ({ type: 'image', url, alt: '图片消息' })

const largestFirst = (one: ImageSize, other: ImageSize) =>
  one.width && other.width ? other.width - one.width : (one.type ?? 0) - (other.type ?? 0)

/** A picture comes in several sizes: 2 is made for lists, those before it are larger. */
export function readImagePayload(payload?: RawRecord): Content<'image'> | undefined {
  const fields = innerPayloadOf(payload)
  const sizes = rowsOf([fields.imageinfoarray, fields.imageinfo].find(Array.isArray), readImageSize)
  const reachable = sizes.filter(({ url }) => isWebAddress(url))
  const offered = reachable.length ? reachable : sizes
  const sizeOf = (wanted: number) => offered.find(({ type }) => type === wanted)
  const image = sizeOf(2) ?? sizeOf(1) ?? offered[0]
  if (!image) return
  const { url, width, height } = image
  const largest = offered.toSorted(largestFirst)[0]?.url
  return { ...imageOf(url), width, height, remoteUrl: largest === url ? undefined : largest }
}

export function readVideoPayload(payload?: RawRecord): Content<'video'> | undefined {
  const fields = innerPayloadOf(payload)
  const url = firstText(fields, 'remotevideourl', 'videourl', 'url')
  if (!url) return
  const seconds = firstNumber(fields, 'videosecond', 'second') ?? 0
  return {
    type: 'video',
    url,
    coverUrl: firstText(fields, 'remotethumburl', 'remotesnapshoturl', 'thumburl', 'snapshoturl'),
    duration: seconds > 0 ? Math.round(seconds) : undefined,
  }
}

export const audioOf = (url: string, seconds: number): Content<'audio'> => ({
  type: 'audio',
  url,
  duration: Math.max(1, Math.round(seconds)),
  label: '语音消息',
})

export function readAudioPayload(payload?: RawRecord): Content<'audio'> | undefined {
  const fields = innerPayloadOf(payload)
  const url = firstText(fields, 'remoteaudiourl', 'audiourl', 'url')
  return url ? audioOf(url, firstNumber(fields, 'second', 'audiosecond') ?? 0) : undefined
}

export function readFilePayload(payload?: RawRecord): Content<'file'> | undefined {
  const fields = innerPayloadOf(payload)
  const name = firstText(fields, 'name', 'filename', 'title')
  return name ? { type: 'file', name, size: readNumber(fields.size) } : undefined
}

export function readLocationPayload(payload?: RawRecord): Content<'location'> | undefined {
  const fields = innerPayloadOf(payload)
  const title = firstText(fields, 'title', 'name', 'desc', 'description')
  const address = firstText(fields, 'address', 'addr', 'desc')
  return title || address ? { type: 'location', title: title ?? '位置', address } : undefined
}

/** What words a payload of any kind has. */
export const readTextPayload = (payload?: RawRecord): string | undefined =>
  firstText(innerPayloadOf(payload), 'text', 'desc', 'description', 'title')
