/**
 * What all pictures share. Light falls from above: every fill runs from a lighter top to a deeper
 * foot, and is named by its colour: `url(#teal)`.
 */
const fills = {
  moon: ['#fff8e3', '#fcdc94'],
  gold: ['#ffdf85', '#f2a033'],
  coral: ['#ff9f8e', '#e8545a'],
  violet: ['#b9a6ff', '#6f5be0'],
  blue: ['#8fbcff', '#3f78e0'],
  green: ['#8ee6ab', '#2aa56b'],
  teal: ['#7be4f1', '#178ba2'],
  white: ['#ffffff', '#b5eef6'],
  grey: ['#aab3bc', '#69737d'],
}

const gradients = Object.entries(fills)
  .map(
    ([name, [top, foot]]) => `
    <linearGradient id="${name}" x2="0" y2="1">
      <stop stop-color="${top}"/><stop offset="1" stop-color="${foot}"/>
    </linearGradient>`,
  )
  .join('')

export const svg = (width, height, body) => `
  <svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">
    <defs>${gradients}</defs>
    ${body}
  </svg>`

/** A stroke with round ends. */
export const line = (path, width = 4, colour = '#fff') =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`

export const words = (x, y, size, text, rest = '') =>
  `<text x="${x}" y="${y}" font-family="Noto Sans CJK SC" font-weight="700" font-size="${size}" fill="#fff" ${rest}>${text}</text>`
