/*
 * Paints wide landscapes as lists of SVG pieces, without the svg element around them, which the
 * caller adds. Each painter picks one set of colours, throws its positions, and returns the pieces
 * from back to front, so a later piece covers an earlier one. The helpers share the canvas's dice,
 * and even asking for a seed is a throw; a changed order or count of throws therefore alters what
 * follows in that landscape. Gradients have fixed ids such as "sky", "halo" and "water", so a
 * landscape may use the helper behind each of them only once.
 */
import { land, mist, pines, skyline, stars } from '@/scripts/pictures/scenery.mjs'
import { circle, type Dice, glow, path } from './draw'

/** All landscapes are as high as this, and as wide as they are asked to be. */
export const landscapeHeight = 540

interface Canvas {
  width: number
  dice: Dice
}

/**
 * Spreads the colours evenly from top to bottom and needs at least two, since one would divide by
 * zero. Repeating the last colour makes it arrive early: high, low, low reaches low halfway down
 * and holds it.
 */
const fade = (id: string, ...colours: string[]) => {
  const stops = colours.map(
    (colour, place) => `<stop offset="${place / (colours.length - 1)}" stop-color="${colour}"/>`,
  )
  return `<linearGradient id="${id}" x2="0" y2="1">${stops.join('')}</linearGradient>`
}
const box = (x: number, y: number, width: number, height: number, fill: string, rest = '') =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${fill}" ${rest}/>`
const group = (x: number, y: number, scale: number, ...body: string[]) =>
  `<g transform="translate(${x} ${y}) scale(${scale})">${body.join('')}</g>`
/**
 * The count may be a fraction, as in width / 38; Array.from drops the part after the point.
 */
const repeat = (count: number, draw: (place: number) => string) =>
  Array.from({ length: count }, (_, place) => draw(place)).join('')

const sky = ({ width }: Canvas, ...colours: string[]) =>
  fade('sky', ...colours) + box(0, 0, width, landscapeHeight, 'url(#sky)')
const starry = ({ width, dice }: Canvas, count: number) => stars(dice.seed(), width, 280, count)
/** The sun or the moon, with its light around it. */
const orb = (x: number, y: number, radius: number, colour: string, strength = 0.6) =>
  glow('halo', colour, strength) +
  circle(x, y, radius * 4.5, 'fill="url(#halo)"') +
  circle(x, y, radius, `fill="${colour}"`)

/** Land up to a line that waves `rise` px above its base. */
const hills = (
  { width, dice }: Canvas,
  base: number,
  rise: number,
  length: number,
  detail: number,
  colour: string,
) =>
  land(width, landscapeHeight, skyline(dice.seed(), { base, height: rise, length, detail }), colour)

function forest({ width, dice }: Canvas, base: number, height: number, colour: string) {
  // The same line goes to the trees and to the land, so the trees stand on its edge. The spacing
  // follows the height: trees of 140 get a gap of 39.2.
  const line = skyline(dice.seed(), { base, height: 50, length: 500, detail: 2 })
  const trees = { height, gap: height * 0.28, density: () => 0.8 }
  return pines(dice.seed(), width, line, trees, colour) + land(width, landscapeHeight, line, colour)
}

function water(
  { width, dice }: Canvas,
  top: number,
  light: [x: number, colour: string],
  ...colours: string[]
) {
  // The x should be that of the sun or moon above, so that its reflection lies beneath it.
  const [x, colour] = light
  const glitter = repeat(11, (row) => {
    // The strips shrink and fade with distance from the horizon: the first has a half width of 30
    // to 66, the last of 15 to 33, while the opacity falls from 0.75 to 0.15. Each is also shifted
    // by up to 19 to either side.
    const half = (60 - row * 3) * (0.5 + dice.roll(0.6))
    const middle = x + dice.roll(38) - 19
    return box(
      middle - half,
      top + 8 + row * 17,
      half * 2,
      4,
      colour,
      `rx="2" opacity="${0.75 - row * 0.06}"`,
    )
  })
  return (
    fade('water', ...colours) + box(0, top, width, landscapeHeight - top, 'url(#water)') + glitter
  )
}

