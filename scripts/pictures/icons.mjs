/*
 * Produces the client's icons as SVG text keyed by file name, along with the round grab-order
 * button. Small helpers write bare shapes, and icon() stacks them into one look: an object behind,
 * a glass pane over it, white marks on top. A new icon thus only needs its pane and its object,
 * with marks where wanted, while colours and blur are decided in one place. The grab-order button
 * bypasses icon() and is stored as SVG rather than as pixels.
 */
import { fade, line, svg, words } from './style.mjs'

/**
 * The client's icons: a pane of teal glass on a 64 grid, with something of the moon's colour
 * behind it that shines through. Unlit, both are grey.
 */
const glass = { lit: ['#74e0ee', '#127e95', '#ffc65c'], unlit: ['#a3acb5', '#66707a', '#d3d9de'] }

/**
 * The pane is used three times, as clip, fill and bright edge, and the object twice: sharp at the
 * back and blurred within the pane, which makes the glass look frosted. Both should be bare shapes
 * without a fill, since they take their colour from the group round them. A <g> in the pane would
 * also break the clip, as clipPath accepts no groups.
 */
function icon({ pane, behind, marks = '', state = 'lit' }) {
  // Only the two keys of `glass` work as a state; another one makes this line throw. Marks stay
  // white in both.
  const [top, foot, shine] = glass[state]
  // Stored at 128 x 128. The edge's stroke of 2.4 is centred on the outline and clipped to the
  // pane, so just its inner 1.2 shows.
  return {
    scale: 2,
    svg: svg(
      64,
      64,
      `<defs>
        <linearGradient id="pane" gradientUnits="userSpaceOnUse" x1="0" y1="8" x2="0" y2="58">
          <stop stop-color="${top}"/><stop offset="1" stop-color="${foot}"/>
        </linearGradient>
        <linearGradient id="edge" gradientUnits="userSpaceOnUse" x1="0" y1="6" x2="0" y2="44">
          <stop stop-color="#fff" stop-opacity=".85"/><stop offset="1" stop-color="#fff" stop-opacity=".12"/>
        </linearGradient>
        <filter id="frosted" x="-40%" y="-40%" width="180%" height="180%">
          <feGaussianBlur stdDeviation="3"/>
        </filter>
        <clipPath id="within">${pane}</clipPath>
      </defs>
      <g fill="url(#${state === 'lit' ? 'gold' : 'grey'})">${behind}</g>
      <g clip-path="url(#within)">
        <g fill="url(#pane)">${pane}</g>
        <g fill="${shine}" opacity=".7" filter="url(#frosted)">${behind}</g>
        <g fill="none" stroke="url(#edge)" stroke-width="2.4">${pane}</g>
      </g>
      <g fill="#fff">${marks}</g>`,
    ),
  }
}

/**
 * `rest` takes further attributes as text, such as a transform, or a fill that overrides the
 * colour inherited from the group.
 */
const rect = (x, y, width, height, radius, rest = '') =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}" ${rest}/>`
const disc = (x, y, radius) => `<circle cx="${x}" cy="${y}" r="${radius}"/>`
const shape = (path) => `<path d="${path}"/>`

/**
 * The body covers x 5 to 55 and y 12 to 50, with the tail reaching 58 at the lower left. Marks are
 * placed by its middle, (30, 31), so reshaping it means moving those of every icon that uses it.
 */
const bubble =
  'M17 12h26a12 12 0 0 1 12 12v14a12 12 0 0 1-12 12H28l-9 8c-1.5 1.3-3 .6-3-1.2V50A12 12 0 0 1 5 38V24a12 12 0 0 1 12-12Z'

/**
 * Kept apart from the icon call so that the lit and unlit files share one drawing and differ only
 * by `state`. The disc reaches 3 units past the bubble's right side and 8 above its top; that part
 * stays unfrosted.
 */
const messages = {
  pane: shape(bubble),
  behind: disc(46, 16, 12),
  marks: `${disc(19, 31, 3.5)}${disc(30, 31, 3.5)}${disc(41, 31, 3.5)}`,
}
/**
 * The second figure is smaller, and its shoulders' left side curves in to leave a gap beside the
 * first one.
 */
const groupMessages = {
  pane: shape(bubble),
  behind: disc(46, 16, 12),
  marks: `${disc(24, 26, 5)}${shape('M14.5 41a9.5 9 0 0 1 19 0Z')}
    ${disc(38.5, 27.5, 4)}${shape('M36.5 41a12 12 0 0 0-1.8-6.3A7.5 7.5 0 0 1 46.5 41Z')}`,
}

/**
 * Places are worked out on the 64 grid. In "help-other" three tiles of 23 leave the upper right
 * quarter free, x 35 to 58 and y 6 to 29, and the disc at (46.5, 17.5) with radius 11.5 fills just
 * that. In "help-rule" the hammer's head turns about its own centre, (28, 19.5), but the handle
 * about (36, 27), near its upper end, so it swings down to the right. The clip of "order" carries
 * its own fill and so isn't white like the other marks.
 */
