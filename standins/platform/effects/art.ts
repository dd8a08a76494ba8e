/*
 * Composes the pictures that effects are made of, as SVG put together from text. Each picture
 * gives `svg` a width, a height and its parts; parts are painted in the order given, so a later
 * one covers an earlier one. Gradients, clip paths and masks are declared among the parts and used
 * through their ids. Ids such as "body" and "light" return with other colours in other pictures,
 * so two pictures inlined in one document would clash.
 */
import { circle, diceOf, path, svg } from '../pictures/draw'
import { shade } from '../pictures/emblems'
import { glyphs } from '../pictures/glyphs'
import { softGlow } from './lights'

/**
 * Makes a gradient that runs from top to bottom, where SVG's default runs from left to right. The
 * stops are spread evenly: three colours stand at 0, 0.5 and 1. At least two are needed, since one
 * alone would divide 0 by 0. The gradient spans the box of whatever shape uses it, so a small
 * shape shows all the colours too.
 */
const upright = (id: string, ...colours: string[]) =>
  `<linearGradient id="${id}" x2="0" y2="1">${colours
    .map(
      (colour, place) => `<stop offset="${place / (colours.length - 1)}" stop-color="${colour}"/>`,
    )
    .join('')}</linearGradient>`

/** A sign as a thing of sugar: round light above, its own colour below. */
export function sweet(sign: string, light: string, deep: string) {
  // An unknown sign becomes a star. The same outline then serves as clip path, shadow and body, so
  // the three fit each other whatever the sign.
  const line = glyphs[sign] ?? glyphs.star ?? ''
  // The glyph's grid of 48 units grows by 4.5 to 216, which leaves a margin of 12 on each side of
  // the 240. The yellow circle is painted first and shows through holes in the sign, which the
  // even-odd rule leaves open. The shine comes last and is clipped to the outline, or its ellipse
  // would spill over the background.
  return svg(
    240,
    240,
    upright('body', light, deep),
    upright('shine', '#ffffffcc', '#ffffff00'),
    `<clipPath id="edge">${path(line, 'clip-rule="evenodd"')}</clipPath>`,
    '<g transform="translate(12 12) scale(4.500)">',
    // A flower is open in the middle.
    circle(24, 25, 8, 'fill="#ffe08a"'),
    path(
      line,
      `transform="translate(0 1.500)" fill="${shade(deep, 0.5)}" opacity=".35" fill-rule="evenodd"`,
    ),
    path(
      line,
      'fill="url(#body)" stroke="#fff" stroke-width="1.600" stroke-linejoin="round" fill-rule="evenodd"',
    ),
    '<g clip-path="url(#edge)"><ellipse cx="20" cy="11" rx="20" ry="11" fill="url(#shine)"/></g>',
    '</g>',
  )
}

/**
 * Puts the middle of the glyph, (24, 24) on its grid, at (x, y). For (92, 250) at size 0.9 the
 * shift is 70.4 and 228.4, and 24 * 0.9 = 21.6 makes up the rest. Strokes in `rest` are scaled as
 * well: a width of 2 at size 0.5 is painted as 1.
 */
const starAt = (x: number, y: number, size: number, rest: string) =>
  `<g transform="translate(${x - 24 * size} ${y - 24 * size}) scale(${size})">${path(glyphs.star ?? '', rest)}</g>`

