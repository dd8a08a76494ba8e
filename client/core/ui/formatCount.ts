const tenThousand = 10_000

/** Large counts are written in units of 10000, with one decimal while that tells a difference. */
export function formatCount(value: unknown): string {
  const count = Number(value) || 0
  if (count < tenThousand) return String(count)
  return `${(count / tenThousand).toFixed(count < 10 * tenThousand ? 1 : 0)}万`
}