function lake(canvas: Canvas) {
  const { width, dice } = canvas
  const [high, middle, low, far, near, dark] = dice.pick([
    ['#0b2431', '#20677a', '#8ccac4', '#3f8c99', '#1d5a6a', '#0a2731'],
    ['#1d1b45', '#5b4a94', '#f0a6b8', '#75609f', '#43386f', '#1b1738'],
    ['#14284f', '#4c74b8', '#f7cfa6', '#5f7fb5', '#34528a', '#12213f'],
  ])
  const x = width * (0.3 + dice.roll(0.4))
  // Both ranges of hills are filled down to the bottom edge, so the water must come after them to
  // cut them off at the shore, 378. The forest comes last, as it stands on the near bank.
  return [
    sky(canvas, high, middle, low, low),
    starry(canvas, 50),
    orb(x, 130, 40, '#fff3d0'),
    hills(canvas, 378, 150, 300, 4, far),
    mist(270, width, 108, 0.4),
    hills(canvas, 389, 80, 380, 3, near),
    water(canvas, 378, [x, '#fff0c8'], low, near, dark),
    forest(canvas, 545, 140, dark),
  ]
}

function sea(canvas: Canvas) {
  const { width, dice } = canvas
  const [high, middle, low, light, near, deep] = dice.pick([
    ['#40306f', '#d3587c', '#ffb46b', '#ffeebb', '#a8496f', '#2c2250'],
    ['#0f5e8c', '#53b7cf', '#ffe3ae', '#fffbe2', '#2b93b3', '#0c4566'],
    ['#2a1f58', '#8b4a9c', '#ff9aa2', '#ffe6cf', '#6c3f88', '#1f1745'],
  ])
  const x = width * (0.35 + dice.roll(0.3))
  // Drawn around the waterline at 0, 0: the hull reaches 20 below it and the taller sail 104
  // above.
  const sails = path('M-46 0h92l-18 20h-56zM-4-8v-96l-38 88zM4-8v-82l34 74z', `fill="${deep}"`)
  // The sun's disc ends at 308 + 70 = 378 and the water begins at 335, so the water, painted
  // later, hides its lowest 43 units and makes it set. The boat stands to one side of the
  // reflection, 270 to the left or 240 to the right. The streaks of cloud may begin up to 130
  // outside the left edge, so that some are cut by it.
  return [
    sky(canvas, high, middle, low, low),
    repeat(5, () =>
      box(
        dice.roll(width) - 130,
        65 + dice.roll(180),
        130 + dice.roll(270),
        6,
        light,
        'rx="3" opacity=".3"',
      ),
    ),
    orb(x, 308, 70, light),
    water(canvas, 335, [x, light], near, deep),
    group(x + dice.pick([-270, 240]), 367, 1, sails),
    hills(canvas, 567, 86, 480, 2, deep),
  ]
}

function city(canvas: Canvas) {
  const { width, dice } = canvas
  const [high, low, far, near, lamp] = dice.pick([
    ['#0d1238', '#5a3f9e', '#2c2c6b', '#12143a', '#ffd27a'],
    ['#07182b', '#2b6f8f', '#1b4360', '#0a1c30', '#8ff0ff'],
    ['#1b0f33', '#c04b83', '#55265f', '#1f1134', '#ffb3d4'],
  ])
  // A row of towers, one for each `wide` units with a gap of 4, rounded up so that the row reaches
  // the right edge.
  const towers = (fill: string, most: number, wide: number, lit: number) =>
    repeat(Math.ceil(width / wide), (place) => {
      // A tower rises between 35 and 100 percent of `most`, but its box is always `most` high;
      // what hangs below the bottom edge is cut off, so no tower ends in the air.
      const top = landscapeHeight - most * (0.35 + dice.roll(0.65))
      // With `lit` at 1 there are 40 places for windows, 4 across and 10 down, and about three in
      // ten are lit. The last column ends at 14 + 57 + 8 = 79, within a near tower's 88; a
      // narrower tower would need fewer columns. With 0 the far towers stay dark and throw nothing
      // for windows.
      const lamps = repeat(lit * 40, (lamps) => {
        const [column, row] = [lamps % 4, Math.floor(lamps / 4)]
        if (dice.roll(1) > 0.3) return ''
        return box(
          place * wide + 14 + column * 19,
          top + 20 + row * 25,
          8,
          11,
          lamp,
          `opacity="${0.4 + dice.roll(0.6)}"`,
        )
      })
      const mast = dice.roll(1) < 0.3 ? box(place * wide + wide / 2, top - 40, 2, 40, fill) : ''
      return mast + box(place * wide, top, wide - 4, most, fill) + lamps
    })
  return [
    sky(canvas, high, low),
    starry(canvas, 40),
    orb(width * (0.15 + dice.roll(0.7)), 135, 48, '#fff1d6', 0.4),
    towers(far, 360, 74, 0),
    towers(near, 270, 92, 1),
  ]
}