/** Folded stars in a glass bottle that holds a night. */
export const bottle = () =>
  svg(
    260,
    360,
    upright('night', '#8f7bff', '#3c2fa0', '#1b1550'),
    upright('gold', '#fff3c4', '#f2b544'),
    softGlow('light', '#ffe6a0', 0.9),
    '<linearGradient id="glass" x2="1" y2="1"><stop stop-color="#fff" stop-opacity=".55"/><stop offset=".5" stop-color="#bfe4ff" stop-opacity=".12"/><stop offset="1" stop-color="#d9c8ff" stop-opacity=".5"/></linearGradient>',
    `<clipPath id="inside">${path(bottleLine, '')}</clipPath>`,
    '<g clip-path="url(#inside)">',
    path('M0 190c46-26 84 20 130 0s84-22 130 0v170H0z', 'fill="url(#night)"'),
    path(
      'M0 190c46-26 84 20 130 0s84-22 130 0v10c-46-22-84 20-130 2S46 176 0 200z',
      'fill="#c9bfff"',
    ),
    circle(130, 262, 96, 'fill="url(#light)" opacity=".7"'),
    ...[
      [92, 250, 0.9],
      [150, 232, 1.1],
      [124, 296, 1.2],
      [178, 284, 0.8],
      [76, 296, 0.6],
      [146, 178, 0.5],
      [104, 206, 0.6],
    ].map(([x = 0, y = 0, size = 1]) =>
      starAt(
        x,
        y,
        size,
        'fill="url(#gold)" stroke="#fff" stroke-width="2" stroke-linejoin="round"',
      ),
    ),
    '</g>',
    path(bottleLine, 'fill="url(#glass)" stroke="#fff" stroke-width="6" stroke-linejoin="round"'),
    path(
      'M62 232c-10 40 4 72 26 88',
      'fill="none" stroke="#fff" stroke-width="9" stroke-linecap="round" opacity=".75"',
    ),
    '<rect x="94" y="58" width="72" height="16" rx="8" fill="#fff" opacity=".9"/>',
    path('M130 98c-14-20-46-18-44 0s32 12 44 4c12 8 42 14 44-4s-30-20-44 0z', 'fill="#ff8fb3"'),
    path('M126 100l-20 36 14-4 8 12 4-42zM134 100l20 36-14-4-8 12-4-42z', 'fill="#ff6f9e"'),
    circle(130, 100, 9, 'fill="#ffd3e2"'),
  )

/**
 * Serves both as the clip path for the contents and as the glass, so the night ends exactly where
 * the bottle does. The body reaches from x 32 to 228, even about the middle at 130. Being a
 * constant declared below `bottle`, it can be read only once the module has loaded, so `bottle`
 * must not be called before that.
 */
const bottleLine = 'M102 70h56v44c0 16 70 48 70 132a98 98 0 0 1-196 0c0-84 70-116 70-132z'

/** The young moon lies on its back and sails. */
export const moonBoat = () =>
  svg(
    420,
    380,
    upright('hull', '#fffbe8', '#ffdf8d', '#e79a3c'),
    '<linearGradient id="sail" x2="1" y2="1"><stop stop-color="#fff"/><stop offset="1" stop-color="#a9b8ff"/></linearGradient>',
    softGlow('light', '#fff0b8', 0.95),
    path('M206 34h8v222h-8z', 'fill="#b97a3c"'),
    path('M222 44c78 34 118 104 116 186-38 12-78 14-116 8z', 'fill="url(#sail)"'),
    path('M198 76c-56 32-86 88-86 150 28 10 58 12 86 8z', 'fill="url(#sail)" opacity=".85"'),
    path(
      'M222 104c44 14 80 44 98 84M222 160c38 6 74 22 106 46',
      'fill="none" stroke="#fff" stroke-width="3" opacity=".7"',
    ),
    starAt(282, 172, 0.9, 'fill="#ffd978"'),
    path('M210 30l44 12-44 16z', 'fill="#ff8fb3"'),
    path('M14 212c70 58 322 58 392 0-18 96-102 150-196 150S32 308 14 212z', 'fill="url(#hull)"'),
    path(
      'M14 212c70 58 322 58 392 0-4 20-10 36-18 50-86 44-270 44-356 0-8-14-14-30-18-50z',
      'fill="#fff" opacity=".45"',
    ),
    circle(120, 312, 12, 'fill="#e9a94c" opacity=".45"'),
    circle(176, 334, 8, 'fill="#e9a94c" opacity=".45"'),
    circle(276, 318, 15, 'fill="#e9a94c" opacity=".4"'),
    circle(368, 196, 50, 'fill="url(#light)"'),
    circle(368, 196, 11, 'fill="#fffbe0"'),
  )

