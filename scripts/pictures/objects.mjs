/*
 * Draws the small pictures as SVG text while the module loads: currency icons, medals, dice, hand
 * signs and two rolling stickers. The exported tables map an output path to its scale and its
 * `svg`; the rolling ones hold `steps`, a list of SVGs, with `stepMs` instead. Helpers build the
 * body of a picture, and `svg` from style.mjs wraps it together with the shared gradients, so
 * fills such as `url(#teal)` work by name. The stickers reuse finished dice and hands, so those
 * must be defined above them.
 */
import { fade, line, svg, words } from './style.mjs'

/** A brilliant seen from the side, on a 48 grid. */
export const diamond = `
  <path fill="#5bcdf0" d="M12 7h24l9 12-21 24L3 19Z"/>
  <path fill="#b9f3ff" d="m12 7 4 12H3Z"/>
  <path fill="#e6fcff" d="M12 7h12l-8 12Z"/>
  <path fill="#8ce6fb" d="M24 7h12l-4 12H16Z"/>
  <path fill="#5bcdf0" d="m36 7 9 12H32Z"/>
  <path fill="#3aa9dc" d="M3 19h13l8 24Z"/>
  <path fill="#4fc3ec" d="M16 19h16l-8 24Z"/>
  <path fill="#2380c0" d="M45 19H32l-8 24Z"/>`

/** A thick coin on a 64 grid: the edge shows below the face. */
const coin = (face, edge, body) =>
  svg(
    64,
    64,
    `<circle cx="32" cy="34" r="28" fill="${edge}"/>
    <circle cx="32" cy="30" r="28" fill="url(#${face})"/>
    <circle cx="32" cy="30" r="22.5" fill="none" stroke="#fff" stroke-width="2.5" opacity=".45"/>
    ${body}`,
  )

/**
 * Drawn for the 64 grid of `coin`: it spans 18 to 46 across, so its middle is at 32 like that of
 * the face.
 */
const heart =
  'M32 45c-9-6.5-14-11.5-14-18a7.5 7.5 0 0 1 14-4 7.5 7.5 0 0 1 14 4c0 6.5-5 11.5-14 18Z'

/**
 * `blue`, `gold` and `coral` are ids of gradients that `svg` adds. The diamond comes from a 48
 * grid, so it is scaled to about 38 wide and moved by 13 to stand in the middle of the coin.
 */
export const currencies = {
  'common/icon-diamond.png': { scale: 2, svg: svg(48, 48, diamond) },
  'common/icon-diamond-2.png': {
    scale: 2,
    svg: coin('blue', '#2b4fa8', `<g transform="translate(13 11.5) scale(.79)">${diamond}</g>`),
  },
  'common/icon-charm.png': {
    scale: 2,
    svg: coin('gold', '#b96818', `<path fill="url(#coral)" d="${heart}"/>`),
  },
}

/**
 * By place: top and foot of the gradient, the deep tone for shadow and digit, and the light disc
 * inside the rim.
 */
const metals = {
  1: ['#fff0b0', '#f3a62f', '#b8660f', '#ffdf85'],
  2: ['#e9eff5', '#9fb0c1', '#5d6c7d', '#dde6ee'],
  3: ['#ffd9b8', '#d68345', '#8a4a1d', '#f4b98a'],
}
/** A scalloped rim, as on a coin. */
const scallops = (count, radius, depth) => {
  // A turn of 0 points up and grows clockwise around (32, 27), because y grows downwards.
  const at = (turn, distance) =>
    `${(32 + distance * Math.sin(turn)).toFixed(2)} ${(27 - distance * Math.cos(turn)).toFixed(2)}`
  // With 12 bows of radius 24 and depth 5, a step is 30°: the path starts at 32 3 and its first
  // bow ends at 44 6.22. The control point lies 29 from the centre, but a quadratic curve only
  // goes half way to it, so the rim reaches about 26.
  const step = (2 * Math.PI) / count
  const bows = Array.from(
    { length: count },
    (_, index) => `Q${at((index + 0.5) * step, radius + depth)} ${at((index + 1) * step, radius)}`,
  )
  return `M${at(0, radius)}${bows.join('')}Z`
}
/**
 * `place` is both the key into `metals` and the digit that is printed. The rim is drawn twice,
 * first in the deep tone and 2 lower, which leaves a shadow at its foot.
 */
const medal = (place) => {
  const [top, foot, deep, rim] = metals[place]
  return {
    scale: 2,
    svg: svg(
      64,
      64,
      `<defs>${fade('metal', top, foot)}</defs>
      <path fill="#e8545a" d="m14 36-4 24 9-4 6 7 5-22Z"/><path fill="#c33a45" d="m50 36 4 24-9-4-6 7-5-22Z"/>
      <path fill="${deep}" d="${scallops(12, 24, 5)}" transform="translate(0 2)"/><path fill="url(#metal)" d="${scallops(12, 24, 5)}"/>
      <circle cx="32" cy="27" r="18" fill="${deep}" opacity=".28"/><circle cx="32" cy="28" r="17" fill="${rim}"/>
      ${words(32, 38.5, 30, place, `text-anchor="middle" style="fill:${deep}"`)}`,
    ),
  }
}
export const medals = {
  'common/top-1.png': medal(1),
  'common/top-2.png': medal(2),
  'common/top-3.png': medal(3),
}

/** Places of the pips on a face of 64: rows and columns at 1, 2 and 3 quarters. */
const pips = {
  1: ['22'],
  2: ['11', '33'],
  3: ['11', '22', '33'],
  4: ['11', '13', '31', '33'],
  5: ['11', '13', '22', '31', '33'],
  6: ['11', '13', '21', '23', '31', '33'],
}
/**
 * Takes a number, not the text of a key: the checks for red and for the large single pip are
 * strict.
 */
