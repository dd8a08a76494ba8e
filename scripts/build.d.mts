/**
 * Types the client's build for TypeScript callers; every option may be omitted.
 */
export function buildClient(options?: {
  target?: 'local' | 'electron'
  outDir?: string
}): Promise<void>
