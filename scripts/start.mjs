import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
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

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, end)

if (!/^[\w-]+$/.test(person)) giveUp('The name may hold letters, digits, "-" and "_".')

if (joining) {
  const platform = readPlatform()
  if (!platform) giveUp('No local platform is running. Start one with "npm start" first.')
  startClient(platform.url)
} else {
  setUp()
  const { buildClient } = await import('./build.mjs')
  await buildClient()
  mkdirSync(local, { recursive: true })
  const platform = await startPlatform()
  writeFileSync(platformFile, JSON.stringify({ ...platform, pid: process.pid }))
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
  child.on('exit', (code) => end(code ?? 0))
  for await (const line of createInterface({ input: child.stdout })) return JSON.parse(line)
  return giveUp('The local platform did not start.')
}

function startClient(url) {
  const client = start('main/index.mjs', [`--user-data-dir=${join(local, 'users', person)}`], {
    stdio: 'inherit',
    env: { ...process.env, LUMORA_PLATFORM: url },
  })
  client.on('exit', (code) => end(code ?? 0))
}

function introduce({ url, accounts }) {
  console.log(`\n澄野 is starting. The local platform answers at ${url}.\n`)
  console.log('Sign in with one of these:')
  for (const { who, mobile, password, code } of accounts) {
    console.log(`  ${who.padEnd(24)} ${mobile}   password ${password}   SMS code ${code}`)
  }
  console.log('\nA second person joins with "npm run join". Ctrl+C ends everything.\n')
}

function readPlatform() {
  if (!existsSync(platformFile)) return null
  const platform = JSON.parse(readFileSync(platformFile, 'utf8'))
  try {
    process.kill(platform.pid, 0)
    return platform
  } catch {
    return null
  }
}

let ending = false
function end(code) {
  if (ending) return
  ending = true
  if (!joining) rmSync(platformFile, { force: true })
  for (const child of children) child.kill()
  const wait = () => (children.size > 0 ? setTimeout(wait, 50) : process.exit(Number(code) || 0))
  wait()
}
