import { parse } from '@twemoji/parser'
import emojiNames from 'emojibase-data/zh/compact.json'
import { buildSettings } from '@/shared/buildSettings'

/** One emoji with its picture; the id is the picture's file name. */
export type TwemojiEntry = ReturnType<typeof toEntry>

/** Skin tones and hair parts, which stand for nothing by themselves. */
const COMPONENTS = 2

function toEntry({ unicode, label, hexcode, group = COMPONENTS, order = 0 }: CompactEmoji) {
  const [picture, ...more] = parse(unicode, { buildUrl: (id) => id }).filter(({ url }) => url)
  const id = more.length ? '' : normalizeEmojiToken(picture?.url ?? '')
  return { id, unicode, label: label || hexcode, group, order }
}

type CompactEmoji = Pick<(typeof emojiNames)[number], 'unicode' | 'label' | 'hexcode'> & {
  group?: number
  order?: number
}

/** Ids are written "[1f600]" in texts, by some clients in capitals or with "_". */
export const normalizeEmojiToken = (token: string): string =>
  token.replace(/^\[/, '').replace(/\]$/, '').trim().toLowerCase().replaceAll('_', '-')

/** In the order in which they are offered. */
export const twemojiIndex: readonly TwemojiEntry[] = emojiNames
  .map(toEntry)
  .filter(({ id, group }) => id && group !== COMPONENTS)
  .sort((a, b) => a.group - b.group || a.order - b.order || (a.id < b.id ? -1 : 1))

/** These aren't offered; their pictures are called by all their characters. */
const skinTones = emojiNames.flatMap(({ skins = [] }: { skins?: CompactEmoji[] }) =>
  skins.map(({ unicode, label, hexcode, group = COMPONENTS, order = 0 }) => {
    return { id: hexcode.toLowerCase(), unicode, label, group, order }
  }),
)
export const knownTwemoji: readonly TwemojiEntry[] = [...twemojiIndex, ...skinTones]

const withoutVariants = (id: string) => id.replaceAll('-fe0f', '')

const byId = new Map(
  knownTwemoji.flatMap((entry) => [
    [withoutVariants(entry.id), entry],
    [entry.id, entry],
  ]),
)

export function lookupTwemoji(token: string): TwemojiEntry | undefined {
  const id = normalizeEmojiToken(token)
  return byId.get(id) ?? byId.get(withoutVariants(id))
}

/** Of an emoji nobody knows here, the place where its picture would be. */
export const twemojiUrl = (token: string): string =>
  `${buildSettings.imageBase}/twemoji/${lookupTwemoji(token)?.id ?? normalizeEmojiToken(token)}.svg`