/** Water that ends nowhere: its edges are gone before the picture is. */
export function water(colour: string, seed: string) {
  const dice = diceOf(seed)
  const glints = Array.from({ length: 26 }, () => {
    // Rolls of 540, 55 and 35 give a glint that starts at (640, 89) and is 55 long.
    const [x, y, length] = [100 + dice.roll(1080), 34 + dice.roll(110), 20 + dice.roll(70)]
    return path(
      `M${x} ${y}h${length}`,
      `stroke="#fff" stroke-width="${1.5 + dice.roll(2)}" stroke-linecap="round" opacity="${0.2 + dice.roll(0.5)}"`,
    )
  })
  // In the mask white shows and black hides, so the water has its full strength between 22% and
  // 78% of the width, about x 282 to 998, and fades out on both sides. Downwards the "depth"
  // gradient does the same. The glints are inside the masked group, since they would otherwise
  // shine on where the water has gone. Eight half waves of 160 make up the width of 1280.
  return svg(
    1280,
    220,
    '<linearGradient id="sides"><stop stop-color="#000"/><stop offset=".22" stop-color="#fff"/><stop offset=".78" stop-color="#fff"/><stop offset="1" stop-color="#000"/></linearGradient>',
    `<linearGradient id="depth" x2="0" y2="1"><stop stop-color="${colour}" stop-opacity=".9"/><stop offset="1" stop-color="${colour}" stop-opacity="0"/></linearGradient>`,
    '<mask id="shore"><rect width="1280" height="220" fill="url(#sides)"/></mask>',
    '<g mask="url(#shore)">',
    path(
      'M0 26c54-22 106-22 160 0s106 22 160 0 106-22 160 0 106 22 160 0 106-22 160 0 106 22 160 0 106-22 160 0 106 22 160 0v194H0z',
      'fill="url(#depth)"',
    ),
    ...glints,
    '</g>',
  )
}

/**
 * The halo fills the canvas from edge to edge, while the disc is only 168 of the 360 wide. Whoever
 * sizes the moon by its disc has to reckon with that. The three spots lie wholly inside the disc,
 * so they need no clipping.
 */
export const moon = () =>
  svg(
    360,
    360,
    softGlow('light', '#ffeeb8', 0.75),
    upright('face', '#fffdf2', '#ffe2a0'),
    circle(180, 180, 180, 'fill="url(#light)"'),
    circle(180, 180, 84, 'fill="url(#face)"'),
    circle(150, 156, 16, 'fill="#f3cf88" opacity=".45"'),
    circle(208, 190, 22, 'fill="#f3cf88" opacity=".4"'),
    circle(164, 214, 10, 'fill="#f3cf88" opacity=".45"'),
  )

/** Its foot may end in the air. */
export const cloud = (foot = 1) =>
  svg(
    560,
    260,
    `<linearGradient id="body" x2="0" y2="1"><stop stop-color="#fff"/><stop offset=".5" stop-color="#dcd6ff"/><stop offset="1" stop-color="#b3abf2" stop-opacity="${foot}"/></linearGradient>`,
    path(
      'M96 244a74 74 0 0 1-8-147 92 92 0 0 1 150-48 104 104 0 0 1 176 30 84 84 0 0 1 58 165z',
      'fill="url(#body)"',
    ),
    path(
      'M88 132a74 74 0 0 1 60-38M236 76a104 104 0 0 1 100-24',
      'fill="none" stroke="#fff" stroke-width="10" stroke-linecap="round" opacity=".8"',
    ),
  )

/**
 * Built from two helpers that return markup, and painted from back to front. The parts stand even
 * about x 320, so moving one on the left calls for moving its twin.
 */
