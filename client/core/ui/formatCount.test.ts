import { expect, test } from 'vitest'
import { formatCount } from './formatCount'

test.each([
  [undefined, '0'],
  ['many', '0'],
  ['42', '42'],
  [9999, '9999'],
  [10_000, '1.0万'],
  [12_480, '1.2万'],
  [100_000, '10万'],
  [1_234_567, '123万'],
])('%o people are written as %s', (count, text) => expect(formatCount(count)).toBe(text))
