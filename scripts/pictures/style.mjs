/**
 * What all pictures share. Light falls from above: every fill runs from a lighter top to a deeper
 * foot, and is named by its colour: `url(#teal)`.
 */
const fills = {
  moon: ['#fff8e3', '#fcdc94'],
  gold: ['#ffdf85', '#f2a033'],
  coral: ['#ff9f8e', '#e8545a'],
  blue: ['#8fbcff', '#3f78e0'],
  teal: ['#7be4f1', '#178ba2'],
  white: ['#ffffff', '#b5eef6'],
  grey: ['#aab3bc', '#69737d'],
}

/** A fill from top to foot: colours at even steps, or [place, colour, opacity]. */
export const fade = (id, ...colours) => `
  <linearGradient id="${id}" x2="0" y2="1">
    ${colours
      .map((colour, index) => {
        const [place, tone, opacity = 1] = Array.isArray(colour)
          ? colour
          : [index / (colours.length - 1), colour]
        return `<stop offset="${place}" stop-color="${tone}" stop-opacity="${opacity}"/>`
      })
      .join('')}
  </linearGradient>`

const shared = Object.entries(fills)
  .map(([name, colours]) => fade(name, ...colours))
  .join('')

export const svg = (width, height, body) => `
  <svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">
    <defs>${shared}</defs>
    ${body}
  </svg>`

/** A stroke with round ends. */
export const line = (path, width = 4, colour = '#fff') =>
  `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`

export const words = (x, y, size, text, rest = '') =>
  `<text x="${x}" y="${y}" font-family="Noto Sans CJK SC" font-weight="700" font-size="${size}" fill="#fff" ${rest}>${text}</text>`
