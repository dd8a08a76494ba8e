import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as delay } from 'node:timers/promises'
import { giveUp, root, setUp } from './setup.mjs'

/**
 * `npm start` builds, starts the local platform and a client of its own.
 * `npm run join -- NAME` starts a further client against that platform, so that two people can
 * meet on one machine; NAME keeps their settings and sign-in apart.
 */
const joining = process.argv[2] === 'join'
const person = process.argv[3] ?? (joining ? 'second' : 'first')
const local = join(root, '.local')
const platformFile = join(local, 'platform.json')
const children = new Set()
let ending = false

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, end)

if (!/^[\w-]+$/.test(person)) giveUp('The name may hold letters, digits, "-" and "_".')

const running = await findPlatform()
if (joining) {
  if (!running) giveUp('No local platform is running. Start one with "npm start" first.')
  startClient(running.url)
} else {
  if (running)
    giveUp('The client is running already. "npm run join" starts a second one beside it.')
  setUp()
  const { buildClient } = await import('./build.mjs')
  await buildClient()
  mkdirSync(local, { recursive: true })
  const platform = await startPlatform()
  writeFileSync(platformFile, JSON.stringify(platform))
  introduce(platform)
  startClient(platform.url)
}

function start(script, args, options) {
  const child = spawn(process.execPath, [join(root, 'dist/local', script), ...args], options)
  children.add(child)
  child.on('exit', () => children.delete(child))
  return child
}

async function startPlatform() {
  const child = start('platform/index.mjs', [], { stdio: ['ignore', 'pipe', 'inherit'] })
  child.on('exit', (code) => {
    rmSync(platformFile, { force: true })
    // When it couldn't start, it has said why.
    end(code ?? 1)
  })
  const [line] = await once(createInterface({ input: child.stdout }), 'line')
  return JSON.parse(line)
}

function startClient(url) {
  const userData = join(local, 'users', person)
  const env = { ...process.env, LUMORA_PLATFORM: url }
  const hasDisplay = process.platform !== 'linux' || env.DISPLAY || env.WAYLAND_DISPLAY
  if (!hasDisplay) {
    env.LUMORA_DEVTOOLS_FILE = join(userData, 'devtools-address')
    tellWhereToWatch(env.LUMORA_DEVTOOLS_FILE)
  }
  const client = start('main/index.mjs', [`--user-data-dir=${userData}`], { stdio: 'inherit', env })
  client.on('exit', (code) => end(code ?? 1))
}

/** Without a display the windows are open all the same, and a browser can show and drive them. */
async function tellWhereToWatch(file) {
  rmSync(file, { force: true })
  while (!existsSync(file)) await delay(50)
  const { host } = new URL(readFileSync(file, 'utf8'))
  console.log(
    `There is no display, so nobody sees the windows. To watch and use them, open chrome://inspect in a Chromium, add ${host} under "Configure" and press "inspect".`,
  )
}

function introduce({ url, accounts }) {
  console.log(`\n澄野 is starting. The local platform answers at ${url}.\n`)
  console.log('Sign in with one of these:')
  for (const { who, mobile, password, code } of accounts) {
    console.log(`  ${who.padEnd(24)} ${mobile}   password ${password}   SMS code ${code}`)
  }
  console.log('\nA second person joins with "npm run join". Ctrl+C ends everything.\n')
}

/** The platform of this checkout, when one answers. */
async function findPlatform() {
  if (!existsSync(platformFile)) return null
  const platform = JSON.parse(readFileSync(platformFile, 'utf8'))
  return fetch(platform.url).then(
    () => platform,
    () => null,
  )
}

function end(code) {
  if (ending) return
  ending = true
  const endAll = () => {
    for (const child of children) child.kill()
  }
  endAll()
  // A message window that has the focus takes the first request for itself.
  setInterval(endAll, 1000)
  const wait = () => (children.size > 0 ? setTimeout(wait, 50) : process.exit(Number(code) || 0))
  wait()
}
