/**
 * Types the plain JavaScript builder for TypeScript callers; with `local`, `define` is ignored.
 */
export function buildBridgeScript(options: {
  entry: string
  outDir: string
  local: boolean
  define?: Record<string, string>
  alias?: Record<string, string>
}): Promise<unknown>
