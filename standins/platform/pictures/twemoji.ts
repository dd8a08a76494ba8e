import { existsSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'

const folder = dirname(createRequire(import.meta.url).resolve('@twemoji/svg/package.json'))

/** An emoji by its code points, such as "1f600"; nothing for those that have no picture. */
export function twemoji(name: string): string {
  const file = join(folder, `${name}.svg`)
  return existsSync(file) ? readFileSync(file, 'utf8') : ''
}
