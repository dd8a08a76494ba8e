/*
 * Draws the frames around avatars and the bubbles behind chat text. In both, a suffix is cut from
 * the name to find the colours, and comparing the cut name with the full one decides on the extra
 * part: the rotation of a frame or the stretch marks of a bubble. A name that is not in the tables
 * gets plain fallback colours instead of failing.
 */
import { circle, gradient, path, svg } from './draw'
import { shade } from './emblems'
import { glyphs } from './glyphs'

const frames: Record<string, [light: string, deep: string, ornament: string]> = {
  'frame-aurora': ['#b9ffe4', '#5b7cfa', 'star'],
  'frame-starlight': ['#d9d2ff', '#6b4be0', 'moon'],
  'frame-sakura': ['#ffe0ec', '#ff7eb0', 'flower'],
  'frame-crown': ['#fff0b8', '#e0a02b', 'gem'],
  'frame-ocean': ['#c2f1ff', '#2389c9', 'heart'],
  'frame-nebula': ['#ffd0f4', '#7a3be0', 'star'],
  'frame-maple': ['#ffe3b0', '#e0562b', 'flame'],
  'frame-candy': ['#ffe9f3', '#f0568f', 'candy'],
  'frame-comet': ['#e3f0ff', '#3b74e0', 'plane'],
  'frame-lotus': ['#e2ffe6', '#2b9c6a', 'flower'],
  'frame-cat': ['#fff1dc', '#c98a3f', 'cat'],
  'frame-eclipse': ['#e8e4ff', '#3a3470', 'moon'],
  'frame-snow': ['#ffffff', '#7fb4d9', 'cloud'],
  'frame-duck': ['#fff6b8', '#e0a500', 'duck'],
  'frame-thunder': ['#fff3a0', '#5b4be0', 'bolt'],
  'frame-tide': ['#c8fff6', '#1f8fa6', 'wave'],
  'frame-cake': ['#ffe4d6', '#e0607a', 'cake'],
  'frame-oath': ['#eef3fa', '#5f6f8d', 'shield'],
}

/**
 * A ring with ornaments; an avatar shows through the middle, 40 of 55 units wide. The ornaments of
 * "NAME-turning" wander around it.
 */
export function frame(name: string) {
  const still = name.replace(/-turning$/, '')
  const [light, deep, sign] = frames[still] ?? ['#ffffff', '#8d9bb3', 'star']
  const ornament = glyphs[sign] ?? ''
  // Puts the middle of an ornament on a circle of radius 92. A sign's box is 48 wide, so half of
  // it, 24 times the size, is taken off: the top one, at -90 degrees with size 0.85, lands at 110,
  // 18 and is moved to 89.6, -2.4.
  const at = (angle: number, size: number) => {
    const x = 110 + Math.cos(angle) * 92
    const y = 110 + Math.sin(angle) * 92
    return `<g transform="translate(${x - 24 * size} ${y - 24 * size}) scale(${size})">${path(ornament, `fill="#fff" stroke="${deep}" stroke-width="3" stroke-linejoin="round" fill-rule="evenodd"`)}</g>`
  }
  // The ring's stroke runs from radius 80.5 to 91.5, just outside the avatar's 80 (40/55 of 220,
  // halved). The y axis points down, so the six positive angles lie on the lower half, three to a
  // side with the middle one larger. The animation acts on the group that contains it, so the
  // ornaments turn while the ring stands still.
  return svg(
    220,
    220,
    gradient('ring', light, deep),
    circle(110, 110, 86, 'fill="none" stroke="url(#ring)" stroke-width="11"'),
    circle(110, 110, 92, 'fill="none" stroke="#fff" stroke-opacity=".7" stroke-width="1.500"'),
    '<g>',
    ...[0.35, 0.8, 1.25, 2.2, 2.65, 3.1].map((angle, place) =>
      at(angle, [0.42, 0.6, 0.42][place % 3] ?? 0.5),
    ),
    at(-Math.PI / 2, 0.85),
    name === still
      ? ''
      : '<animateTransform attributeName="transform" type="rotate" from="0 110 110" to="360 110 110" dur="12s" repeatCount="indefinite"/>',
    '</g>',
  )
}

const bubbles: Record<string, [light: string, deep: string]> = {
  'bubble-mint': ['#dcfff2', '#7fe0c4'],
  'bubble-dusk': ['#ffa36b', '#d9486f'],
  'bubble-peach': ['#fff0ea', '#ffb3b8'],
  'bubble-grape': ['#b79cf5', '#6b4bc4'],
  'bubble-lemon': ['#fffbd0', '#ffe05c'],
  'bubble-cocoa': ['#b5835f', '#6f4630'],
  'bubble-salt': ['#f0fbff', '#9fd4f0'],
  'bubble-night': ['#5b6cc9', '#242a5c'],
}

/**
 * A chat bubble whose black marks in the outermost pixels say where it may stretch (top, left) and
 * where the text may stand (bottom, right). "NAME-right" is the side of the sender; the bare name is
 * a picture to look at, without marks.
 */
export function bubble(name: string) {
  const bare = name.replace(/-(left|right)$/, '')
  const [light, deep] = bubbles[bare] ?? ['#ffffff', '#cfd6e6']
  const isRight = name.endsWith('-right')
  // The marks have no fill and so are black, and crispEdges keeps them from blurring into the next
  // pixel. They are one unit thick, which is one pixel only while the picture is drawn at its own
  // size.
  const mark = (x: number, y: number, width: number, height: number) =>
    name !== bare
      ? `<rect x="${x}" y="${y}" width="${width}" height="${height}" shape-rendering="crispEdges"/>`
      : ''
  // For the right side only the tail is mirrored; the body is symmetric (14 units free on both
  // sides) and the two dots are moved by hand, 92 to 30 and 80 to 42. The stretch bands, x 58 to
  // 64 and y 42 to 48, must stay clear of the rounded corners and the dots, or those would be
  // smeared when the bubble grows.
  return svg(
    122,
    90,
    gradient('body', light, deep),
    `<g${isRight ? ' transform="translate(122) scale(-1 1)"' : ''}>`,
    path('M5 8l22 8v20z', `fill="${light}" stroke="#fff" stroke-width="2"`),
    '</g>',
    `<rect x="14" y="10" width="94" height="70" rx="26" fill="url(#body)" stroke="#fff" stroke-opacity=".85" stroke-width="3"/>`,
    circle(isRight ? 30 : 92, 68, 5, 'fill="#fff" opacity=".8"'),
    circle(isRight ? 42 : 80, 72, 2.5, `fill="${shade(deep, 0.1)}" opacity=".6"`),
    mark(58, 0, 6, 1),
    mark(0, 42, 1, 6),
    mark(32, 89, 58, 1),
    mark(121, 24, 1, 42),
  )
}
