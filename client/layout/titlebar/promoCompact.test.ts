import { expect, test } from 'vitest'
import { isPromoCompact, type TitleBarWidths } from './promoCompact'

// 32 + 200 + 549 + (224 + 120 + 16) = 1141
const widths: TitleBarWidths = {
  titleBar: 1141,
  navigation: 200,
  reservedNavigation: 240,
  toolbar: 224,
  windowControls: 120,
  leading: 0,
}

test.each<[string, Partial<TitleBarWidths>, boolean, boolean]>([
  ['just fits', {}, false, false],
  ['lacks a pixel', { titleBar: 1140 }, false, true],
  ['is compact and just fits', {}, true, true],
  ['is compact and lacks a pixel of the allowance', { titleBar: 1164 }, true, true],
  ['is compact and has the allowance', { titleBar: 1165 }, true, false],
  ['keeps no more than the reserved width free', { titleBar: 1181, navigation: 900 }, false, false],
  ['reserves more on club pages', { navigation: 900, reservedNavigation: 460 }, false, true],
  ['holds the voice pill too', { titleBar: 1316, leading: 176 }, false, true],
])('a title bar that %s', (_, changes, wasCompact, compact) => {
  expect(isPromoCompact({ ...widths, ...changes }, wasCompact)).toBe(compact)
})
