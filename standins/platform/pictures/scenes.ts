import { circle, diceOf, glow, gradient, path, svg } from './draw'
import { shade } from './emblems'

const width = 960
const height = 540

/** Covers and photos: hills under an evening sky, over calm water. */
export function scene(name: string) {
  const dice = diceOf(name)
  const [light, deep] = dice.palette()
  const moonX = 200 + dice.roll(560)
  const moonY = 110 + dice.roll(110)
  const stars = Array.from({ length: 36 }, () =>
    circle(
      dice.roll(width),
      dice.roll(260),
      0.8 + dice.roll(1.6),
      `fill="#fff" opacity="${(0.3 + dice.roll(0.6)).toFixed(2)}"`,
    ),
  )
  const hills = [0.3, 0.5, 0.68].map((dark, depth) =>
    path(hill(dice.roll, 270 + depth * 55), `fill="${shade(deep, dark)}"`),
  )
  return svg(
    width,
    height,
    `<linearGradient id="sky" x2="0" y2="1"><stop stop-color="${shade(deep, 0.62)}"/><stop offset=".450" stop-color="${deep}"/><stop offset=".750" stop-color="${light}"/></linearGradient>`,
    gradient('water', shade(deep, 0.45), shade(deep, 0.75), true),
    glow('light', '#fff6e0', 0.75),
    `<rect width="${width}" height="${height}" fill="url(#sky)"/>`,
    ...stars,
    circle(moonX, moonY, 170, 'fill="url(#light)"'),
    circle(moonX, moonY, 38, 'fill="#fffaf0"'),
    ...hills,
    `<rect y="420" width="${width}" height="120" fill="url(#water)"/>`,
    ...[0, 1, 2, 3, 4].map(
      (row) =>
        `<rect x="${moonX - 50 + row * 7 - dice.roll(14)}" y="${432 + row * 17}" width="${100 - row * 14}" height="4" rx="2" fill="#fffaf0" opacity="${0.5 - row * 0.08}"/>`,
    ),
  )
}

function hill(roll: (limit: number) => number, top: number) {
  let line = `M0 ${top + roll(60)}`
  const step = width / 6
  for (let x = 0; x < width; x += step) {
    line += `Q${x + step / 2} ${top - 70 + roll(150)} ${x + step} ${top + roll(50)}`
  }
  return `${line}V${height}H0z`
}

/** The covers of store cards. */
export function card(name: string) {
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
