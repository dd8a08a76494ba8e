/**
 * Writes a byte count in steps of 1024, up to MB: 1536 gives "1.5 KB".
 */
const kilobyte = 1024

export function formatFileSize(bytes: number): string {
  if (bytes < kilobyte) return `${bytes} B`
  const isSmall = bytes < kilobyte ** 2
  return `${(bytes / kilobyte ** (isSmall ? 1 : 2)).toFixed(1)} ${isSmall ? 'KB' : 'MB'}`
}
