import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { findChromium } from './chromium.mjs'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))

/** Ends the command with one sentence for the person who typed it. */
export function giveUp(sentence) {
  console.error(`\n${sentence}`)
  process.exit(1)
}

const run = (command, args) =>
  spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    // npm is a script file on Windows.
    shell: process.platform === 'win32',
  }).status === 0

/** Everything that the commands of this repo need, installed when it's missing or out of date. */
export function setUp() {
  const [major, minor] = process.versions.node.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 19)) {
    giveUp(`Node.js 20.19 or later is needed; this is ${process.versions.node}.`)
  }
  if (!packagesAreCurrent()) {
    console.log('Installing packages …')
    if (!run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'])) {
      giveUp('The packages could not be installed; npm says why above.')
    }
  }
  ensureChromium()
}

/** Compares what npm has installed with what package-lock.json asks for. */
function packagesAreCurrent() {
  const installedFile = join(root, 'node_modules/.package-lock.json')
  if (!existsSync(installedFile)) return false
  const read = (file) => JSON.parse(readFileSync(file, 'utf8')).packages
  const installed = read(installedFile)
  return Object.entries(read(join(root, 'package-lock.json'))).every(
    ([path, { version, optional }]) =>
      path === '' || (installed[path] ? installed[path].version === version : optional),
  )
}

function ensureChromium() {
  const chosen = process.env.LUMORA_CHROMIUM
  if (chosen && !findChromium()) giveUp(`LUMORA_CHROMIUM names no program: ${chosen}`)

  const isDebian = existsSync('/usr/bin/apt-get')
  let missing = missingPackages()
  if (missing.length > 0 && isDebian && process.getuid?.() === 0) {
    console.log(`Installing ${missing.join(' and ')} …`)
    run('apt-get', ['update', '-qq'])
    run('env', ['DEBIAN_FRONTEND=noninteractive', 'apt-get', 'install', '-y', '-qq', ...missing])
    missing = missingPackages()
  }
  if (missing.length === 0) return

  const how = isDebian ? ` with "sudo apt-get install ${missing.join(' ')}"` : ''
  if (!findChromium()) {
    giveUp(`No Chromium was found. Install one${how}, or name it in LUMORA_CHROMIUM.`)
  }
  console.warn(`No Chinese font was found, so most texts will be boxes. Install one${how}.`)
}

const missingPackages = () =>
  [!findChromium() && 'chromium', !hasChineseFont() && 'fonts-noto-cjk'].filter(Boolean)

/** Windows and macOS bring some. */
function hasChineseFont() {
  if (process.platform !== 'linux') return true
  const found = spawnSync('fc-list', [':lang=zh', 'family'], { encoding: 'utf8' })
  return found.error === undefined && found.stdout.trim() !== ''
}

if (process.argv[1] === fileURLToPath(import.meta.url)) setUp()