function peaks(canvas: Canvas) {
  const { width, dice } = canvas
  const [high, low, far, near, dark] = dice.pick([
    ['#3d6fb6', '#ffd9c0', '#8fa9d6', '#4c6ca8', '#1d3157'],
    ['#24406f', '#ffad8f', '#a881ad', '#5d5590', '#232449'],
    ['#1f7a8c', '#e6f4d8', '#86bdb9', '#3f8389', '#123f47'],
  ])
  // The origin is the middle of the foot, which stays at 475 while the scale moves the summit: to
  // 115 at scale 1 and to about 248 at 0.63. The dark side and the snow are laid over the same
  // outline, so a change to one shape must be followed in the others.
  const mountain = (x: number, scale: number, colour: string) =>
    group(
      x,
      475,
      scale,
      path('M-340 0-143-216-102-209 0-360 82-252 122-252 340 0z', `fill="${colour}"`),
      path('M0-360 82-252 122-252 340 0H68L14-223z', `fill="${dark}" opacity=".22"`),
      path('M0-360 82-252 34-270 14-223-24-274-54-238-68-259z', 'fill="#fff" opacity=".92"'),
    )
  const x = width * (0.35 + dice.roll(0.3))
  // The small mountains come first and the main one overlaps them. The mist's 297 and 178 add up
  // to the foot line, and the forests then cover the straight edge there.
  return [
    sky(canvas, high, low, low),
    orb(x + 227, 162, 38, '#fff6dc'),
    mountain(x - 297, 0.63, far),
    mountain(x + 324, 0.72, far),
    mountain(x, 1, near),
    mist(297, width, 178, 0.55),
    forest(canvas, 486, 54, near),
    forest(canvas, 540, 108, dark),
  ]
}

function clouds(canvas: Canvas) {
  const { width, dice } = canvas
  const [high, low, light, shade] = dice.pick([
    ['#5aa7e8', '#ffe9d6', '#ffffff', '#c9dcf5'],
    ['#7a6fd0', '#ffc3c9', '#fff3f2', '#c9a9dd'],
    ['#f08a7a', '#ffe3a8', '#fff8e6', '#f6bd9c'],
  ])
  // Circles stand 95 apart with a radius of at least 62, so neighbours overlap and leave no gap in
  // the crest. The extra one at the end covers the right edge, and the box fills what lies below.
  const bank = (top: number, fill: string) =>
    repeat(Math.ceil(width / 95) + 1, (place) =>
      circle(place * 95, top + dice.roll(32), 62 + dice.roll(48), `fill="${fill}"`),
    ) + box(0, top + 20, width, landscapeHeight, fill)
  // The top edge, shared by the rock and the grass. It ends inside a relative curve command, and
  // the text appended to it simply continues that command, so it must go on with relative curve
  // numbers; their leading minus also parts them from the 16 before.
  const ground = 'M-92 0c20-14 60-18 96-16 40 0 70 6 88 16'
  const island = [
    path(
      `${ground}-10 26-42 40-62 66-8 12-12 30-24 30s-16-24-30-34c-26-18-58-30-68-62z`,
      'fill="#7b6a8f"',
    ),
    path(`${ground}-30 14-150 18-184 0z`, 'fill="#6fc08e"'),
    path('M-14-10h34v-30h-34z', 'fill="#fff6ea"'),
    path('M-22-38 3-62l25 24z', 'fill="#e0665f"'),
    circle(-50, -24, 17, 'fill="#4fa577"') + circle(52, -20, 13, 'fill="#4fa577"'),
  ]
  const x = width * (0.25 + dice.roll(0.5))
  // The island stands mirrored to the sun, at width - x, between the first bank and the two in
  // front of it.
  return [
    sky(canvas, high, low),
    orb(x, 150, 46, '#fffbe9'),
    bank(421, shade),
    group(width - x, 248, 1.1, ...island),
    bank(486, light),
    bank(562, shade),
  ]
}

