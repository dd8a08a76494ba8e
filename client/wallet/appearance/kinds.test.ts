import { expect, test } from 'vitest'
import { expiryLabel, sortByAppearanceKind } from './kinds'

test('the backpack goes by kind, an unknown one among the frames', () => {
  const names = ['avatarFrame', 'new', 'vehicle', 'avatarFrame', 'chatBubble']
  const items = names.map((kind, place) => ({ kind, place }))
  expect(sortByAppearanceKind(items).map(({ place }) => place)).toEqual([2, 4, 0, 1, 3])
})

test.each([
  ['', '永久'],
  [' 永久 ', '永久'],
  [' 2027-01-01 ', '有效期至 2027-01-01'],
])('the expiry %o reads %o', (expiry, label) => expect(expiryLabel(expiry)).toBe(label))
