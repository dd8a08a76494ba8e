import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { chromium } from 'playwright-core'
import { WebSocket } from 'ws'
import { build, Client } from '@/e2e/support/client'
import { accountOf, fillPasswordForm } from '@/e2e/support/signIn'
import { localSettings } from '@/standins/platform/localSettings'
import { startPlatform } from '@/standins/platform/server'
import { buildClient } from './build.mjs'
import { findChromium } from './chromium.mjs'
import { processTree, readProcess } from './processTree'

/**
 * Compares the client with an ordinary Chromium that shows empty pages. Both have been started
 * before, as on any day but the first. They take turns, so that a busy machine slows both, and the
 * median of the rounds counts.
 */
const rounds = Number(process.argv[2] ?? 7)
const folder = mkdtempSync(join(tmpdir(), 'bench-'))
const limit = 30_000
/** How long the platform thinks about each call when a remembered session leads on. */
const answerTime = 80

const signInWindow = { page: /#\/auth$/, control: '[type=tel]' }
const mainWindow = { page: /#\/$/, control: 'nav[aria-label=俱乐部] button' }

async function command(address: string, method: string, params: object) {
  const socket = new WebSocket(address)
  await once(socket, 'open')
  socket.send(JSON.stringify({ id: 1, method, params }))
  const [answer] = await once(socket, 'message')
  socket.close()
  return JSON.parse(String(answer)).result
}

/**
 * Runs a script in a page as soon as the page is there. A driver of browsers, which holds every new
 * page up for a while, would be measured along with it.
 */
async function run<Value>(browser: string, page: RegExp, expression: string): Promise<Value> {
  for (const end = Date.now() + limit; Date.now() < end; await delay(5)) {
    const pages = (await (await fetch(`${browser}/json/list`)).json()) as Record<string, string>[]
    const address = pages.find(({ url = '' }) => page.test(url))?.webSocketDebuggerUrl
    if (!address) continue
    const script = { expression, awaitPromise: true, returnByValue: true }
    const answer = await command(address, 'Runtime.evaluate', script)
    // It was still the empty page that a new window begins with.
    if (!answer) continue
    const { result, exceptionDetails } = answer
    if (exceptionDetails) throw new Error(`Failed in the page: ${expression}`)
    return result.value
  }
  throw new Error(`There is no page ${page}`)
}

/** Resolves with the first picture of the page that shows such an element. */
const appears = (selector: string) => `new Promise((resolve, reject) => {
  setTimeout(reject, ${limit})
  const look = () => document.querySelector('${selector}') ? resolve() : requestAnimationFrame(look)
  requestAnimationFrame(look)
})`

/** Resolves when the window can be seen and has such a control. */
const isUsable = ({ control }: typeof mainWindow) => `${appears(control)}.then(async () => {
  while (!(await AppBridge.window.getState()).visible);
})`

async function timed<Value>(task: () => Promise<Value>): Promise<[Value, number]> {
  const start = performance.now()
  return [await task(), performance.now() - start]
}

async function startEmpty() {
  const program = findChromium()
  if (!program) throw new Error('No Chromium was found. Name one in LUMORA_CHROMIUM.')
  const child = spawn(program, [
    '--headless',
    '--remote-debugging-port=0',
    `--user-data-dir=${join(folder, 'empty')}`,
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    '--no-first-run',
    'about:blank',
  ])
  let address: string | undefined
  while (!address) address = /ws:\S+/.exec(String(await once(child.stderr, 'data')))?.[0]
  const browser = `http://${new URL(address).host}`
  await run(browser, /^about:blank$/, appears('body'))
  return { child, address, browser }
}

async function startClient(window = signInWindow) {
  const client = new Client(platform.url, { userData: join(folder, 'client') })
  const browser = await client.address()
  await run(browser, window.page, isUsable(window))
  return { client, browser }
}

async function fillIn(browser: string) {
  const driver = await chromium.connectOverCDP(browser)
  const pages = driver.contexts().flatMap((context) => context.pages())
  const page = pages.find((one) => one.url().endsWith('#/auth'))
  const { mobile, password } = accountOf(platform, 'customer')
  if (page) await fillPasswordForm(page, mobile, password)
  await driver.close()
}

/** What a process and all its descendants hold, in MB, with shared memory counted once. */
function memoryOf(root: number): number {
  const held = (pid: number) =>
    Number(/^Pss:\s+(\d+)/m.exec(readProcess(pid, 'smaps_rollup'))?.[1] ?? 0)
  return processTree(root).reduce((sum, pid) => sum + held(pid) / 1024, 0)
}

/** The client's number and the one of the empty pages, by what was measured. */
type Round = Record<string, [number, number]>

async function measureRound(): Promise<Round> {
  const [empty, emptyStart] = await timed(startEmpty)
  const [{ client, browser }, clientStart] = await timed(startClient)

  await fillIn(browser)
  // Nobody types as fast as that.
  await delay(1000)
  const [, furtherWindow] = await timed(async () => {
    const page = { url: 'about:blank#further', newWindow: true }
    await command(empty.address, 'Target.createTarget', page)
    await run(empty.browser, /#further$/, appears('body'))
  })
  const [, signIn] = await timed(async () => {
    await run(browser, signInWindow.page, `document.querySelector('[type=submit]').click()`)
    await run(browser, mainWindow.page, isUsable(mainWindow))
  })
  const round: Round = {
    'start to usable sign-in window, ms': [clientStart, emptyStart],
    'sign-in to usable main window, ms': [signIn, furtherWindow],
  }
  if (process.platform === 'linux') {
    await delay(2000)
    round['memory with two pages, MB'] = [memoryOf(client.pid), memoryOf(empty.child.pid ?? 0)]
  }

  await client.stop()

  platform.control.break({ delay: answerTime })
  const [remembered, rememberedStart] = await timed(() => startClient(mainWindow))
  round['remembered: start to main window, ms'] = [rememberedStart, emptyStart]
  platform.control.mend()
  await run(remembered.browser, mainWindow.page, 'AppBridge.auth.logout()')
  await remembered.client.stop()

  empty.child.kill()
  await once(empty.child, 'exit')
  return round
}

/** The script that each kind of window has loaded when it comes to rest, in KB. */
async function measureScripts(): Promise<Record<string, number>> {
  const { client, browser } = await startClient()
  const loadedBy = (page: RegExp) =>
    run<number>(
      browser,
      page,
      `new Promise((resolve) => setTimeout(resolve, 1000)).then(() => {
        const files = performance.getEntriesByType('resource').filter(({ name }) => /\\.js$/.test(name))
        return files.reduce((sum, { decodedBodySize }) => sum + decodedBodySize / 1024, 0)
      })`,
    )
  const scripts = {
    'sign-in': await loadedBy(/#\/auth$/),
    'IM host': await loadedBy(/#\/im-host$/),
  }
  await fillIn(browser)
  await run(browser, /#\/auth$/, `document.querySelector('[type=submit]').click()`)
  const main = await loadedBy(/#\/$/)
  const voice = `{ kind: 'voice', title: '语音房', roomId: 1 }`
  await run(browser, /#\/$/, `AppBridge.window.openFloating(${voice})`)
  const floating = await loadedBy(/#\/floating/)
  await run(browser, /#\/$/, 'AppBridge.window.openMessageWindow()')
  const message = await loadedBy(/#\/message/)
  await client.stop()
  return { ...scripts, main, floating, message }
}

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0
const tell = (name: string, text: string) => console.log(`${name.padEnd(38)} ${text}`)

await buildClient({ outDir: build })
Object.assign(globalThis, { lumoraLocalSettings: localSettings('http://127.0.0.1:9') })
const platform = await startPlatform()
platform.control.captcha({ behaviour: 'pass' })

await measureRound()
const measured: Round[] = []
for (let round = 1; round <= rounds; round++) {
  measured.push(await measureRound())
  process.stdout.write(`\rround ${round} of ${rounds}`)
}

tell('\n\nThe client against empty pages', '')
for (const name of Object.keys(measured[0] ?? {})) {
  const client = median(measured.map((round) => round[name]?.[0] ?? 0))
  const empty = median(measured.map((round) => round[name]?.[1] ?? 0))
  tell(name, `${(client / empty).toFixed(2)}   (${client.toFixed(0)} against ${empty.toFixed(0)})`)
}
if (process.platform !== 'linux') tell('memory', 'not measured: only Linux tells what is shared')

tell('\nScript that each kind of window loads', '')
for (const [kind, size] of Object.entries(await measureScripts()))
  tell(kind, `${size.toFixed(0)} KB`)

await platform.close()
rmSync(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 50 })
process.exit(0)