function aurora(canvas: Canvas) {
  const { width, dice } = canvas
  const lights = dice.pick([
    ['#5ef2b5', '#4ac3e8', '#9d7bff'],
    ['#7dffcb', '#c48bff', '#ff8fc7'],
  ])
  // Used directly by map, so `place` is the index: the three ribbons start at 86, 135 and 184, and
  // each has a gradient id of its own.
  const ribbon = (colour: string, place: number) => {
    const y = 86 + place * 49
    const bend = 54 + dice.roll(86)
    const [a, b, c] = [width * 0.3, width * 0.6, width + 20]
    // The upper edge runs from 20 units outside the left side to 20 outside the right; the lower
    // one drops 190 and comes back, closing the shape. The ends thus stay out of sight, and the
    // gradient fades the edges above and below.
    const upper = `M-20 ${y}C${a} ${y - bend} ${a} ${y + bend} ${b} ${y}S${c} ${y - bend} ${c} ${y}`
    const lower = `V${y + 190}C${c} ${y + 90} ${b + a / 2} ${y + 216} ${b} ${y + 172}S${a} ${y + 108}-20 ${y + 184}z`
    const ray = `<linearGradient id="ray${place}" x2="0" y2="1"><stop stop-color="${colour}" stop-opacity="0"/><stop offset=".5" stop-color="${colour}" stop-opacity=".62"/><stop offset="1" stop-color="${colour}" stop-opacity="0"/></linearGradient>`
    return ray + path(upper + lower, `fill="url(#ray${place})"`)
  }
  return [
    sky(canvas, '#07122b', '#123a5a', '#1d6173'),
    starry(canvas, 80),
    ...lights.map(ribbon),
    hills(canvas, 421, 119, 270, 4, '#5d8fb0'),
    hills(canvas, 464, 65, 432, 3, '#a9cfe0'),
    forest(canvas, 502, 81, '#123248'),
    hills(canvas, 551, 65, 540, 2, '#e4f3f8'),
  ]
}

function dunes(canvas: Canvas) {
  const { width, dice } = canvas
  const [high, low, ...sands] = dice.pick([
    ['#f08a5d', '#ffe0a3', '#eba06a', '#d9804f', '#b95f42', '#7d3b36'],
    ['#4d3b7c', '#ff9f80', '#c66b78', '#99507a', '#693a70', '#3a2552'],
  ])
  // From far to near the four dunes have bases of 389, 450, 511 and 572 and longer waves, 480 up
  // to 690; each covers the foot of the one before.
  return [
    sky(canvas, high, low, low),
    orb(width * (0.25 + dice.roll(0.5)), 184, 65, '#fff7df'),
    ...sands.map((sand, place) => hills(canvas, 389 + place * 61, 97, 480 + place * 70, 1, sand)),
  ]
}

