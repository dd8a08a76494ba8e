/*
 * Checks how a text is cut into plain parts and emoji, and how tokens are turned back into
 * characters. A table gives worked cases, then a property test joins random pieces and demands two
 * things of any text: writing its emoji as tokens changes no segment, and the plain parts all come
 * from the text in their order.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { parseEmojiSegments, withEmojiCharacters } from './segments'
import { knownTwemoji } from './twemoji'

const written = (text: string) =>
  parseEmojiSegments(text).map((segment) =>
    segment.type === 'text' ? segment.value : `<${segment.id} ${segment.label ?? '?'}>`,
  )

// Capitals and a missing "fe0f" still find the entry. "[ABC-1]" has the form of a token, so it
// becomes an emoji without a label, but "x" is no hex digit and "[x][]" stays text.
test.each([
  ['', ['']],
  ['a[1f600]b', ['a', '<1f600 嘿嘿>', 'b']],
  ['[1F3F3-FE0F-200D-1F308]', ['<1f3f3-fe0f-200d-1f308 彩虹旗>']],
  ['[1f3f3-200d-1f308]', ['<1f3f3-fe0f-200d-1f308 彩虹旗>']],
  ['[ABC-1]', ['<abc-1 ?>']],
  ['[x][]', ['[x][]']],
  ['好👍好👍\ufe0f', ['好', '<1f44d 拇指向上>', '好', '<1f44d 拇指向上>']],
  ['❤ ❤\ufe0f', ['❤ ', '<2764 红心>']],
  ['👨‍👩‍👧👨', ['<1f468-200d-1f469-200d-1f467 家庭: 男人女人女孩>', '<1f468 男人>']],
  ['👍🏽👍', ['<1f44d-1f3fd 拇指向上: 中等肤色>', '<1f44d 拇指向上>']],
])('%j is cut into %j', (text, segments) => expect(written(text)).toEqual(segments))

test('other programs get emoji as characters, and what is none as it stands', () =>
  expect(withEmojiCharacters('早[1F634]👍[ABC-1][666]')).toBe('早😴👍[ABC-1][666]'))

test('emoji come out the same written as tokens, and no other character is lost', () => {
  const emoji = fc.constantFrom(...knownTwemoji).map(({ unicode }) => unicode)
  // Brackets and the joiner are also drawn alone, so that half tokens and broken sequences turn up
  // often.
  const piece = fc.oneof(emoji, fc.string({ unit: 'binary' }), fc.constantFrom('[', ']', '\u200d'))
  fc.assert(
    fc.property(fc.array(piece), (pieces) => {
      const text = pieces.join('')
      const segments = parseEmojiSegments(text)
      const tokens = segments.map((part) => (part.type === 'text' ? part.value : `[${part.id}]`))
      expect(parseEmojiSegments(tokens.join(''))).toEqual(segments)

      // Searching only behind the part found last makes the order count too.
      let rest = text
      for (const part of segments) {
        if (part.type === 'emoji') continue
        expect(rest).toContain(part.value)
        rest = rest.slice(rest.indexOf(part.value) + part.value.length)
      }
    }),
  )
})