const die = (value) => {
  const places = pips[value]
  // Red one and four: as on every die that a Chinese player has thrown.
  const colour = [1, 4].includes(value) ? ['#e8454f', '#a81f2f'] : ['#24505d', '#0c2a33']
  const radius = value === 1 ? 14 : 8
  const dots = places
    .map(([row, column]) => {
      // Each place is two digits, row then column, and the subtraction turns them into numbers:
      // '13' gives x 70 and y 22. The centre is 44, not 48, since the face stands above its
      // visible edge.
      const [x, y] = [48 + (column - 2) * 22, 44 + (row - 2) * 22]
      // The lighter circle is smaller and sits lower, so 2 units of the dark one show at the top
      // and the pip looks pressed in.
      return `<circle cx="${x}" cy="${y}" r="${radius}" fill="${colour[1]}"/>
        <circle cx="${x}" cy="${y + 1.2}" r="${radius - 0.8}" fill="${colour[0]}"/>`
    })
    .join('')
  return {
    scale: 2,
    svg: svg(
      96,
      96,
      `<defs>${fade('ivory', '#fffdf6', '#efe6d2')}</defs>
      <rect x="5" y="12" width="86" height="80" rx="23" fill="#a8946c"/>
      <rect x="6" y="5" width="84" height="78" rx="22" fill="url(#ivory)" stroke="#cfc0a0" stroke-width="2"/>
      <rect x="11" y="8" width="74" height="69" rx="18" fill="#fff" opacity=".6"/>
      ${dots}`,
    ),
  }
}
export const dice = Object.fromEntries(
  Object.keys(pips).map((value) => [`dice/dice_${value}.png`, die(Number(value))]),
)

/** Fingers and palm are thick lines, drawn twice so that one outline runs round them all. */
const outline = '#c4741c'
/**
 * All outlines come before all fills, 3 units wider on each side. Parts of one call therefore melt
 * into one shape, while a later call draws its outline over the earlier ones.
 */
const limbs = (...parts) =>
  parts.map(([path, width]) => line(path, width + 6, outline)).join('') +
  parts.map(([path, width]) => line(path, width, 'url(#skin)')).join('')

const palm = ['M50 82h28v10H50Z', 40]
/**
 * Each layer is a list of [path, width], drawn from back to front over the cuff. The skin gradient
 * uses the picture's own coordinates: a straight upright finger has a box of no width, on which a
 * gradient measured by the box would not paint.
 */
const hand = (...layers) => ({
  scale: 1.5,
  svg: svg(
    128,
    128,
    `<defs><linearGradient id="skin" gradientUnits="userSpaceOnUse" x1="0" y1="8" x2="0" y2="116">
        <stop stop-color="#fff0b8"/><stop offset="1" stop-color="#f8b34e"/>
      </linearGradient></defs>
      <rect x="43" y="92" width="42" height="33" rx="10" fill="url(#teal)" stroke="#0e6274" stroke-width="3"/>
      ${layers.map((parts) => limbs(...parts)).join('')}`,
  ),
})
/**
 * Paper is one layer, so its fingers grow out of the palm without a seam; the folded fingers of
 * the others have layers of their own to stay apart.
 */
export const hands = {
  'rps/rps_rock.png': hand(
    [['M46 78h36v12H46Z', 48]],
    [['M30 38v28', 23]],
    [['M98 40v26', 22]],
    [['M52.5 27v36', 23]],
    [['M76 28v36', 23]],
    [['M31 80c17 5 32 2 46-8', 23]],
  ),
  'rps/rps_paper.png': hand([
    palm,
    ['M43 76 29 34', 17],
    ['M57 70 53 16', 17],
    ['M71 70 77 17', 17],
    ['M86 78 102 38', 16],
    ['M44 94 16 68', 18],
  ]),
  'rps/rps_scissors.png': hand(
    [palm, ['M51 78 31 18', 19], ['M64 78 82 16', 19]],
    [['M92 68v12', 17]],
    [['M74 64v16', 18]],
    [['M38 88c14 4 26 2 38-6', 18]],
  ),
}

/** Shaken from side to side: each step shows another picture of the row, tilted and lifted. */
const shaken = (pictures, tilt) => ({
  scale: 1,
  stepMs: 90,
  steps: pictures.map(({ svg: picture }, step) => {
    // One full swing per loop, so the last step leads back to the first: 12 pictures at tilt 24
    // give 24 at step 0, 0 at step 3 and -24 at step 6.
    const turn = tilt * Math.cos((2 * Math.PI * step) / pictures.length)
    // Alternates between low and high; an even number of pictures keeps that up where the loop
    // starts again.
    const lift = step % 2 ? -10 : 10
    // The replacement changes just the first match, which is the size on the inner root; its
    // viewBox stays, so the picture scales to 116 and leaves 22 on each side.
    return svg(
      160,
      160,
      `<g transform="rotate(${turn} 80 80) translate(22 ${22 + lift})">
        ${picture.replace(/width="\d+" height="\d+"/, 'width="116" height="116"')}
      </g>`,
    )
  }),
})
const { 'rps/rps_rock.png': rock, 'rps/rps_paper.png': paper, 'rps/rps_scissors.png': cut } = hands
/**
 * A hand is listed twice in a row so that it stays for two steps, 180 ms.
 */
export const rolls = {
  'stickers/dice_loop.gif': shaken([3, 5, 1, 6, 2, 4, 6, 3, 5, 2, 1, 4].map(die), 24),
  'stickers/rps_loop.gif': shaken([rock, rock, cut, cut, paper, paper], 10),
}
