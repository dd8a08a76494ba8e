/*
 * Draws scenery and store cards as SVG, with dice made from the picture's name. A scene leaves the
 * drawing to a landscape, while a card lays out its own shapes in two colours from the dice.
 */
import { circle, diceOf, glow, gradient, path, svg } from './draw'
import { shade } from './emblems'
import { landscapeHeight, landscapes } from './landscapes'

/** Covers and photos: the kind of landscape is the name's first part, or left to chance. */
export function scene(name: string) {
  // The dice pick a landscape only if the first part of the name is no known kind.
  const dice = diceOf(name)
  const chosen = landscapes[name.split('-')[0] ?? '']
  const draw = chosen ?? dice.pick(Object.values(landscapes))
  return svg(960, landscapeHeight, ...draw({ width: 960, dice }))
}

/** The covers of store cards. */
export function card(name: string) {
  // The four curves below fade from an opacity of 0.3 to 0.12, in steps of 0.06.
  const [light, deep] = diceOf(name).palette()
  return svg(
    640,
    400,
    gradient('ground', deep, shade(deep, 0.6)),
    glow('light', light, 0.9),
    '<rect width="640" height="400" fill="url(#ground)"/>',
    circle(540, 40, 300, 'fill="url(#light)"'),
    ...[0, 1, 2, 3].map((line) =>
      path(
        `M-20 ${250 + line * 34}C160 ${150 + line * 30} 320 ${380 + line * 20} 660 ${190 + line * 40}`,
        `fill="none" stroke="#fff" stroke-opacity="${0.3 - line * 0.06}" stroke-width="2.500"`,
      ),
    ),
    '<rect x="40" y="44" width="62" height="46" rx="9" fill="#ffe9b0"/>',
    path(
      'M40 60h20M82 60h20M40 74h20M82 74h20M60 44v46M82 44v46',
      'stroke="#c79a45" stroke-width="2"',
    ),
  )
}
