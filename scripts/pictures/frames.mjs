/*
 * Draws the avatar frames: a plain ring, and a blue service frame that is either still or
 * animated. Angles go through point(), which arc() and leaf() build on, so everything shares one
 * centre and one way of counting degrees. The animated frame is the same drawing repeated with its
 * light moved on.
 */
import { line, svg } from './style.mjs'

/**
 * Rings round a picture of 128 on a field of 176: the measure by which a frame is laid over its
 * avatar (1.375).
 */
const middle = 88
/**
 * A stroke lies half on each side of its radius: 70 with width 14 covers 63 to 77, just
 * overlapping a picture of radius 64.
 */
const ring = (radius, width, colour) =>
  `<circle cx="${middle}" cy="${middle}" r="${radius}" fill="none" stroke="${colour}" stroke-width="${width}"/>`

/** Degrees run clockwise from the top. */
const point = (degrees, radius) => {
  const turn = (degrees * Math.PI) / 180
  // SVG's y grows downwards, hence the minus: 0 degrees at radius 70 is "88.00 18.00", 90 is
  // "158.00 88.00".
  return [middle + radius * Math.sin(turn), middle - radius * Math.cos(turn)]
    .map((place) => place.toFixed(2))
    .join(' ')
}
/**
 * Expects `to` beyond `from` by less than 360; at a full turn both ends meet and SVG draws
 * nothing.
 */
const arc = (from, to, radius) =>
  `M${point(from, radius)}A${radius} ${radius} 0 ${to - from > 180 ? 1 : 0} 1 ${point(to, radius)}`

const orbit = svg(
  176,
  176,
  `<defs>
    <linearGradient id="rim" gradientUnits="userSpaceOnUse" x1="0" y1="10" x2="0" y2="166">
      <stop stop-color="#6fe0ee"/><stop offset="1" stop-color="#178ba2"/>
    </linearGradient>
  </defs>
  ${ring(75, 8, 'url(#rim)')}`,
)

const leaf = (degrees, size) => {
  // Mirrors the lean: a leaf at 108 is turned by 46, its partner at 252 by 314, which is -46.
  const sign = degrees < 180 ? 1 : -1
  return `<path fill="url(#blue)" stroke="#1d3f9c" stroke-width="2" stroke-linejoin="round"
    transform="translate(${point(degrees, 73)}) rotate(${degrees - sign * 62}) scale(${size})"
    d="M0 0C8-6 9-18 0-28-9-18-8-6 0 0Z"/>`
}

/** For those who serve others. A light runs round it with a tail; at rest it is a still gleam. */
function serviceFrame(light) {
  const tail = 16
  const gleam =
    light === undefined
      ? line(arc(-62, -24, 70), 4, '#e3f2ff')
      : Array.from({ length: tail }, (_, index) => {
          // Sixteen pieces start 6 degrees apart but are 6.5 long, so they overlap and show no
          // seams. For light 96 they begin at 0 and end at 96.5, fading in from 0.01 to 1.
          const from = light - (tail - index) * 6
          const strength = ((index + 1) / tail) ** 1.6
          return `<path d="${arc(from, from + 6.5, 70)}" fill="none" stroke="#f0f9ff" stroke-width="4" opacity="${strength.toFixed(2)}"/>`
        }).join('')
  return svg(
    176,
    176,
    `${[108, 126, 144].map((place, index) => leaf(place, 0.72 + 0.14 * index) + leaf(360 - place, 0.72 + 0.14 * index)).join('')}
    ${ring(70, 14, '#1d3f9c')}
    ${ring(70, 10, 'url(#blue)')}
    ${gleam}
    <g transform="translate(${middle} 157)">
      <circle r="18" fill="#1d3f9c"/>
      <circle r="15.5" fill="url(#blue)"/>
      ${line('M-7.5 2v-1.5a7.5 7.5 0 0 1 15 0V2', 3)}
      <rect x="-10" width="5.5" height="8.5" rx="2.7" fill="#fff"/>
      <rect x="4.5" width="5.5" height="8.5" rx="2.7" fill="#fff"/>
    </g>`,
  )
}

/**
 * Thirty steps of 12 degrees make one turn: the last stands at 348, so the loop closes without a
 * jump. A turn takes 2.1 seconds.
 */
export const frames = {
  'frame/circle-wrap.png': { svg: orbit },
  'frame/server-blue_static.webp': { svg: serviceFrame() },
  'frame/server-blue.webp': {
    steps: Array.from({ length: 30 }, (_, step) => serviceFrame(12 * step)),
    stepMs: 70,
  },
}
