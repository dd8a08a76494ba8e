import { land, mist, moon, pines, reflection, skyline, stars } from './scenery.mjs'
import { fade, svg } from './style.mjs'

/** Mountains grow lighter towards their foot, where the mist lies. */
const tones = `<defs>
  ${fade('sky', [0, '#0b2431'], [0.45, '#20677a'], [0.85, '#8ccac4'])}
  ${fade('far', [0, '#3f8c99'], [1, '#7fc4c3'])}
  ${fade('middle', [0, '#246a79'], [1, '#4c9ba5'])}
  ${fade('near', [0, '#174f5e'], [1, '#2a7080'])}
  ${fade('lake', [0, '#79c0bf'], [0.35, '#2f7c8b'], [1, '#113946'])}
</defs>`
const dark = '#0a2731'

/**
 * Three ranges of hills behind a lake, and the bank that we stand on. `shore` is the far edge of the
 * water, `seeds` choose the four skylines, `air` and `front` are drawn over the water and the bank.
 */
function lakeside({ width, height, shore, moonAt, seeds, air = '', front = '' }) {
  const unit = height / 600
  const range = (index, base, rise, length, detail) =>
    skyline(seeds[index], { base, height: rise * unit, length: length * unit, detail })
  const far = range(0, shore, 150, 300, 5)
  const middle = range(1, shore + 10, 92, 340, 4)
  const near = range(2, shore + 14, 44, 420, 3)
  const bank = range(3, height + 6 * unit, 62, 560, 2)

  const forest = (index, line, fill, { rise, gap, density }) =>
    pines(seeds[index], width, line, { height: rise * unit, gap: gap * unit, density }, fill)
  // Large trees frame the view and leave its middle open.
  const atTheSides = (x) => Math.min(1, (Math.abs(x / width - 0.5) - 0.3) * 7)
  const [x, y, radius] = moonAt

  return svg(
    width,
    height,
    `${tones}
    <rect width="${width}" height="${shore}" fill="url(#sky)"/>
    ${stars(seeds[0] + 1, width, shore * 0.62, width / 18)}
    ${moon(x, y, radius)}
    ${land(width, shore, far, 'url(#far)')}
    ${mist(shore - 130 * unit, width, 130 * unit, 0.45)}
    ${land(width, shore, middle, 'url(#middle)')}
    ${forest(1, middle, '#2b7383', { rise: 30, gap: 10, density: () => 0.75 })}
    ${mist(shore - 70 * unit, width, 76 * unit, 0.3)}
    ${land(width, shore, near, 'url(#near)')}
    ${forest(2, near, '#174f5e', { rise: 40, gap: 11, density: () => 0.85 })}
    <rect y="${shore}" width="${width}" height="${height - shore}" fill="url(#lake)"/>
    ${reflection(seeds[3], x, shore + 4, height, radius * 1.3)}
    ${air}
    ${forest(3, bank, dark, { rise: 170, gap: 26, density: atTheSides })}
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
const paperPlane = ([x, y, size], trail) => `
  <path d="${trail}" fill="none" stroke="#e8fbff" stroke-width="3.5" stroke-linecap="round" stroke-dasharray="1 16" opacity=".7"/>
  <g transform="translate(${x} ${y}) rotate(-18) scale(${size / 100})">
    <path fill="#fff" d="M60 0-56-46-32-6Z"/>
    <path fill="#cfeef2" d="M60 0-32 6-56 40Z"/>
    <path fill="#7db9c4" d="M60 0-32-6v12Z"/>
    <path fill="#5a9aa7" d="M60 0-32 6l4 26 14-17Z"/>
  </g>`

const lanterns = [
  [250, 420, 92],
  [470, 250, 58],
  [120, 640, 52],
  [540, 500, 40],
  [360, 610, 34],
  [1640, 380, 100],
  [1440, 210, 56],
  [1800, 610, 60],
  [1400, 480, 42],
  [1560, 640, 36],
]

/** The two overlays fill the window: their form stands in the middle, below the moon. */
const overlay = { width: 1920, height: 1200, shore: 800, moonAt: [960, 222, 90] }

export const scenes = {
  'common/default-cover.png': {
    svg: lakeside({
      width: 1200,
      height: 600,
      shore: 410,
      moonAt: [760, 180, 52],
      seeds: [3, 8, 14, 5],
    }),
  },
  'common/auth-bg.jpg': {
    svg: lakeside({
      width: 1840,
      height: 920,
      shore: 640,
      moonAt: [640, 250, 76],
      seeds: [52, 16, 27, 17],
      front: friend(500, 880, 86) + friend(616, 880, 78),
    }),
  },
  'common/invite-friends-bg.png': {
    svg: lakeside({
      ...overlay,
      seeds: [21, 12, 33, 17],
      air: lanternLight + lanterns.map((place) => lantern(...place)).join(''),
      front: friend(860, 1120, 104) + friend(1000, 1122, 94),
    }),
  },
  'common/invite-code-bg.png': {
    svg: lakeside({
      ...overlay,
      seeds: [41, 6, 23, 9],
      air: paperPlane(
        [1530, 330, 130],
        'M250 760C480 900 560 520 420 470S210 610 420 640 1050 690 1450 370',
      ),
    }),
  },
}
