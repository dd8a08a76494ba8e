/** How a badge writes a count; an empty text means that there is no badge. */
export function countLabel(count: number | undefined): string {
  if (!count || count < 0) return ''
  return count > 99 ? '99+' : String(count)
}
