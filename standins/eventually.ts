import { vi } from 'vitest'

/** Waits until the check holds, as long as a busy machine may need. */
export const eventually = <Value>(check: () => Value | Promise<Value>): Promise<Value> =>
  vi.waitFor(check, { timeout: 120_000 })
