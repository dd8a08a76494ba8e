import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, readFileSync, rmSync, watchFile, writeFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as delay } from 'node:timers/promises'
import { giveUp, root, setUp } from './setup.mjs'

/**
 * `npm start` builds, starts the local platform and a client of its own; while they run, it only
 * brings that client forward.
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
if (joining && !running) {
  giveUp('No local platform is running. Start one with "npm start" first.')
}
// A client that has joined is of no use without the platform.
if (joining) watchFile(platformFile, { interval: 500 }, endWithPlatform)
await startClient(running ?? (await buildAndStartPlatform()))

async function buildAndStartPlatform() {
  setUp()
  console.log('Building the client, which may take half a minute …')
  const { buildClient } = await import('./build.mjs')
  await buildClient()
  mkdirSync(local, { recursive: true })
  const platform = await startPlatform()
  writeFileSync(platformFile, JSON.stringify(platform))
  return platform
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
  const lines = createInterface({ input: child.stdout })
  const [line] = await once(lines, 'line')
  lines.on('line', (text) => console.log(text))
  return JSON.parse(line)
}

async function startClient({ url, accounts }) {
  const userData = join(local, 'users', person)
  const env = { ...process.env, LUMORA_PLATFORM: url }
  if (joining) env.LUMORA_CLIENT_NAME = person
  const hasDisplay = process.platform !== 'linux' || env.DISPLAY || env.WAYLAND_DISPLAY
  const devToolsFile = join(userData, 'devtools-address')
  if (!hasDisplay) {
    env.LUMORA_DEVTOOLS_FILE = devToolsFile
    rmSync(devToolsFile, { force: true })
  }

  const stdio = ['inherit', 'pipe', 'pipe']
  const client = start('main/index.mjs', [`--user-data-dir=${userData}`], { stdio, env })
  client.on('exit', (code) => {
    if (!running && !ending) {
      console.log('The client has ended, and with it the local platform and whoever has joined.')
    }
    end(code ?? 1)
  })
  createInterface({ input: client.stderr }).on('line', (text) => {
    // The keyboard hook asks for a priority that only root gets, and works without it.
    if (!text.startsWith('hook_thread_proc')) console.error(text)
  })
  // One that only brings a running client forward ends before it logs anything.
  await once(client.stdout, 'data')
  // All that it logs is in its files too, and would push the accounts out of sight.
  client.stdout.resume()
  introduce({ url, accounts }, relative(process.cwd(), join(userData, 'logs')))
  if (!hasDisplay) await tellWhereToWatch(devToolsFile)
}

function introduce({ url, accounts }, logs) {
  const rows = accounts.map(
    ({ who, mobile, password, code }) =>
      `  ${who.padEnd(18)} ${mobile}   password ${password}   SMS code ${code}`,
  )
  const again = joining ? `npm run join -- ${person}` : 'npm start'
  console.log(`
澄野 is running, and logs to ${logs}. Sign in with one of these:

${rows.join('\n')}

Another person joins with "npm run join -- NAME".
No phone reaches this platform: open ${url}/pages/phone to read the last SMS, or to scan the QR code that a client shows.
A window minimised to the tray, which isn't there, comes back with "${again}" in a further terminal.
Ctrl+C ends ${joining ? 'this client' : 'everything, and so does quitting this client'}.`)
}

/** Without a display the windows are open all the same, and a browser can show and drive them. */
async function tellWhereToWatch(file) {
  while (!existsSync(file)) await delay(50)
  const { host } = new URL(readFileSync(file, 'utf8'))
  console.log(
    `There is no display, so nobody sees the windows. To watch and use them, open chrome://inspect in a Chromium, add ${host} under "Configure" and press "inspect".`,
  )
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

function endWithPlatform() {
  if (existsSync(platformFile) || ending) return
  console.log('The local platform has ended with the first client, and so does this one.')
  end()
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
