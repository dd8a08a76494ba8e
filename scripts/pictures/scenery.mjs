import { fade } from './style.mjs'

/** The land that the client is named after: a clear lake, wild hills, the moon above them. */

/** The same land every time, so that the files change only when a picture does. */
const chance = (seed) => {
  let state = seed * 7919
  return () => {
    state = (state * 48_271 + 1) % 2_147_483_647
    return state / 2_147_483_647
  }
}

/**
 * A skyline as a function of x: waves of `length` px, `height` px high, with `detail` finer ones on
 * top, each half as long and as high.
 */
export function skyline(seed, { base, height, length, detail = 1 }) {
  const random = chance(seed)
  const marks = Array.from({ length: 512 }, random)
  const wave = (at) => {
    const first = Math.floor(at)
    const ease = (1 - Math.cos(Math.PI * (at - first))) / 2
    const [from, to] = [marks[first & 511], marks[(first + 1) & 511]]
    return from + (to - from) * ease
  }
  return (x) => {
    let up = 0
    for (let octave = 0; octave < detail; octave++) {
      up += (wave((x / length) * 2 ** octave + octave * 37) * height) / 2 ** octave
    }
    return base - up
  }
}

export function land(width, depth, line, fill) {
  const edge = []
  for (let x = -8; x <= width + 8; x += 8) edge.push(`${x} ${line(x).toFixed(1)}`)
  return `<path fill="${fill}" d="M-8 ${depth}L${edge.join('L')}L${width + 8} ${depth}Z"/>`
}

const pine = (x, foot, height) => {
  const half = height * 0.2
  const tiers = [0.26, 0.48, 0.7, 0.94]
  const side = (sign) =>
    tiers.map((down, index) => {
      const out = half * (0.42 + 0.2 * index)
      const y = foot - height * (1 - down)
      return [
        `${(x + sign * out).toFixed(1)} ${y.toFixed(1)}`,
        `${(x + sign * out * 0.45).toFixed(1)} ${(y - height * 0.02).toFixed(1)}`,
      ]
    })
  const right = side(1).flat()
  const left = side(-1).flat().toReversed()
  return `M${x.toFixed(1)} ${(foot - height).toFixed(1)}L${right.join('L')}V${foot + 6}H${(x - half * 0.3).toFixed(1)}L${left.join('L')}Z`
}

/** Pines along a skyline, dense where `density` (0 to 1, by x) is high. */
export function pines(seed, width, line, { height, gap, density }, fill) {
  const random = chance(seed)
  let trees = ''
  for (let x = -gap; x < width + gap; x += gap * (0.55 + random())) {
    const there = density(x)
    const size = height * (0.5 + 0.6 * random()) * (0.5 + 0.5 * there)
    if (random() < there) trees += pine(x, line(x) + 3, size)
  }
  return `<path fill="${fill}" d="${trees}"/>`
}

export function stars(seed, width, depth, count) {
  const random = chance(seed)
  return Array.from({ length: count }, () => {
    const [x, y] = [random() * width, random() ** 1.5 * depth]
    const size = 0.6 + 1.3 * random() ** 3
    return `<circle cx="${x.toFixed(1)}" cy="${y.toFixed(1)}" r="${size.toFixed(2)}" fill="#e6fbff" opacity="${(0.35 + 0.6 * random()).toFixed(2)}"/>`
  }).join('')
}

export const moon = (x, y, radius) => `
  <defs>
    <radialGradient id="halo">
      <stop offset=".18" stop-color="#fff1c9" stop-opacity=".5"/>
      <stop offset=".3" stop-color="#d9efdd" stop-opacity=".26"/>
      <stop offset=".5" stop-color="#bfeaea" stop-opacity=".1"/>
      <stop offset=".75" stop-color="#bfeaea" stop-opacity=".03"/>
      <stop offset="1" stop-color="#bfeaea" stop-opacity="0"/>
    </radialGradient>
  </defs>
  <circle cx="${x}" cy="${y}" r="${radius * 5}" fill="url(#halo)"/>
  <circle cx="${x}" cy="${y}" r="${radius}" fill="url(#moon)"/>`

/** The moon's way over the water: streaks that widen and thin out towards the shore. */
export function reflection(seed, x, from, to, width) {
  const random = chance(seed)
  let streaks = ''
  for (let y = from; y < to; y += 5 + ((y - from) / (to - from)) * 9) {
    const near = (y - from) / (to - from)
    const half = width * (0.35 + 0.65 * random()) * (1 - 0.45 * near)
    const middle = x + (random() - 0.5) * width * 0.5
    streaks += `<rect x="${(middle - half).toFixed(1)}" y="${y.toFixed(1)}" width="${(2 * half).toFixed(1)}" height="${(1.6 + 2 * near).toFixed(1)}" rx="2" opacity="${(0.75 * (1 - near) ** 0.8).toFixed(2)}"/>`
  }
  return `<g fill="#ffefc4">${streaks}</g>`
}

export const mist = (y, width, height, strength) => `
  <defs>
    ${fade(`mist${y}`, [0, '#9fdfe2', 0], [0.65, '#9fdfe2', strength], [1, '#9fdfe2', 0])}
  </defs>
  <rect y="${y}" width="${width}" height="${height}" fill="url(#mist${y})"/>`