export function castle() {
  // Hides the global `window` within this function. `x` is the middle and `y` the line where the
  // arch begins, not the top: at (320, 268) and size 1.6 it reaches from x 305.6 to 334.4 and from
  // y 250.4 down to 300.
  const window = (x: number, y: number, size = 1) =>
    path(
      `M${x - 9 * size} ${y}a${9 * size} ${11 * size} 0 0 1 ${18 * size} 0v${20 * size}h${-18 * size}z`,
      'fill="url(#lamp)"',
    )
  // `top` is where the wall begins and `roof` the height above it. The wall runs down to y 520
  // whatever its top, so towers of different heights share one foot.
  const tower = (x: number, top: number, width: number, roof: number) => {
    // `middle` is a height, that of the roof's tip. For the tallest tower it is 164 - 128 = 36,
    // and the flagpole's 34 more end at y 2, so a higher tower would be cut off by the canvas.
    const [left, right, middle] = [x - width / 2, x + width / 2, top - roof]
    // The shaded band starts at 18% of the width right of the middle and is 32% wide, so it ends
    // at the wall's right edge. The roof hangs over by 12 on both sides and reaches 4 below the
    // wall's top, which leaves no gap between them.
    return [
      `<rect x="${left}" y="${top}" width="${width}" height="${520 - top}" fill="url(#wall)"/>`,
      `<rect x="${x + width * 0.18}" y="${top}" width="${width * 0.32}" height="${520 - top}" fill="#8c7fd6" opacity=".28"/>`,
      path(
        `M${left - 12} ${top + 4}Q${x - width * 0.18} ${top - roof * 0.45} ${x} ${middle}Q${x + width * 0.18} ${top - roof * 0.45} ${right + 12} ${top + 4}z`,
        'fill="url(#roof)"',
      ),
      path(`M${x} ${middle}v-34`, 'stroke="#ffe7a8" stroke-width="4"'),
      path(`M${x} ${middle - 34}l34 10-34 11z`, 'fill="#ff8fb3"'),
      window(x, top + 40, width / 60),
    ].join('')
  }
  // The side towers come before the broad wall, which covers their lower parts; the middle tower
  // comes after it and stands in front. The battlements leave a gap of 136 from x 252 to 388, and
  // the middle tower, 118 wide, fits into it from 261 to 379. A wider one would cover the teeth
  // beside it.
  return svg(
    640,
    540,
    upright('wall', '#ffffff', '#e6deff', '#bfb2f2'),
    upright('roof', '#a58bff', '#5a3fd0'),
    upright('lamp', '#fff6cf', '#ffc45c'),
    softGlow('light', '#ffe6a0', 0.9),
    circle(320, 300, 260, 'fill="url(#light)" opacity=".8"'),
    tower(150, 250, 74, 110),
    tower(490, 250, 74, 110),
    tower(236, 180, 84, 130),
    tower(404, 180, 84, 130),
    '<rect x="120" y="350" width="400" height="180" fill="url(#wall)"/>',
    path(
      'M120 350v-22h28v22h24v-22h28v22h24v-22h28v22h136v-22h28v22h24v-22h28v22h24v-22h28v22z',
      'fill="#f4efff"',
    ),
    tower(320, 164, 118, 128),
    window(320, 268, 1.6),
    window(178, 410),
    window(236, 410),
    window(404, 410),
    window(462, 410),
    path('M276 530v-74a44 48 0 0 1 88 0v74z', 'fill="#5a3fd0"'),
    path('M288 530v-72a32 36 0 0 1 64 0v72z', 'fill="url(#lamp)"'),
  )
}

/**
 * Returns two circles as one piece of markup, with a hub a third as wide as the wheel. The rim's
 * stroke lies half outside, so a wheel reaches 3 beyond its radius.
 */
const wheel = (x: number, y: number, radius: number) =>
  circle(x, y, radius, 'fill="#20325e" stroke="#ffd978" stroke-width="6"') +
  circle(x, y, radius / 3, 'fill="#ffd978"')

/**
 * Shared by engine and wagon, so that both keep the same colours. It is built while the module
 * loads and therefore has to stay below `upright`.
 */
