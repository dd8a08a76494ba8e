import { knownTwemoji, lookupTwemoji, normalizeEmojiToken, type TwemojiEntry } from './twemoji'

export type EmojiSegment =
  | { type: 'text'; value: string }
  /** Without a label when only its picture may be known. */
  | { type: 'emoji'; id: string; label?: string }

const emojiToken = /\[[\da-f]+(?:-[\da-f]+)*\]/iy

/**
 * The data set writes "👍" with a variation selector, as hardly anyone does: both are known. After
 * signs such as "❤" the selector counts, for without it they are ordinary characters.
 */
const spellingsOf = (unicode: string) =>
  new Set([unicode, unicode.replace(/(?<=\p{Emoji_Presentation})\ufe0f/gu, '')])

const characterAt = (text: string, place = 0) => String.fromCodePoint(text.codePointAt(place) ?? 0)

/** All spellings by their first character, longest first: a family before the man it begins with. */
const spellings = new Map<string, { unicode: string; entry: TwemojiEntry }[]>()
for (const entry of knownTwemoji) {
  for (const unicode of spellingsOf(entry.unicode)) {
    const alike = spellings.get(characterAt(unicode)) ?? []
    spellings.set(characterAt(unicode), [...alike, { unicode, entry }])
  }
}
for (const alike of spellings.values()) alike.sort((a, b) => b.unicode.length - a.unicode.length)

/** For other programs, which know emoji as characters. */
export const withEmojiCharacters = (text: string): string =>
  text.replace(new RegExp(emojiToken, 'gi'), (token) => lookupTwemoji(token)?.unicode ?? token)

/** Cuts a text into its emoji, written as such or as tokens, and what stands between them. */
export function parseEmojiSegments(text: string): EmojiSegment[] {
  const segments: EmojiSegment[] = []
  let place = 0
  let textStart = 0

  function addEmoji(length: number, id: string, entry?: TwemojiEntry) {
    if (textStart < place) segments.push({ type: 'text', value: text.slice(textStart, place) })
    segments.push({ type: 'emoji', id, ...(entry && { label: entry.label }) })
    place += length
    textStart = place
  }

  while (place < text.length) {
    emojiToken.lastIndex = place
    const token = emojiToken.exec(text)?.[0]
    const character = characterAt(text, place)
    const known = spellings.get(character)?.find(({ unicode }) => text.startsWith(unicode, place))
    if (token) {
      const entry = lookupTwemoji(token)
      addEmoji(token.length, entry?.id ?? normalizeEmojiToken(token), entry)
    } else if (known) addEmoji(known.unicode.length, known.entry.id, known.entry)
    else place += character.length
  }
  if (textStart < place || !segments.length) {
    segments.push({ type: 'text', value: text.slice(textStart) })
  }
  return segments
}
