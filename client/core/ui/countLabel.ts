/** How a badge writes a count; an empty text means that there is no badge. */
export function countLabel(count: number | undefined): string {
  if (!count || count < 0) return ''
  return count > 99 ? '99+' : String(count)
}

/** What a button with a badge is called where the badge can't be seen. */
export function nameWithUnread(name: string, count: number | undefined): string {
  const label = countLabel(count)
  return label ? `${name}，${label} 条未读` : name
}
