import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** Everything that tests and their clients leave in the temporary folder goes with them. */
export default function useOwnTemporaryFolder() {
  const folder = mkdtempSync(join(tmpdir(), 'lumora-tests-'))
  Object.assign(process.env, { TMPDIR: folder, TEMP: folder, TMP: folder })
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 50 })
}
