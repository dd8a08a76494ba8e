/*
 * Draws emblems, gifts and flags from nothing but their names, and holds the helper that darkens
 * colours for the other drawers. The first word of a name selects the sign, while colours are
 * thrown from the whole name, so variants of one sign differ. The darkening reads three pairs of
 * hex digits and needs the long form: "#4a4596" by 0.5 gives "#25234b", but "#fff" would not work.
 */
import { giftColours } from '../gifts/colours'
import { circle, diceOf, glow, gradient, path, svg } from './draw'
import { glyphs } from './glyphs'

/**
 * "cat-12" gives the cat; a first word without a sign gives the star.
 */
const glyphOf = (name: string) => glyphs[name.split('-')[0] ?? ''] ?? glyphs.star ?? ''

/** Clubs, games and hobbies: a white sign on a deep gradient. */
export function emblem(name: string) {
  const dice = diceOf(name)
  const [light, deep] = dice.palette()
  // The light sits at x along the top and the ring at 96 - x along the bottom, so they balance: 20
  // puts the ring at 76.
  const x = 10 + dice.roll(76)
  return svg(
    96,
    96,
    gradient('ground', deep, shade(deep, 0.45)),
    gradient('sign', '#fff', light, true),
    glow('light', light, 0.9),
    '<rect width="96" height="96" fill="url(#ground)"/>',
    circle(x, 8, 52, 'fill="url(#light)"'),
    circle(96 - x, 104, 44, `fill="none" stroke="${light}" stroke-opacity=".25" stroke-width="10"`),
    `<g transform="translate(20.400 22) scale(1.150)">${path(glyphOf(name), 'fill="#000" opacity=".18" fill-rule="evenodd" transform="translate(0 2)"')}${path(glyphOf(name), 'fill="url(#sign)" fill-rule="evenodd"')}</g>`,
  )
}

/** Gifts: a coloured thing with a shine, on nothing. */
export function gift(name: string) {
  // Fixed colours win. The "gift " prefix gives the dice another seed than an emblem of the same
  // name has.
  const [light, deep] = giftColours[name] ?? diceOf(`gift ${name}`).palette()
  return svg(
    96,
    96,
    gradient('body', light, deep, true),
    glow('halo', deep, 0.55),
    circle(48, 50, 46, 'fill="url(#halo)"'),
    `<g transform="translate(12 10) scale(1.500)">${path(glyphOf(name), `fill="url(#body)" stroke="#fff" stroke-width="1.500" stroke-linejoin="round" fill-rule="evenodd"`)}</g>`,
    path(
      'M74 14l2.500 7.500L84 24l-7.500 2.500L74 34l-2.500-7.500L64 24l7.500-2.500z',
      'fill="#fff"',
    ),
    path(
      'M18 62l1.800 5.200L25 69l-5.200 1.800L18 76l-1.800-5.200L11 69l5.200-1.800z',
      'fill="#fff"',
    ),
  )
}

export function flag(name: string) {
  const dice = diceOf(name)
  const [light, deep] = dice.palette()
  // A white stripe over the deep colour leaves three bands, with a light disc in the middle.
  return svg(
    48,
    32,
    `<rect width="48" height="32" rx="4" fill="${deep}"/><rect y="10.500" width="48" height="11" fill="#fff"/>`,
    circle(24, 16, 7, `fill="${light}"`),
  )
}

/** The colour, darker by a share from 0 to 1. */
export const shade = (colour: string, share: number) =>
  `#${[1, 3, 5]
    .map((start) => Number.parseInt(colour.slice(start, start + 2), 16) * (1 - share))
    .map((value) => Math.round(value).toString(16).padStart(2, '0'))
    .join('')}`
