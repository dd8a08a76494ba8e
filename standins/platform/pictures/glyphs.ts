/**
 * Holds signs and characters as path data, so other drawers can place, scale and colour them
 * without a font or an image file. A disc is two half circles that start at its leftmost point,
 * and it can be appended to another outline as a further subpath. Under the even-odd rule such a
 * disc cuts a hole, as the cat's eyes do, and the three nested discs of the target become a ring,
 * a gap and a dot; the discs run in one direction, so the non-zero rule would fill the target
 * solid. Text is set by write, which lines up characters and centres them.
 */
const disc = (x: number, y: number, radius: number) =>
  `M${x - radius} ${y}a${radius} ${radius} 0 1 0 ${radius * 2} 0 ${radius} ${radius} 0 1 0 ${-radius * 2} 0z`

/** Signs in a box of 48 by 48, filled by the even-odd rule. */
export const glyphs: Record<string, string> = {
  boat: 'M6 30h36l-6 10H12zM22 6v21H9zM26 10l13 17H26z',
  bolt: 'M27 5 11 27h11l-3 16 18-24H25z',
  bottle: 'M19 5h10v5h-2v6c6 3 9 8 9 14a12 12 0 0 1-24 0c0-6 3-11 9-14v-6h-2z',
  brush: 'M40 7c3 2 1 5-2 9L25 30l-6-6L33 9c3-3 5-4 7-2zM17 26l6 6c0 8-8 10-16 8 5-3 2-10 10-14z',
  cake: 'M23 7h3v7h10a4 4 0 0 1 4 4v6c-4 4-7-1-11 2-3 2-7 2-10 0-4-3-7 2-11-2v-6a4 4 0 0 1 4-4h11zM8 29c4 2 7-1 9 1 4 3 10 3 14 0 2-2 5 1 9-1v11H8z',
  candy: `${disc(24, 24, 10)}M4 16l9 5v6l-9 5zM44 16l-9 5v6l9 5z`,
  castle: 'M8 16h5v4h4v-4h5v-6l2-5 2 5v6h5v4h4v-4h5v24H29v-8a5 5 0 0 0-10 0v8H8z',
  cat: `M10 8l9 6h10l9-6v19c0 8-6 13-14 13s-14-5-14-13z${disc(18, 25, 2)}${disc(30, 25, 2)}`,
  cloud: 'M14 35a8 8 0 0 1-1-16 11 11 0 0 1 21-2 9 9 0 0 1 1 18z',
  crown: 'M6 14l9 8 9-13 9 13 9-8-4 24H10z',
  cup: 'M13 15h22l-3 27H16zM11 9h15l2-6 3 1-2 5h8v4H11z',
  duck: `M30 7a8 8 0 0 1 8 7l6 2-6 3c-1 3-2 4-3 6 1 9-6 15-14 15S6 35 6 24c5 3 10 2 15-1a9 9 0 0 1 9-16z${disc(32, 14, 1.6)}`,
  dumbbell: 'M4 19h4v-6h7v22H8v-6H4zM33 13h7v6h4v10h-4v6h-7zM17 21h14v6H17z',
  film: 'M8 11h32v26H8zM20 17v14l11-7z',
  flame: 'M25 5c2 9 12 12 12 23a13 13 0 0 1-26 0c0-6 4-8 5-14 3 2 4 5 4 8 4-3 6-9 5-17z',
  flower: `${disc(24, 13, 7)}${disc(35, 21, 7)}${disc(31, 34, 7)}${disc(17, 34, 7)}${disc(13, 21, 7)}`,
  gamepad: `M14 14h20c6 0 10 7 10 15 0 8-7 8-10 2l-1-2H15l-1 2c-3 6-10 6-10-2 0-8 4-15 10-15zM14 18v3h-3v3h3v3h3v-3h3v-3h-3v-3z${disc(34, 20, 2)}${disc(30, 25, 2)}`,
  gem: 'M14 10h20l8 10-18 20L6 20z',
  heart: 'M24 41C8 30 5 21 8 14c4-7 13-6 16 1 3-7 12-8 16-1 3 7 0 16-16 27z',
  house: 'M24 7 43 23h-5v17H28V29h-8v11H10V23H5z',
  mail: 'M6 13h36L24 26zM6 17v19h36V17L24 30z',
  mic: 'M24 5a6 6 0 0 1 6 6v11a6 6 0 0 1-12 0V11a6 6 0 0 1 6-6zM11 20h4c0 13 18 13 18 0h4c0 8-4 13-11 14v5h6v4H16v-4h6v-5c-7-1-11-6-11-14z',
  moon: 'M30 7a18 18 0 1 0 11 25A16 16 0 0 1 30 7z',
  mountain: 'M3 39 18 13l7 12 5-7 15 21z',
  note: 'M17 10l22-4v26a6 5 0 1 1-4-5V16l-14 2.500V36a6 5 0 1 1-4-5z',
  plane: 'M43 7 5 22l12 5 3 14 7-9 9 6zM19 26l18-14-14 17z',
  shield: 'M24 4l16 6v13c0 10-7 17-16 21C15 40 8 33 8 23V10z',
  star: 'M24 5l5.600 12L43 18.500l-10 9L35.800 41 24 34.300 12.200 41 15 27.500l-10-9L18.400 17z',
  sword: 'M35 6h7v7L24 31l4 4-3 3-5-5-8 9-5-5 9-8-5-5 3-3 4 4z',
  target: `${disc(24, 24, 18)}${disc(24, 24, 12)}${disc(24, 24, 6)}`,
  train: `M13 7h22a5 5 0 0 1 5 5v20a4 4 0 0 1-4 4l4 6h-5l-4-6H17l-4 6H8l4-6a4 4 0 0 1-4-4V12a5 5 0 0 1 5-5zM13 14v8h22v-8z${disc(16, 29, 2.5)}${disc(32, 29, 2.5)}`,
  wave: 'M5 31c5-16 17-20 26-10-6-1-9 1-9 5 0 6 9 8 21 2v12H5z',
}

