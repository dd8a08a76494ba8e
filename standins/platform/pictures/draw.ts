/** Pairs of colours that go together, from light to deep. */
const palettes = [
  ['#ffd3a5', '#fd6585'],
  ['#a1c4fd', '#6a7bff'],
  ['#c2f0e2', '#2fb5a8'],
  ['#fbc2eb', '#a06cd5'],
  ['#ffe29f', '#ff9a62'],
  ['#b8e1fc', '#4a90e2'],
  ['#e0c3fc', '#7f6bea'],
  ['#d4fc79', '#3fb98b'],
  ['#fecfef', '#ff7eb3'],
  ['#cfd9ff', '#5567d8'],
] as const

export interface Dice {
  /** A number from 0 up to the limit, the limit excluded. */
  roll: (limit: number) => number
  pick: <Choice>(choices: readonly Choice[]) => Choice
  palette: () => readonly [light: string, deep: string]
  /** For what throws numbers of its own. */
  seed: () => number
}

/** The same name always throws the same numbers, so every picture stays as it is. */
export function diceOf(name: string): Dice {
  let state = 2_166_136_261
  for (const letter of name) state = Math.imul(state ^ letter.charCodeAt(0), 16_777_619)
  const roll = (limit: number) => {
    state = Math.imul(state ^ (state >>> 15), 2_246_822_519) + 0x9e37_79b9
    return (((state ^ (state >>> 13)) >>> 0) / 2 ** 32) * limit
  }
  const pick = <Choice>(choices: readonly Choice[]) =>
    choices[Math.floor(roll(choices.length))] as Choice
  const seed = () => 1 + Math.floor(roll(10_000))
  return { roll, pick, palette: () => pick(palettes), seed }
}

export const svg = (width: number, height: number, ...body: string[]) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${body.join('')}</svg>`

/** A gradient from the upper left to the lower right, used as `url(#id)`. */
export const gradient = (id: string, from: string, to: string, upright = false) =>
  `<linearGradient id="${id}" x2="${upright ? 0 : 1}" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`

export const glow = (id: string, colour: string, strength = 0.8) =>
  `<radialGradient id="${id}"><stop stop-color="${colour}" stop-opacity="${strength}"/><stop offset="1" stop-color="${colour}" stop-opacity="0"/></radialGradient>`

export const circle = (x: number, y: number, radius: number, rest: string) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" ${rest}/>`

export const path = (line: string, rest: string) => `<path d="${line}" ${rest}/>`
