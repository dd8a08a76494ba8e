import { readText } from '@/client/core/api/readers'

const channels =
  /^rgba?\(\s*(\d{1,3})\s*,\s*(\d{1,3})\s*,\s*(\d{1,3})\s*(?:,\s*(\d+\.?\d*|\.\d+)\s*)?\)$/i

const hexByte = (value: number) =>
  Math.min(255, Math.round(value)).toString(16).toUpperCase().padStart(2, '0')

/** The server's colours go into styles, so only "#" with six or eight digits comes out. */
export function normalizeCssColor(text: string | null | undefined): string | undefined {
  const color = readText(text) ?? ''
  if (/^black$/i.test(color)) return '#000000'
  if (/^white$/i.test(color)) return '#FFFFFF'
  if (/^#?[\da-f]{3}$/i.test(color)) return `#${color.replace('#', '').replace(/./g, '$&$&')}`
  if (/^#?([\da-f]{6}|[\da-f]{8})$/i.test(color)) return `#${color.replace('#', '')}`

  const [, red, green, blue, alpha] = channels.exec(color) ?? []
  if (!red) return
  const bytes = [red, green, blue].map(Number)
  if (alpha) bytes.push(Math.min(1, Number(alpha)) * 255)
  return `#${bytes.map(hexByte).join('')}`
}
