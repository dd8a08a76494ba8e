/*
 * Checks that only names which could turn the text around are wrapped in isolating signs.
 */
import { expect, test } from 'vitest'
import { isolated } from './isolated'

test.each([
  ['林间小鹿 Ann 😀', '林间小鹿 Ann 😀'],
  ['دانا', '\u2068دانا\u2069'],
  ['\u202egnp.exe', '\u2068\u202egnp.exe\u2069'],
  ['a\u2069\u202eb', '\u2068a\u202eb\u2069'],
])('%j keeps to itself', (name, written) => {
  expect(isolated(name)).toBe(written)
})
