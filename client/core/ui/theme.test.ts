import { readFileSync } from 'node:fs'
import { describe, expect, test } from 'vitest'

type Rgb = [number, number, number]

const css = readFileSync(new URL('./theme.css', import.meta.url), 'utf8')
const block = (selector: string) => css.split(`\n${selector} {`)[1]?.split('\n}')[0] ?? ''

/** The colour over what lies below it, for tints are partly transparent. */
function colourOver(value: string, below: Rgb): Rgb {
  const hex = /^#(..)(..)(..)$/.exec(value)
  if (hex) return hex.slice(1).map((part) => Number.parseInt(part, 16)) as Rgb
  const [red, green, blue, percent] = (value.match(/[\d.]+/g) ?? []).map(Number) as number[]
  const share = (percent ?? 100) / 100
  return [red, green, blue].map(
    (part = 0, index) => part * share + (below[index] ?? 0) * (1 - share),
  ) as Rgb
}

function luminance(colour: Rgb): number {
  const [red, green, blue] = colour.map((part) => {
    const value = part / 255
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4
  }) as Rgb
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

function contrast(text: Rgb, ground: Rgb): number {
  const [low = 0, high = 0] = [luminance(text), luminance(ground)].sort((a, b) => a - b)
  return (high + 0.05) / (low + 0.05)
}

const roles = ['accent', 'success', 'warning', 'danger', 'info', 'moon']
const textOn: [text: string, grounds: string[]][] = [
  ['ink', ['', 'frame', 'fill', 'fill-hover', 'fill-active', 'accent-soft', 'lake-water']],
  [
    'muted',
    ['', 'frame', 'fill', 'fill-hover', 'accent-soft', 'danger-soft', 'moon-soft', 'lake-water'],
  ],
  ['faint', ['', 'field', 'fill']],
  ...roles.map((role): [string, string[]] => [role, ['', `${role}-soft`]]),
  ['on-accent', ['accent', 'accent-hover', 'accent-active']],
  ['on-danger', ['danger-fill', 'danger-fill-hover']],
  ['rose', ['']],
]

describe.each([
  ['light', ':root'],
  ['dark', '.dark'],
])('in the %s theme', (_name, selector) => {
  const tokens = new Map(
    [...block(selector).matchAll(/--([\w-]+): ([^;]+);/g)].map(([, name, value]) => [name, value]),
  )
  const colour = (name: string, below: Rgb) => colourOver(tokens.get(name) ?? '', below)

  test.each(['page', 'surface', 'raised'])('everything can be seen on the %s', (surface) => {
    const surfaceColour = colour(surface, [0, 0, 0])
    const tooFaint = textOn.flatMap(([text, grounds]) =>
      grounds.flatMap((ground) => {
        const below = ground ? colour(ground, surfaceColour) : surfaceColour
        const ratio = contrast(colour(text, below), below)
        return ratio < 4.5 ? [`${text} on ${ground || surface}: ${ratio.toFixed(2)}`] : []
      }),
    )
    expect(tooFaint).toEqual([])

    const markContrast = (mark: string) => contrast(colour(mark, surfaceColour), surfaceColour)
    expect(markContrast('control'), 'a switch that is off').toBeGreaterThanOrEqual(3)
    expect(markContrast('star'), 'a rating').toBeGreaterThanOrEqual(3)
  })
})