function deep(canvas: Canvas) {
  const { width, dice } = canvas
  const [high, low, weed] = dice.pick([
    ['#57d3e3', '#0b3d78', '#08264f'],
    ['#6fe0c4', '#145a6e', '#0b3344'],
  ])
  const fish = path(
    'M-30 0c14-18 40-18 56 0-16 18-42 18-56 0zM-26 0l-18-12v24z',
    'fill="#fff" opacity=".8"',
  )
  // A shaft of light is 54 wide at the surface and 285 at the bottom. With 160 between them,
  // neighbours overlap further down, and their low opacity adds up there.
  return [
    sky(canvas, high, low),
    repeat(width / 160, (ray) =>
      path(
        `M${80 + ray * 160}-10h54l151 550H${ray * 160}z`,
        `fill="#fff" opacity="${0.05 + dice.roll(0.09)}"`,
      ),
    ),
    repeat(26, () =>
      circle(dice.roll(width), dice.roll(540), 1.5 + dice.roll(6), 'fill="#fff" opacity=".32"'),
    ),
    repeat(9, () =>
      group(width * (0.2 + dice.roll(0.6)), 119 + dice.roll(216), 0.3 + dice.roll(0.7), fish),
    ),
    hills(canvas, 529, 86, 324, 3, weed),
    repeat(26, () => {
      const [x, top] = [dice.roll(width), 335 + dice.roll(119)]
      const look = `fill="none" stroke="${weed}" stroke-width="${4 + dice.roll(8)}" stroke-linecap="round"`
      // Each weed is rooted at the bottom edge and bends 26 to the left, then 26 to the right,
      // before it ends straight above its root.
      return path(`M${x} 540C${x - 26} 497 ${x + 26} 459 ${x} ${top}`, look)
    }),
  ]
}

function planets(canvas: Canvas) {
  const { width, dice } = canvas
  const [high, low, ball, shadow, ring] = dice.pick([
    ['#0b0d2c', '#3b2a78', '#ffb06b', '#b2456e', '#ffe3b0'],
    ['#061524', '#14556b', '#7de8d0', '#1f6f92', '#d7fff3'],
    ['#160b2e', '#6b2a6e', '#a99bff', '#4a3aa8', '#ffd0f0'],
  ])
  const x = width * (0.32 + dice.roll(0.36))
  // Half of the ring: sweep 1 goes over the top and 0 along the bottom. The upper half is painted
  // before the ball and the lower half after it, which makes the ring pass behind the planet and
  // then in front.
  const half = (sweep: number) =>
    path(
      `M-228 0A228 55 0 0 ${sweep} 228 0`,
      `fill="none" stroke="${ring}" stroke-width="12" opacity=".85" transform="rotate(-16)"`,
    )
  // The cloud is mirrored to the planet, and the small moon goes to whichever side the planet is
  // not on.
  return [
    sky(canvas, high, low),
    starry(canvas, 130),
    glow('cloud', ball, 0.35),
    circle(width - x, 432, 324, 'fill="url(#cloud)"'),
    fade('ball', ball, shadow),
    group(x, 260, 1, half(1), circle(0, 0, 130, 'fill="url(#ball)"'), half(0)),
    circle(x < width / 2 ? width - 150 : 140, 119, 30, `fill="${ring}"`),
    hills(canvas, 572, 86, 324, 3, high),
  ]
}

function blossom(canvas: Canvas) {
  const { width, dice } = canvas
  const [high, low, far, ...petals] = dice.pick([
    ['#9fd3f2', '#fff0ee', '#a9c4de', '#ffe1ea', '#ffc2d6', '#ff9dbb'],
    ['#7768b8', '#ffd5cf', '#9b86c4', '#ffd9ec', '#ffb5d2', '#f27fb0'],
  ])
  const petal = () => `fill="${dice.pick(petals)}" opacity=".95"`
  // The tree stands on this side; the sun and the mountain take the other, 1 - side.
  const side = dice.pick([0.2, 0.8])
  const tree = [
    path(
      'M-14 518C-4 378-30 324-60 248l12-11c22 44 48 65 50 98 8-54 32-65 54-119l10 6c-16 70-52 113-48 296z',
      'fill="#5a4152"',
    ),
    repeat(90, () => {
      // The square root spreads the blossoms evenly over the disc; without it they would crowd in
      // the middle. The disc of 162 is then stretched by 1.35 and flattened by 0.72, giving a
      // crown about 219 to each side and 117 up and down.
      const [angle, out] = [dice.roll(Math.PI * 2), Math.sqrt(dice.roll(1)) * 162]
      return circle(
        Math.cos(angle) * out * 1.35,
        194 + Math.sin(angle) * out * 0.72,
        12 + dice.roll(21),
        petal(),
      )
    }),
  ]
  const mountain = [
    path('M-335 238-54 0H54l281 238z', `fill="${far}"`),
    path('M-54 0H54l49 41-38-6-27 26-38-22-32 20-32-24-38 8z', 'fill="#fff"'),
  ]
  return [
    sky(canvas, high, low, low),
    orb(width * (1 - side), 140, 43, '#fffdf2'),
    group(width * (1 - side), 194, 1, ...mountain),
    hills(canvas, 454, 32, 432, 2, '#8fc0a9'),
    hills(canvas, 529, 54, 540, 2, '#5f9a86'),
    group(width * side, 0, 1, ...tree),
    repeat(24, () => circle(dice.roll(width), 162 + dice.roll(351), 2 + dice.roll(4), petal())),
  ]
}

