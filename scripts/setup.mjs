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

const isDebian = existsSync('/usr/bin/apt-get')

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

  const missing = install(missingPackages)
  if (missing.length === 0) return

  const how = isDebian ? ` with "sudo apt-get install ${missing.join(' ')}"` : ''
  if (!findChromium()) {
    giveUp(`No Chromium was found. Install one${how}, or name it in LUMORA_CHROMIUM.`)
  }
  console.warn(`No Chinese font was found, so most texts will be boxes. Install one${how}.`)
}

/** Takes Debian's packages where that's possible; answers what is missing afterwards. */
function install(findMissing, ...options) {
  const missing = findMissing()
  if (missing.length === 0 || !isDebian || process.getuid?.() !== 0) return missing
  console.log(`Installing ${missing.join(' and ')} …`)
  run('apt-get', ['update', '-qq'])
  const words = ['apt-get', 'install', '-y', '-qq', ...options, ...missing]
  run('env', ['DEBIAN_FRONTEND=noninteractive', ...words])
  return findMissing()
}

/** What a screen in memory takes, with real windows and keys; only tests need one. */
const screenPrograms = {
  Xvfb: 'xvfb',
  openbox: 'openbox',
  xdotool: 'xdotool',
  import: 'imagemagick',
}

export const missingForScreen = () =>
  Object.keys(screenPrograms)
    .filter((program) => spawnSync('which', [program]).status !== 0)
    .map((program) => screenPrograms[program])

/** Answers the packages that can't be had here. */
export const setUpScreen = () => install(missingForScreen, '--no-install-recommends')

const missingPackages = () =>
  [!findChromium() && 'chromium', !hasChineseFont() && 'fonts-noto-cjk'].filter(Boolean)

/** Windows and macOS bring some. */
function hasChineseFont() {
  if (process.platform !== 'linux') return true
  const found = spawnSync('fc-list', [':lang=zh', 'family'], { encoding: 'utf8' })
  return found.error === undefined && found.stdout.trim() !== ''
}

if (process.argv[1] === fileURLToPath(import.meta.url)) setUp()
