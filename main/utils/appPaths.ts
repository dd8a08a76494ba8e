import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { app } from 'electron'

const here = import.meta.dirname

/** The first place that exists, else the first one. */
function firstExisting(first: string, ...others: string[]): string {
  return [first, ...others].find((path) => existsSync(path)) ?? first
}

export const startPagePath = (): string =>
  firstExisting(join(here, '../client/index.html'), join(here, 'client/index.html'))

export const bridgeScriptPath = (): string =>
  firstExisting(join(here, '../page-bridge/index.cjs'), join(here, 'page-bridge/index.cjs'))

/** A file of the client's "resources" folder, which an installer may put beside the program. */
export const resourcePath = (name: string): string =>
  firstExisting(
    join(app.getAppPath(), 'resources', name),
    join(process.resourcesPath ?? '', 'resources', name),
  )
