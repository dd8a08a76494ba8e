import { expect, test } from 'vitest'
import { popoverPosition } from './popoverPosition'

const logoAt = (left: number, top: number) => ({ left, right: left + 60, bottom: top + 60 })

test.each([
  ['below the tabs beside the logo', logoAt(6, 0), { top: 60, left: 74 }],
  ['on its other side near the right edge', logoAt(1000, 0), { top: 60, left: 692 }],
  ['pushed up from the bottom', logoAt(6, 700), { top: 472, left: 74 }],
  ['pushed down from the top', logoAt(6, -80), { top: 8, left: 74 }],
])('the card lies %s', (_place, logo, expected) => {
  expect(popoverPosition(logo, { width: 1280, height: 800 })).toEqual(expected)
})

test('a window that is too small still shows the card from its corner', () => {
  expect(popoverPosition(logoAt(6, 10), { width: 320, height: 300 })).toEqual({ top: 8, left: 8 })
})
