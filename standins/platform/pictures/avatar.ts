/*
 * Composes a portrait from layers, with each choice thrown by dice that are seeded with the name,
 * so a name keeps its face. The throws share one running state: adding, removing or reordering
 * one, or changing the length of a list, gives existing names other faces. Hair comes as a pair of
 * shapes, because one part lies behind the head and the other over it.
 */
import { circle, diceOf, glow, gradient, path, svg } from './draw'

const skins = ['#ffe3d0', '#fbd6bd', '#f3c4a4']
const hairs = ['#2d2a3e', '#4b3540', '#6a4a3c', '#8a6a8f', '#c98f6b', '#5a6fa8', '#e8b7c8']
const clothes = ['#ffffff', '#2f3657', '#ffd86b', '#7ad0c4', '#ff9aa8', '#b9a5ff']

/** Behind the face, and over the forehead. */
const longHairs = [
  [
    'M25 52c0-20 10-32 23-32s23 12 23 32c0 12 3 20 5 30H20c2-10 5-18 5-30z',
    'M28 50c1-16 8-24 20-24s19 8 20 24c-6-3-9-8-11-13-6 6-17 9-29 13z',
  ],
  [
    'M26 50c0-18 9-30 22-30s22 12 22 30c0 8-1 13-3 17H29c-2-4-3-9-3-17z',
    'M28 51c0-17 7-25 20-25s20 8 20 25c-2-6-4-9-6-11-9 1-20 1-28 0-2 2-4 5-6 11z',
  ],
  [
    'M14 46a9 9 0 0 1 13-8c3-11 10-18 21-18s18 7 21 18a9 9 0 1 1 3 16l-3 4H27l-3-4a9 9 0 0 1-10-8z',
    'M28 50c0-16 8-24 20-24s20 8 20 24c-5-2-8-7-9-12-4 5-21 8-31 12z',
  ],
]
const shortHairs = [
  [
    'M28 46c-2-18 8-28 20-28s22 10 20 28l-4 6H32z',
    'M28 47c-1-14 4-22 12-24 4-4 13-4 18 0 7 2 11 10 10 24-3-3-5-6-6-10-4 2-7 2-11 0-3 3-8 4-13 3-4 1-7 3-10 7z',
  ],
  [
    'M28 46c-3-16 6-27 20-27s23 11 20 27l-4 6H32z',
    'M28 47c-2-9 0-17 6-21l4 3 5-6 5 2 6-3 4 6 6-2c5 5 6 13 4 21-2-4-5-7-7-8H35c-3 1-5 4-7 8z',
  ],
  [
    'M28 47c-2-18 7-28 20-28s22 10 20 28l-4 5H32z',
    'M28 48c-2-15 5-25 19-25s23 8 21 25c-3-2-6-6-7-11-9 4-19 2-25-3-2 6-5 11-8 14z',
  ],
]

/** A person from the chest up; "f" or "m" before the dash chooses the hair. */
export function avatar(name: string) {
  const dice = diceOf(name)
  const [light, deep] = dice.palette()
  const skin = dice.pick(skins)
  const hair = dice.pick(hairs)
  const cloth = dice.pick(clothes)
  // Only a leading "m" leads to the short hair; any other first letter gets the long.
  const [back = '', front = ''] = dice.pick(name.startsWith('m') ? shortHairs : longHairs)

  // The order is the depth: back hair, clothes, neck and its shadow, face, front hair, then the
  // features. The arguments are also evaluated in this order, so the light, eyes, mouth and extra
  // are thrown after the choices above.
  return svg(
    96,
    96,
    gradient('sky', light, deep),
    glow('light', '#fff', 0.7),
    '<rect width="96" height="96" fill="url(#sky)"/>',
    circle(20 + dice.roll(56), 22, 40, 'fill="url(#light)"'),
    path(back, `fill="${hair}"`),
    path('M14 96c2-18 14-25 34-25s32 7 34 25z', `fill="${cloth}"`),
    path('M41 60h14v12c0 8-14 8-14 0z', `fill="${skin}"`),
    path('M41 64c4 4 10 4 14 0v4c-4 3-10 3-14 0z', 'fill="#000" opacity=".08"'),
    path('M30 46c0-14 7-21 18-21s18 7 18 21-8 21-18 21-18-7-18-21z', `fill="${skin}"`),
    path(front, `fill="${hair}" stroke="${hair}" stroke-width="3" stroke-linejoin="round"`),
    dice.pick(eyes),
    circle(36, 55, 3.6, 'fill="#ff8b94" opacity=".45"'),
    circle(60, 55, 3.6, 'fill="#ff8b94" opacity=".45"'),
    dice.pick(mouths),
    dice.pick(extras)(deep),
  )
}

/**
 * Must stay above the eyes and mouths, whose strings are built from it while the module loads. The
 * function above reads those lists only when it runs, so it may stand before them.
 */
const ink = 'stroke="#3b2f3f" stroke-width="2" stroke-linecap="round" fill="none"'
const eyes = [
  `${circle(40, 49, 2.6, 'fill="#3b2f3f"')}${circle(56, 49, 2.6, 'fill="#3b2f3f"')}${circle(41, 48, 0.9, 'fill="#fff"')}${circle(57, 48, 0.9, 'fill="#fff"')}`,
  path('M37 50q3-4 6 0M53 50q3-4 6 0', ink),
  `${circle(40, 49, 2.6, 'fill="#3b2f3f"')}${path('M53 49.500q3-3 6 0', ink)}`,
]
const mouths = [
  path('M45 58q3 3 6 0', ink),
  path('M44 57q4 6 8 0z', 'fill="#d8576b"'),
  path('M46 59h4', ink),
]

/**
 * The two empty entries are weights: about half of the faces get nothing extra. The band with its
 * side pads takes the deep colour of the background, while the glasses ignore it; their rings
 * share the centres of the eyes, 40 and 56 across at height 49, so moving the eyes means moving
 * them too.
 */
const extras: ((colour: string) => string)[] = [
  () => '',
  () => '',
  (colour) =>
    path('M27 48c0-30 42-30 42 0', `fill="none" stroke="${colour}" stroke-width="3.500"`) +
    `<rect x="23" y="43" width="8" height="14" rx="4" fill="${colour}"/><rect x="65" y="43" width="8" height="14" rx="4" fill="${colour}"/>`,
  () =>
    `<g fill="none" stroke="#4b4660" stroke-width="1.800">${circle(40, 49, 6.5, '')}${circle(56, 49, 6.5, '')}${path('M46.500 48h3', '')}</g>`,
]
