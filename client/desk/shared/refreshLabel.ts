/** How long ago a list was loaded, in steps of ten seconds. */
export function refreshLabel(seconds: number): string {
  const tens = Math.floor((seconds % 60) / 10) * 10
  const minutes = Math.floor(seconds / 60)
  const hours = Math.floor(minutes / 60)
  if (seconds < 10) return '刚刚'
  if (minutes < 1) return `${tens}秒前`
  if (hours < 1) return tens > 0 ? `${minutes}分${tens}秒前` : `${minutes}分钟前`
  return hours < 24 ? `${hours}小时前` : `${Math.floor(hours / 24)}天前`
}