const trainFills = [
  upright('body', '#6f9dff', '#3557c9', '#1d2f7e'),
  upright('gold', '#fff3c4', '#f2b544'),
  upright('lamp', '#fffbe0', '#ffd070'),
  softGlow('light', '#fff3c0', 0.95),
].join('')

/**
 * Faces right, with the lamp in front and the cab behind. The boiler starts at x 150 and the cab
 * ends at 162, an overlap that hides the seam. The big wheel and the small ones have different
 * middles but stand on one line: 206 + 34 and 214 + 26 are both 240. The golden beam covers the
 * lower edge of body and cab, and the wheels are painted over it.
 */
export const engine = () =>
  svg(
    460,
    260,
    trainFills,
    path('M150 96h190c48 0 76 30 76 66v22H150z', 'fill="url(#body)"'),
    path('M150 116h204c30 0 48 10 58 26H150z', 'fill="#fff" opacity=".25"'),
    path('M34 40h128v144H34z', 'fill="url(#body)"'),
    path('M20 28h156a8 8 0 0 1 8 8v10H12V36a8 8 0 0 1 8-8z', 'fill="url(#gold)"'),
    '<rect x="58" y="64" width="80" height="58" rx="10" fill="url(#lamp)"/>',
    path('M292 96V56h-14l8-28h52l8 28h-14v40z', 'fill="url(#gold)"'),
    path('M212 96a20 20 0 0 1 40 0z', 'fill="url(#gold)"'),
    '<rect x="26" y="180" width="398" height="14" rx="7" fill="url(#gold)"/>',
    path('M400 194h28l26 34h-66z', 'fill="url(#gold)"'),
    wheel(88, 206, 34),
    wheel(196, 214, 26),
    wheel(264, 214, 26),
    wheel(332, 214, 26),
    circle(414, 142, 44, 'fill="url(#light)"'),
    circle(414, 142, 14, 'fill="#fffbe0"'),
    starAt(236, 148, 0.8, 'fill="url(#gold)"'),
  )

/**
 * Has the height of the engine and its beam at the same y of 180, so the two line up when placed
 * at one height and scale. The windows are 62 wide at steps of 78, which leaves 16 between them.
 * The wheels stand even about the middle at 190, so the wagon looks balanced from either end.
 */
export const wagon = () =>
  svg(
    380,
    260,
    trainFills,
    path('M16 52a20 20 0 0 1 20-20h308a20 20 0 0 1 20 20v132H16z', 'fill="url(#body)"'),
    path('M10 40a14 14 0 0 1 14-14h332a14 14 0 0 1 14 14v10H10z', 'fill="url(#gold)"'),
    ...[40, 118, 196, 274].map(
      (x) => `<rect x="${x}" y="70" width="62" height="60" rx="12" fill="url(#lamp)"/>`,
    ),
    '<rect x="8" y="180" width="364" height="14" rx="7" fill="url(#gold)"/>',
    '<rect x="16" y="146" width="348" height="5" fill="#ffe7a8" opacity=".7"/>',
    ...[74, 138, 242, 306].map((x) => wheel(x, 214, 24)),
  )

