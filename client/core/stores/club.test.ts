import { expect, test } from 'vitest'
import { formatClubScore } from './club'

test.each([
  [4, '4.0'],
  ['4.96', '5.0'],
  [0, '0.0'],
  [' ', '-'],
  [null, '-'],
  [undefined, '-'],
  ['best', '-'],
])('a club with the score %o shows %s', (score, shown) => {
  expect(formatClubScore(score)).toBe(shown)
})
