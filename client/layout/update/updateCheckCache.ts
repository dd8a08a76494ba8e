import type { UpdateCheckResult } from '@/shared/ipc/UpdateIpc'

const freshForMs = 5 * 60_000

let cached: { result: UpdateCheckResult; at: number } | undefined

/** The last answer, a failed one too, while it is fresh. */
export function readCachedUpdateCheck(): UpdateCheckResult | undefined {
  if (cached && Date.now() - cached.at > freshForMs) cached = undefined
  return cached?.result
}

export function storeUpdateCheck(result: UpdateCheckResult): void {
  cached = { result, at: Date.now() }
}

export function clearUpdateCheckCache(): void {
  cached = undefined
}