/** A band of stars that fades towards its ends. */
export function galaxy() {
  const dice = diceOf('galaxy')
  const dust = Array.from({ length: 420 }, () => {
    const x = dice.roll(1280)
    // Adding three rolls gathers the stars along the middle of the band, as only three high or
    // three low ones together lead far away. Rolls of 0.5 each give 0; 0.9, 0.8 and 0.7 give 0.9 *
    // 190 = 171.
    const spread = (dice.roll(1) + dice.roll(1) + dice.roll(1) - 1.5) * 190
    const colour = dice.pick(['#fff', '#ffe7a8', '#bcd2ff', '#ffc6e4'])
    // The sine is 0 at both ends and 1 in the middle, so the band fades without a mask. With a
    // roll of 0.35 a star has 0.65 at x 640 and about 0.46 at x 320.
    const strength = Math.sin((Math.PI * x) / 1280) * (0.3 + dice.roll(0.7))
    // The fourth power keeps big stars rare: a roll of 0.5 gives a radius of 1.05, one of 0.9
    // about 3.4.
    return circle(
      x,
      200 + spread,
      0.8 + dice.roll(1) ** 4 * 4,
      `fill="${colour}" opacity="${strength}"`,
    )
  })
  // The three clouds of light lie under the dust and overlap, so their colours mix. Each ellipse
  // stays within the canvas, from x 0 at the left to 1260 at the right, so none is cut off in a
  // straight line.
  return svg(
    1280,
    400,
    softGlow('violet', '#8d7bff', 0.75),
    softGlow('blue', '#4fb3ff', 0.6),
    softGlow('rose', '#ff8fd0', 0.5),
    '<ellipse cx="420" cy="210" rx="420" ry="120" fill="url(#violet)"/>',
    '<ellipse cx="820" cy="190" rx="440" ry="110" fill="url(#blue)"/>',
    '<ellipse cx="640" cy="205" rx="360" ry="70" fill="url(#rose)"/>',
    ...dust,
  )
}

/**
 * Swims to the right. The tail is painted first, so the body covers its root, and the fin comes
 * after the belly to lie on top of it. Tail and body share a gradient, but each runs through all
 * its colours, as the gradient spans the box of each shape. The defaults in the star rows only
 * satisfy the type checker, since the rows are complete.
 */
export const whale = () =>
  svg(
    520,
    300,
    upright('back', '#8fd0ff', '#4a7df0', '#2b3fae'),
    upright('belly', '#ffffff', '#cfe0ff'),
    path(
      'M60 96C40 60 8 56 4 30c30-6 54 4 66 26 10-24 36-38 64-34-2 30-30 44-44 76z',
      'fill="url(#back)"',
    ),
    path(
      'M62 92c36 66 90 70 150 44C300 96 420 84 474 140c40 42 30 96-28 120-96 38-252 24-330-44C82 186 62 140 62 92z',
      'fill="url(#back)"',
    ),
    path(
      'M124 222c78 62 226 74 322 38 40-16 56-46 50-74-70 44-230 70-372 36z',
      'fill="url(#belly)"',
    ),
    path(
      'M190 244c70 20 150 24 226 6M236 262c48 10 100 10 152 0',
      'fill="none" stroke="#9fb6ee" stroke-width="5" stroke-linecap="round"',
    ),
    path('M300 208c10 48-12 76-58 84 0-40 12-68 34-88z', 'fill="#3a58cc"'),
    circle(420, 168, 11, 'fill="#16225f"'),
    circle(424, 164, 4, 'fill="#fff"'),
    circle(398, 192, 12, 'fill="#ff9fc4" opacity=".55"'),
    path(
      'M250 132c60-26 130-28 176-4',
      'fill="none" stroke="#fff" stroke-width="9" stroke-linecap="round" opacity=".5"',
    ),
    ...[
      [170, 170, 0.34],
      [226, 158, 0.24],
      [290, 146, 0.4],
      [350, 140, 0.22],
    ].map(([x = 0, y = 0, size = 1]) => starAt(x, y, size, 'fill="#ffe9a8"')),
  )

/**
 * Painted from the inside out: the hull, from y 96 to 204, hides both the foot of the dome at 126
 * and the top of the beam at 190. Put earlier, it would leave their straight edges in sight. The
 * beam loses its colour towards its foot and so has no visible end.
 */
