const shown = new Set<string>()

/** Stickers roll once: in a chat that is opened again they lie still. */
export function isFirstShown(key: string): boolean {
  if (shown.has(key)) return false
  if (shown.size >= 2000) shown.clear()
  shown.add(key)
  return true
}