export const icons = {
  'common/order.png': icon({
    pane: rect(8, 8, 40, 50, 9),
    behind: disc(47, 20, 12),
    marks: `${rect(19, 4, 18, 10, 5, 'fill="#ffd67a"')}${line('m18 25 3 3 6-6M33 26h6M18 40l3 3 6-6M33 41h6', 3.6)}`,
  }),

  'dark/icon-messages.png': icon(messages),
  'dark/icon-messages-off.png': icon({ ...messages, state: 'unlit' }),
  'dark/icon-group-messages.png': icon(groupMessages),
  'dark/icon-group-messages-off.png': icon({ ...groupMessages, state: 'unlit' }),
  'dark/icon-notices.png': icon({
    pane: shape(
      'M29 10a16 16 0 0 1 16 16v9l5 7.5c1.5 2.3 0 5.5-3 5.5H11c-3 0-4.5-3.2-3-5.5L13 35v-9a16 16 0 0 1 16-16Z',
    ),
    behind: `${disc(45, 17, 11)}${shape('M21 50h16a8 8 0 0 1-16 0Z')}`,
    marks: line('M21 27a8 8 0 0 1 8-8'),
  }),

  'dark/icon-help-rule.png': icon({
    pane: `${rect(10, 9, 36, 21, 7, 'transform="rotate(-45 28 19.5)"')}${rect(4, 48, 34, 11, 5.5)}`,
    behind: rect(31, 22, 10, 38, 5, 'transform="rotate(-45 36 27)"'),
  }),
  'dark/icon-help-auth.png': icon({
    pane: rect(4, 19, 49, 36, 9),
    behind: disc(47, 20, 12),
    marks: `${disc(18, 32.5, 5)}${shape('M9 47a9 8 0 0 1 18 0Z')}${line('M35 33h9M35 43h5')}`,
  }),
  'dark/icon-help-settlein.png': icon({
    pane: shape(
      'M19 22h24c9 0 14 7 15.5 17 1.4 9-1 15-6.5 15-6 0-7-7-13-7H23c-6 0-7 7-13 7-5.5 0-7.9-6-6.5-15C5 29 10 22 19 22Z',
    ),
    behind: shape('m47 4 3.7 7.6 8.3 1.2-6 5.8 1.4 8.3L47 23l-7.4 3.9 1.4-8.3-6-5.8 8.3-1.2Z'),
    marks: `${line('M19 30v10M14 35h10')}${disc(40, 38.5, 3)}${disc(47, 32, 3)}`,
  }),
  'dark/icon-help-top-up.png': icon({
    pane: rect(4, 21, 52, 36, 10),
    behind: disc(36, 19, 14),
    marks: `${rect(38, 33, 18, 12, 6)}`,
  }),
  'dark/icon-help-agreement.png': icon({
    pane: rect(8, 6, 38, 50, 9),
    behind: shape('M54.5 30.5a4.5 4.5 0 0 1 6 6L42 57l-9 3 3-9Z'),
    marks: line('M18 20h18M18 30h18M18 40h8'),
  }),
  'dark/icon-help-privacy-policy.png': icon({
    pane: shape(
      'M29 9c7 5.5 13 7 21 7.5V34c0 12-9 20-21 25C17 54 8 46 8 34V16.5C16 16 22 14.5 29 9Z',
    ),
    behind: disc(46, 18, 12),
    marks: `${disc(29, 31, 5.5)}${line('M29 33v10', 5)}`,
  }),
  'dark/icon-operating-manual.png': icon({
    pane: shape(
      'M32 20c-6-5-14-6.5-24-6-2 .1-4 1.5-4 4v30c0 2.5 2 4 4 4 10 0 18 1 24 6 6-5 14-6 24-6 2 0 4-1.5 4-4V18c0-2.5-2-3.9-4-4-10-.5-18 1-24 6Z',
    ),
    behind: disc(46, 17, 12),
    marks: `${line('M32 24v27', 3)}${line('M12 26c4 0 8 .5 12 2M12 36c4 0 8 .5 12 2')}`,
  }),
  'dark/icon-help-report.png': icon({
    pane: shape(bubble),
    behind: disc(46, 16, 12),
    marks: `${line('M30 21v11', 5)}${disc(30, 41, 3)}`,
  }),
  'dark/icon-help-question.png': icon({
    pane: disc(29, 35, 25),
    behind: disc(47, 17, 12),
    marks: `${line('M22 29a7.5 7.5 0 1 1 10.5 7c-2.5 1.2-3.5 2.5-3.5 5', 5)}${disc(29, 49, 3)}`,
  }),
  'dark/icon-help-other.png': icon({
    pane: `${rect(6, 6, 23, 23, 7)}${rect(6, 35, 23, 23, 7)}${rect(35, 35, 23, 23, 7)}`,
    behind: disc(46.5, 17.5, 11.5),
  }),
}

/** "抢", the whole face of the round button that opens the grab-order centre. */
export const grabOrder = {
  'common/qiang.svg': {
    svg: svg(
      56,
      56,
      `<defs>${fade('ember', '#ffb45e', '#e4464f')}</defs>
      <circle cx="28" cy="28" r="28" fill="url(#ember)"/>
      <circle cx="28" cy="28" r="24" fill="none" stroke="#fff" stroke-width="1.5" opacity=".4"/>
      ${words(28, 38.5, 28, '抢', 'text-anchor="middle"')}`,
    ),
  },
}