export const saucer = () =>
  svg(
    460,
    300,
    upright('hull', '#ffffff', '#b9c6ff', '#5c63d8'),
    upright('rim', '#ffd978', '#ff8fb3'),
    '<linearGradient id="dome" x2="1" y2="1"><stop stop-color="#e8fbff" stop-opacity=".95"/><stop offset="1" stop-color="#6fd3ff" stop-opacity=".55"/></linearGradient>',
    '<linearGradient id="beam" x2="0" y2="1"><stop stop-color="#ffe9a8" stop-opacity=".75"/><stop offset="1" stop-color="#ffe9a8" stop-opacity="0"/></linearGradient>',
    softGlow('light', '#fff6cf', 0.95),
    path('M180 190h100l60 106H120z', 'fill="url(#beam)"'),
    path('M124 126a106 100 0 0 1 212 0z', 'fill="url(#dome)" stroke="#fff" stroke-width="5"'),
    starAt(230, 84, 1.5, 'fill="#ffd978" stroke="#fff" stroke-width="2" stroke-linejoin="round"'),
    '<ellipse cx="230" cy="150" rx="216" ry="54" fill="url(#hull)"/>',
    path('M14 150c20 44 412 44 432 0 0 74-432 74-432 0z', 'fill="url(#rim)"'),
    ...[-160, -96, 0, 96, 160].map((side) => {
      // The lamps follow the curve of the rim. Squaring makes both sides equal: the middle lamp is
      // at y 186, those at 96 about 181 and those at 160 about 172.
      const [x, y] = [230 + side, 186 - (side / 43) ** 2]
      return circle(x, y, 22, 'fill="url(#light)"') + circle(x, y, 8, 'fill="#fffbe0"')
    }),
    path(
      'M60 138c60-24 140-30 200-28',
      'fill="none" stroke="#fff" stroke-width="8" stroke-linecap="round" opacity=".8"',
    ),
  )

/**
 * Faces right and has no wheels: `carWheel` is a picture of its own, so whoever shows the car has
 * to place them, and the canvas leaves 48 below the golden strip. Windscreen and seat are painted
 * before the body, whose upper edge covers where they end. The glow of the headlight just touches
 * the right edge at 520 + 40 = 560, so moving it further would cut it.
 */
export const car = () =>
  svg(
    560,
    230,
    upright('body', '#ff9fc4', '#f0568f', '#a72a72'),
    '<linearGradient id="glass" x2="1" y2="1"><stop stop-color="#e8fbff"/><stop offset="1" stop-color="#7fc4ff" stop-opacity=".7"/></linearGradient>',
    softGlow('light', '#fff6cf', 0.95),
    path(
      'M300 34c44 6 78 34 98 66l-92 2z',
      'fill="url(#glass)" stroke="#fff" stroke-width="5" stroke-linejoin="round"',
    ),
    path('M150 100c4-26 22-40 50-40h18c14 0 24 12 26 40z', 'fill="#ffe7d2"'),
    path(
      'M22 128c0-26 26-34 70-34h220c70 0 128 6 184 30 34 14 50 30 50 52H30c-8-10-8-30-8-48z',
      'fill="url(#body)"',
    ),
    path(
      'M40 118c90-14 250-16 352-2',
      'fill="none" stroke="#fff" stroke-width="7" stroke-linecap="round" opacity=".65"',
    ),
    path('M258 100c-4 24-4 48 0 74', 'fill="none" stroke="#8a1f5d" stroke-width="3" opacity=".5"'),
    '<rect x="24" y="170" width="524" height="12" rx="6" fill="#ffd978"/>',
    starAt(196, 144, 0.62, 'fill="#ffe9a8"'),
    circle(520, 146, 40, 'fill="url(#light)"'),
    '<ellipse cx="518" cy="146" rx="14" ry="10" fill="#fffbe0"/>',
    '<rect x="20" y="126" width="12" height="24" rx="5" fill="#ff5a5a"/>',
  )

/**
 * One spoke is drawn upwards from the middle and turned in steps of 72 degrees, five to a full
 * circle; the hub then covers the point where they meet. The wheel is centred on its canvas, so
 * turning the picture about its middle doesn't make it wobble.
 */
export const carWheel = () =>
  svg(
    96,
    96,
    circle(48, 48, 46, 'fill="#2a2347"'),
    circle(48, 48, 30, 'fill="#fff" stroke="#ffd978" stroke-width="5"'),
    ...[0, 72, 144, 216, 288].map((turn) =>
      path(
        'M48 48V20',
        `stroke="#b9a9e6" stroke-width="8" stroke-linecap="round" transform="rotate(${turn} 48 48)"`,
      ),
    ),
    circle(48, 48, 8, 'fill="#ffd978"'),
  )

