import { expect, test } from 'vitest'
import { normalizeCssColor } from './cssColor'

test.each([
  ['a1c', '#aa11cc'],
  ['#a1c', '#aa11cc'],
  [' White ', '#FFFFFF'],
  ['BLACK', '#000000'],
  ['12ab34CD', '#12ab34CD'],
  ['#12ab34', '#12ab34'],
  ['rgb(1, 20 ,300)', '#0114FF'],
  ['RGBA( 0,0,0 , .5 )', '#00000080'],
  ['rgb(0,0,0,7)', '#000000FF'],
  ['rgba(0,0,0,1.2.3)', undefined],
  ['rgb(1,2,3);x', undefined],
  ['#12ab3', undefined],
  ['red', undefined],
  ['  ', undefined],
])('the colour %o becomes %o', (text, colour) => expect(normalizeCssColor(text)).toBe(colour))