/** Digits and "V" as lines in a box of 10 by 16, since PNGs are drawn without fonts. */
const letterLines: Record<string, string> = {
  0: 'M5 1c-5.500 0-5.500 14 0 14s5.500-14 0-14z',
  1: 'M2.500 4 6 1v14',
  2: 'M1 4.500c0-5 8-5 8 0C9 8 1 11.500 1 15h8',
  3: 'M1.200 3.500C3 0 8.500.500 8.500 4.200c0 2.300-2 3.300-4 3.300 2.500 0 4.500 1 4.500 3.800 0 4.600-7 4.600-8 .700',
  4: 'M7 15V1L1 10.500h8.500',
  5: 'M8.500 1H2.700L2 7.200c5.500-2.200 7.200 1 6.900 3.900-.700 4.200-6.300 4.700-7.900 1.400',
  6: 'M7.800 1.500C3 .500 1 5.500 1 10c0 6.500 8 6.500 8 .700C9 6 2.500 5.500 1 9.500',
  7: 'M1 1h8L4 15',
  8: 'M5 7.500C.500 7.500.500 1 5 1s4.500 6.500 0 6.500c-5.500 0-5.500 7.500 0 7.500s5.500-7.500 0-7.500z',
  9: 'M2.200 14.500C7 15.500 9 10.500 9 6 9-.500 1-.500 1 5.300c0 4.700 6.500 5.200 8 1.200',
  V: 'M1 1l4 14L9 1',
}

/** Writes centred at a point, in the given height. */
export function write(text: string, x: number, y: number, height: number, colour = '#fff') {
  // The lines are drawn for a height of 16, and the scale applies to the stroke as well: at height
  // 24 it is 1.5, and the stroke of 2.6 becomes 3.9 wide.
  const scale = height / 16
  // Each character takes 13 units, its box of 10 and a gap of 3. Only characters with an entry in
  // letterLines have a shape, so any other needs its lines added there first.
  const lines = [...text].map(
    (letter, place) => `<path transform="translate(${place * 13})" d="${letterLines[letter]}"/>`,
  )
  // The last character has no gap after it, hence the 3 taken off. "V4" at x 72 and height 24 is 2
  // * 13 - 3 = 23 units wide; half of that, scaled by 1.5, is 17.25, so the text starts at 54.75.
  const left = x - ((text.length * 13 - 3) / 2) * scale
  return `<g transform="translate(${left} ${y - height / 2}) scale(${scale})" fill="none" stroke="${colour}" stroke-width="2.600" stroke-linecap="round" stroke-linejoin="round">${lines.join('')}</g>`
}
