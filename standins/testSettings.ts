import pageConsole from 'node:console'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { localSettings } from './platform/localSettings'

// No platform listens here; a test that wants one starts it and lays its settings over these.
const settings = localSettings('http://127.0.0.1:9')
// Tests with a page read the second name: there the build's replacement runs before this file.
Object.assign(globalThis, { lumoraLocalSettings: settings, __BUILD_SETTINGS__: settings })

// Nor does a test write into the client that somebody uses on this machine.
process.argv.push(`--user-data-dir=${mkdtempSync(join(tmpdir(), 'user-data-'))}`)

// What a page reports by itself, such as a request that broke off, belongs to the output of its test.
Object.assign(pageConsole, { warn: console.warn, error: console.error })

// The desktop process writes the same into its log file.
Object.assign(process.stdout, { write: () => true })
