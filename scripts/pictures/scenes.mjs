import { land, mist, moon, pines, reflection, skyline, stars } from './scenery.mjs'
import { svg } from './style.mjs'

const fade = (id, ...stops) => `
  <linearGradient id="${id}" x2="0" y2="1">
    ${stops.map(([offset, colour]) => `<stop offset="${offset}" stop-color="${colour}"/>`).join('')}
  </linearGradient>`

/** Mountains grow lighter towards their foot, where the mist lies. */
const tones = `<defs>
  ${fade('sky', [0, '#0b2431'], [0.45, '#20677a'], [0.85, '#8ccac4'])}
  ${fade('far', [0, '#3f8c99'], [1, '#7fc4c3'])}
  ${fade('middle', [0, '#246a79'], [1, '#4c9ba5'])}
  ${fade('near', [0, '#174f5e'], [1, '#2a7080'])}
  ${fade('lake', [0, '#79c0bf'], [0.35, '#2f7c8b'], [1, '#113946'])}
</defs>`
const dark = '#0a2731'

/** Trees frame the view and leave its middle open. */
const frame = (width, open = 0.3) => (x) => Math.min(1, (Math.abs(x / width - 0.5) - open) * 7)

function lakeside({ width, height, shore, moonAt, seeds, air = '', front = '' }) {
  const unit = height / 600
  const [one, two, three, four] = seeds
  const far = skyline(one, { base: shore, height: 150 * unit, length: 300 * unit, detail: 5 })
  const middle = skyline(two, { base: shore + 10, height: 92 * unit, length: 340 * unit, detail: 4 })
  const near = skyline(three, { base: shore + 14, height: 44 * unit, length: 420 * unit, detail: 3 })
  const bank = skyline(four, { base: height + 6 * unit, height: 62 * unit, length: 560 * unit, detail: 2 })
  const [x, y, radius] = moonAt
  return svg(
    width,
    height,
    `${tones}
    <rect width="${width}" height="${shore}" fill="url(#sky)"/>
    ${stars(one + 1, width, shore * 0.62, width / 18)}
    ${moon(x, y, radius)}
    ${land(width, shore, far, 'url(#far)')}
    ${mist(shore - 130 * unit, width, 130 * unit, 0.45)}
    ${land(width, shore, middle, 'url(#middle)')}
    ${pines(two, width, middle, { height: 30 * unit, gap: 10 * unit, density: () => 0.75 }, '#2b7383')}
    ${mist(shore - 70 * unit, width, 76 * unit, 0.3)}
    ${land(width, shore, near, 'url(#near)')}
    ${pines(three, width, near, { height: 40 * unit, gap: 11 * unit, density: () => 0.85 }, '#174f5e')}
    <rect y="${shore}" width="${width}" height="${height - shore}" fill="url(#lake)"/>
    ${reflection(four, x, shore + 4, height, radius * 1.3)}
    ${air}
    ${pines(four, width, bank, { height: 170 * unit, gap: 26 * unit, density: frame(width) }, dark)}
    ${land(width, height + 10, bank, dark)}
    ${front}`,
  )
}

/** A paper lantern that rises: its own flame lights it from below. */
const lantern = (x, y, size) => `
  <g transform="translate(${x} ${y}) scale(${size / 100})">
    <circle r="150" cy="10" fill="url(#warmth)"/>
    <path fill="url(#paper)" d="M0-62c30 0 44 14 44 34 0 32-12 62-18 84-1 4-3 6-7 6h-38c-4 0-6-2-7-6-6-22-18-52-18-84 0-20 14-34 44-34Z"/>
    <path fill="#fff3c4" opacity=".75" d="M-18 62c2-26 8-40 18-40s16 14 18 40Z"/>
    <rect x="-22" y="58" width="44" height="7" rx="3" fill="#a8481f"/>
  </g>`

const lanternLight = `<defs>
  ${fade('paper', [0, '#f08a4b'], [0.55, '#ffb75e'], [1, '#ffe08c'])}
  <radialGradient id="warmth">
    <stop offset=".2" stop-color="#ffca78" stop-opacity=".45"/>
    <stop offset=".5" stop-color="#ffca78" stop-opacity=".14"/>
    <stop offset="1" stop-color="#ffca78" stop-opacity="0"/>
  </radialGradient>
</defs>`

/** Seen from behind, by the water. `x` and `y` are the middle of the seat. */
const friend = (x, y, size) => `
  <g transform="translate(${x} ${y}) scale(${size / 100})">
    <path fill="${dark}" d="M-46 10c-5-30-3-58 12-68 9-6 22-7 23-18h22c1 11 14 12 23 18 15 10 17 38 12 68Z"/>
    <circle cy="-96" r="25" fill="${dark}"/>
    <path d="M-27-92v-5a27 27 0 0 1 54 0v5" fill="none" stroke="#7fe0ec" stroke-width="6"/>
    <rect x="-33" y="-105" width="12" height="24" rx="6" fill="#7fe0ec"/>
    <rect x="21" y="-105" width="12" height="24" rx="6" fill="#7fe0ec"/>
  </g>`

/** A folded sheet on its way, with the trail behind it. */
const paperPlane = (x, y, size, turn, trail) => `
  <path d="${trail}" fill="none" stroke="#e8fbff" stroke-width="3.500" stroke-linecap="round" stroke-dasharray="1 16" opacity=".7"/>
  <g transform="translate(${x} ${y}) rotate(${turn}) scale(${size / 100})">
    <path fill="#fff" d="M60 0-56-46-32-6Z"/>
    <path fill="#cfeef2" d="M60 0-32 6-56 40Z"/>
    <path fill="#7db9c4" d="M60 0-32-6v12Z"/>
    <path fill="#5a9aa7" d="M60 0-32 6l4 26 14-17Z"/>
  </g>`

export const scenes = {
  'common/auth-bg.jpg': {
    svg: lakeside({
      width: 1840,
      height: 920,
      shore: 640,
      moonAt: [640, 250, 76],
      seeds: [52, 16, 27, 17],
      front: `${friend(500, 880, 86)}${friend(616, 880, 78)}`,
    }),
  },
  'common/default-cover.png': {
    svg: lakeside({ width: 1200, height: 600, shore: 410, moonAt: [760, 180, 52], seeds: [3, 8, 14, 5] }),
  },
  'common/invite-friends-bg.png': {
    svg: lakeside({
      width: 1920,
      height: 1200,
      shore: 800,
      moonAt: [960, 250, 96],
      seeds: [21, 12, 33, 17],
      air: lanternLight + [[250, 420, 92], [470, 250, 58], [120, 640, 52], [610, 520, 40], [1640, 380, 100], [1440, 210, 56], [1800, 610, 60], [1330, 500, 42], [1560, 640, 36], [360, 610, 34]].map(([x, y, size]) => lantern(x, y, size)).join(''),
      front: `${friend(860, 1120, 104)}${friend(1000, 1122, 94)}`,
    }),
  },
  'common/invite-code-bg.png': {
    svg: lakeside({
      width: 1920,
      height: 1200,
      shore: 800,
      moonAt: [960, 250, 96],
      seeds: [41, 6, 23, 9],
      air: paperPlane(1530, 330, 130, -18, 'M250 760C480 900 560 520 420 470S210 610 420 640 1050 690 1450 370'),
    }),
  },
}
