/*
 * Checks which texts count as stickers, and that the pictures of both kinds are there.
 */
import { expect, test } from 'vitest'
import { parseStickerToken, randomStickerToken, stickerAssets } from './stickers'

// Spaces around the token are trimmed, but case counts and nothing may follow it. "[dice-7]" has
// the right form and fails only because dice has no such result.
test.each([
  ['[dice-6]', { kind: 'dice', value: '6' }],
  [' [rps-paper] ', { kind: 'rps', value: 'paper' }],
  ['[dice-7]', undefined],
  ['[dice-rock]', undefined],
  ['[RPS-rock]', undefined],
  ['[dice-6]!', undefined],
])('%j is the sticker %o', (text, sticker) => expect(parseStickerToken(text)).toEqual(sticker))

test('every result and the roll before it has a picture', () => {
  for (const kind of ['dice', 'rps'] as const) {
    expect(parseStickerToken(randomStickerToken(kind))?.kind).toBe(kind)
    const { rolling, icon, results } = stickerAssets[kind]
    for (const picture of [rolling, icon, ...Object.values(results)]) {
      // A file that wasn't found gives an empty address, which has no such ending.
      expect(picture).toMatch(/\.(png|gif)$/)
    }
  }
})