function neon(canvas: Canvas) {
  const { width, dice } = canvas
  const [high, low, top, foot, grid] = dice.pick([
    ['#12082e', '#7b1f7a', '#ffe27a', '#ff4f8b', '#ff6ad5'],
    ['#04122b', '#1b4b8f', '#b8fff0', '#3f8cff', '#5ce1ff'],
  ])
  const x = width / 2
  const line = `stroke="${grid}" stroke-width="2" opacity=".75"`
  // The sun keeps to the middle, and the floor from 356 down hides its lower part. The orb is
  // there for the halo; its disc is covered by the circle with the gradient. The stripes have the
  // colour the sky reaches at 270, so from there on they look like gaps in the sun. The floor's
  // rows move apart as they come nearer: the power of 1.8 puts the second near 361 and the fourth
  // near 396.
  return [
    sky(canvas, high, low, low),
    starry(canvas, 60),
    fade('sun', top, foot),
    orb(x, 276, 146, foot, 0.55),
    circle(x, 276, 146, 'fill="url(#sun)"'),
    repeat(5, (stripe) => box(x - 146, 266 + stripe * 25, 292, 4 + stripe * 2, low)),
    hills(canvas, 362, 49, 162, 2, high),
    box(0, 356, width, 184, high),
    repeat(8, (row) => path(`M0 ${356 + 184 * (row / 7) ** 1.8}H${width}`, line)),
    repeat(width / 38, (column) => {
      const out = column - Math.floor(width / 76)
      return path(`M${x + out * 38} 356L${x + out * 227} 540`, line)
    }),
  ]
}

function village(canvas: Canvas) {
  const { width, dice } = canvas
  const [high, low, snow, wall] = dice.pick([
    ['#16244d', '#6f86bd', '#c6d6ec', '#3a3358'],
    ['#2b1f4c', '#c98aa8', '#e9d7ea', '#4a2f4f'],
  ])
  const house = [
    path('M-34 0v-44h68V0zM18-62v-24h12v34z', `fill="${wall}"`),
    path('M-46-40 0-84l46 44z', 'fill="#fff"'),
    path('M-22-30h16v18h-16zM8-30h16v18H8z', 'fill="#ffd27a"'),
  ]
  // Houses are 139 apart and at most 92 * 1.1, about 101, wide, so they do not touch. The snow
  // comes last and falls in front of everything.
  return [
    sky(canvas, high, low),
    starry(canvas, 60),
    orb(width * (0.2 + dice.roll(0.6)), 119, 32, '#fff6da'),
    hills(canvas, 400, 108, 378, 3, low),
    forest(canvas, 421, 76, wall),
    hills(canvas, 464, 43, 486, 1, snow),
    repeat(width / 137, (place) =>
      group(67 + place * 139, 475 + dice.roll(27), 0.75 + dice.roll(0.35), ...house),
    ),
    hills(canvas, 551, 54, 432, 1, '#fff'),
    repeat(70, () =>
      circle(dice.roll(width), dice.roll(540), 1 + dice.roll(3.4), 'fill="#fff" opacity=".8"'),
    ),
  ]
}

/**
 * The keys are the function names and also the first words of banner names, so renaming a function
 * here breaks the banners that use it.
 */
export const landscapes: Record<string, (canvas: Canvas) => string[]> = {
  aurora,
  blossom,
  city,
  clouds,
  deep,
  dunes,
  lake,
  neon,
  peaks,
  planets,
  sea,
  village,
}
