/*
 * Draws badges whose number decides their metal. Each drawer splits the name into a size or kind
 * and a number, turns the number into a step, and builds gradients from the pair of colours that
 * metalAt returns. Numbers on the badges go through write, which draws them as lines, so these
 * pictures need no font.
 */
import { circle, glow, gradient, path, svg } from './draw'
import { shade } from './emblems'
import { glyphs, write } from './glyphs'

/** From bronze upward, light and deep. */
const metals = [
  ['#f0c9a8', '#a8683f'],
  ['#eef3fa', '#8d9bb3'],
  ['#ffe9a8', '#d9952b'],
  ['#c9f5ee', '#2b9c92'],
  ['#c4e0ff', '#3b74e0'],
  ['#e0cdff', '#7a4be0'],
  ['#ffc9dc', '#e0407a'],
  ['#ffd9b0', '#e0452b'],
] as const

/**
 * Steps count from 1 and are held within the list: 0 gives the first metal and 12 the eighth. Text
 * that is not a number becomes NaN, which passes through the limits, finds no entry and falls back
 * to the first.
 */
const metalAt = (step: number) =>
  metals[Math.min(Math.max(step, 1), metals.length) - 1] ?? metals[0]

/** "small-4" is a tag with the number, "big-4" a plate that the client writes on. */
export function vip(name: string) {
  const [size, step = '1'] = name.split('-')
  // The step is limited only for the colours; the tag writes it as it came, so "small-12" reads
  // V12 in the last metal.
  const [light, deep] = metalAt(Number(step))
  if (size === 'small') {
    return svg(
      108,
      48,
      gradient('metal', light, deep),
      `<rect x="1.500" y="1.500" width="105" height="45" rx="22.500" fill="url(#metal)" stroke="${light}" stroke-width="3"/>`,
      `<g transform="translate(8 8) scale(.680)">${path(glyphs.gem ?? '', 'fill="#fff"')}${path('M6 20h36M18 20l6 20 6-20', `fill="none" stroke="${deep}" stroke-opacity=".5" stroke-width="2"`)}</g>`,
      write(`V${step}`, 72, 24, 24),
    )
  }
  return svg(
    480,
    128,
    gradient('plate', shade(deep, 0.35), shade(deep, 0.75)),
    gradient('metal', light, deep),
    glow('light', light, 0.6),
    `<rect x="1.500" y="1.500" width="477" height="125" rx="20" fill="url(#plate)" stroke="${light}" stroke-opacity=".45" stroke-width="3"/>`,
    circle(400, 56, 110, 'fill="url(#light)"'),
    `<g transform="translate(340 4) scale(2.500)">${path(glyphs.gem ?? '', 'fill="url(#metal)"')}${path('M14 10l4 10 6-10 6 10 4-10M6 20h36M18 20l6 20 6-20', 'fill="none" stroke="#fff" stroke-opacity=".6" stroke-width="1"')}</g>`,
  )
}

/** Honour levels: "Small_12" is a tag for names, "Big_12" a medal. */
export function level(name: string) {
  const [size, level = '1'] = name.split('_')
  // Ten levels share a metal: 1 to 10 give step 1, 12 gives ceil(1.2) = 2, and from 71 on it stays
  // at the eighth.
  const [light, deep] = metalAt(Math.ceil(Number(level) / 10))
  if (size === 'Small') {
    return svg(
      96,
      40,
      gradient('metal', light, deep),
      `<rect x="14" y="5" width="80" height="30" rx="15" fill="${shade(deep, 0.3)}"/>`,
      `<g transform="scale(.833)">${path(glyphs.shield ?? '', 'fill="url(#metal)" stroke="#fff" stroke-width="2"')}${path('M24 13l3 7 7 .700-5 5 1.500 7L24 29l-6.500 3.700 1.500-7-5-5 7-.700z', 'fill="#fff"')}</g>`,
      write(level, 65, 20, 17),
    )
  }
  // Reached by any size other than "Small", not just "Big".
  return svg(
    160,
    160,
    gradient('metal', light, deep),
    glow('halo', light, 0.6),
    circle(80, 80, 80, 'fill="url(#halo)"'),
    path(
      'M80 14l57 33v66l-57 33-57-33V47z',
      `fill="url(#metal)" stroke="#fff" stroke-width="4" stroke-linejoin="round"`,
    ),
    path('M80 32l41 24v48l-41 24-41-24V56z', `fill="${shade(deep, 0.35)}"`),
    write(level, 80, 80, 42),
  )
}

/** Places on a rank board, "KIND-PLACE". */
export function title(name: string) {
  const place = name.split('-')[1] ?? '1'
  // Names that start with "talent" get the seventh metal, a pink; other boards get the third,
  // gold. The place changes only the number.
  const [light, deep] = metalAt(name.startsWith('talent') ? 7 : 3)
  return svg(
    84,
    40,
    gradient('metal', light, deep),
    '<rect x="1" y="3" width="82" height="34" rx="17" fill="url(#metal)" stroke="#fff" stroke-opacity=".7" stroke-width="2"/>',
    `<g transform="translate(10 3) scale(.7)">${path(glyphs.crown ?? '', 'fill="#fff"')}</g>`,
    write(place, 58, 20, 17),
  )
}
