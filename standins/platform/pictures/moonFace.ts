/**
 * Composes a round face as an SVG string out of three tables: path data for eyes and mouths,
 * finished elements for extras. moonFace takes one key for each, sets eyes and mouth in a group
 * that gives them their stroke, and puts the extra last, so it lies over the face.
 */
const eyes = {
  dot: 'M22 28v4M42 28v4',
  glad: 'M17 32q5-7 10 0M37 32q5-7 10 0',
  shut: 'M17 29q5 5 10 0M37 29q5 5 10 0',
  wink: 'M22 28v4M37 31q5-6 10 0',
  cross: 'M18 26l7 3-7 3M46 26l-7 3 7 3',
  cast: 'M17 25l9 4M47 25l-9 4M23 32v1M41 32v1',
  sad: 'M17 28l8-3M47 28l-8-3M22 31v3M42 31v3',
  dizzy: 'M18 26l7 7M25 26l-7 7M39 26l7 7M46 26l-7 7',
  loving: '',
}
/**
 * Only `open` is filled by moonFace; `round` is a closed shape too but stays an outline.
 */
const mouths = {
  smile: 'M24 40q8 7 16 0',
  open: 'M23 39h18q-1 11-9 11t-9-11Z',
  round: 'M32 38a4 5 0 1 0 .1 0Z',
  down: 'M25 45q7-6 14 0',
  side: 'M27 43q7 3 12-4',
  wave: 'M23 43q4.500-5 9 0t9 0',
}
/**
 * The point is the notch at the top; the tip lies 9.5 below it, so `heart(50, 42)` ends at y 51.5.
 */
const heart = (x: number, y: number) =>
  `<path d="M${x} ${y}c-3-5-10-1-5.500 4.500l5.500 5 5.500-5c4.500-5.500-2.500-9.500-5.500-4.500Z" fill="#f0567f"/>`
const drop = (x: number) =>
  `<path d="M${x} 34c4 5 4 9 0 9s-4-4 0-9Z" fill="#7fcdf2" transform="translate(0 -14)"/>`
/**
 * Drawn around the origin, because the turn is applied before the shift; otherwise it would swing
 * the hand away from its place.
 */
const hand = (x: number, turn: number) =>
  `<path d="M-5 6q-3-9 1-12 5-3 9 1 3 4-1 11-5 3-9 0Z" fill="#ffdf97" stroke="#d9a441" stroke-width="1.500" transform="translate(${x} 50) rotate(${turn})"/>`
const extras = {
  blush: '<path d="M12 38h7M45 38h7" stroke="#f29a86" stroke-width="4" opacity=".7"/>',
  heart: heart(50, 42),
  hearts: heart(21, 26) + heart(43, 26),
  tear: '<path d="M47 36c4 5 4 9 0 9s-4-4 0-9Z" fill="#7fcdf2"/>',
  sweat: drop(50),
  spark:
    '<path d="M53 5l2.500 6.500L62 14l-6.500 2.500L53 23l-2.500-6.500L44 14l6.500-2.500Z" fill="#fff" stroke="#f0b94d"/>',
  sleep: '<path d="M46 6h8l-8 9h8M57 2h4l-4 5h4" stroke="#6aa5b8" stroke-width="2.500"/>',
  hand: hand(54, 20),
  hands: hand(10, -30) + hand(54, 30),
}

/** The moon over the lake in one of its moods. */
export const moonFace = (
  eye: keyof typeof eyes,
  mouth: keyof typeof mouths,
  extra?: keyof typeof extras,
) => `
  <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64" fill="none" stroke-linecap="round" stroke-linejoin="round">
    <circle cx="32" cy="34" r="26" fill="#f0bf62"/>
    <circle cx="30.500" cy="32.500" r="24" fill="#ffe6ae"/>
    <path d="M12 22a4 3 0 1 0 6-3M47 52a3 2 0 1 0 4-4" fill="#f0c877"/>
    <g stroke="#5a4110" stroke-width="3"><path d="${eyes[eye]}"/>
    <path d="${mouths[mouth]}" fill="${mouth === 'open' ? '#b8473f' : 'none'}"/></g>
    ${extra ? extras[extra] : ''}
  </svg>`