/** Stripes that a fast thing leaves in the air. */
export const trail = (colour: string) =>
  svg(
    520,
    120,
    `<linearGradient id="fade"><stop stop-color="${colour}" stop-opacity="0"/><stop offset="1" stop-color="${colour}"/></linearGradient>`,
    ...[
      [18, 120, 3],
      [42, 0, 9],
      [66, 80, 5],
      [92, 180, 3],
    ].map(
      ([y, x, height]) =>
        `<rect x="${x}" y="${y}" width="${520 - (x ?? 0)}" height="${height}" rx="4" fill="url(#fade)"/>`,
    ),
  )

/** A rail of light for whatever rides over the galaxy; `heightAt` gives its line. */
export function rail(heightAt: (x: number) => number) {
  // It takes 65 points for 64 steps of 20, as the last has to reach x 1280. If `heightAt` gives a
  // quarter of x, the line begins "0 0", "20 5" and ends with "1280 320".
  const line = Array.from({ length: 65 }, (_, place) => `${place * 20} ${heightAt(place * 20)}`)
  // The same line is painted twice, broad and faint for the glow, then thin and bright. `heightAt`
  // has to vary: the gradient is measured by the box of the line, and a level line has a box
  // without height, to which SVG applies no such gradient.
  return svg(
    1280,
    720,
    '<linearGradient id="ends"><stop stop-color="#ffe7a8" stop-opacity="0"/><stop offset=".5" stop-color="#fff6d6"/><stop offset="1" stop-color="#ffe7a8" stop-opacity="0"/></linearGradient>',
    path(`M${line.join('L')}`, 'fill="none" stroke="url(#ends)" stroke-width="14" opacity=".3"'),
    path(`M${line.join('L')}`, 'fill="none" stroke="url(#ends)" stroke-width="4"'),
  )
}

/** The ground of an entrance: a ribbon of night with a golden edge, and room for a face. */
export const plate = (light: string, deep: string, sign: string) =>
  svg(
    760,
    280,
    `<linearGradient id="ribbon"><stop stop-color="${shade(deep, 0.45)}"/><stop offset=".55" stop-color="${deep}" stop-opacity=".92"/><stop offset="1" stop-color="${deep}" stop-opacity="0"/></linearGradient>`,
    '<linearGradient id="edge"><stop stop-color="#fff3c4"/><stop offset=".6" stop-color="#f3cf88" stop-opacity=".8"/><stop offset="1" stop-color="#f3cf88" stop-opacity="0"/></linearGradient>',
    softGlow('light', light, 0.85),
    path('M110 70h640v140H110z', 'fill="url(#ribbon)"'),
    path('M150 70h600M150 210h600', 'stroke="url(#edge)" stroke-width="4"'),
    circle(120, 140, 138, 'fill="url(#light)"'),
    circle(120, 140, 88, `fill="${shade(deep, 0.5)}" stroke="#fff3c4" stroke-width="7"`),
    circle(
      120,
      140,
      98,
      `fill="none" stroke="${light}" stroke-width="3" stroke-dasharray="3 13" stroke-linecap="round"`,
    ),
    ...[
      [120, 38, 1.1],
      [30, 84, 0.6],
      [210, 84, 0.6],
    ].map(
      ([x = 0, y = 0, size = 1]) =>
        `<g transform="translate(${x - 24 * size} ${y - 24 * size}) scale(${size})">${path(glyphs[sign] ?? '', 'fill="#ffe9a8" stroke="#fff" stroke-width="2.500" stroke-linejoin="round" fill-rule="evenodd"')}</g>`,
    ),
  )

/** Where a text will stand. */
export const blank = () =>
  svg(180, 30, '<rect y="8" width="150" height="14" rx="7" fill="#fff" opacity=".4"/>')
