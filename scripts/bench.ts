import { spawn } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import { Client, until } from '../e2e/support/client'
import { accountOf, fillPasswordForm } from '../e2e/support/signIn'
import { localSettings } from '../standins/platform/localSettings'
import { startPlatform } from '../standins/platform/server'
import { buildClient } from './build.mjs'
import { findChromium } from './chromium.mjs'

/**
 * Compares the client with what the same Chromium needs for empty pages. Both sides are taken in
 * turn, so that a busy machine slows both; the median of the rounds counts.
 */
const rounds = Number(process.argv[2] ?? 7)

Object.assign(globalThis, { lumoraLocalSettings: localSettings('http://127.0.0.1:9') })

const milliseconds = async (task: () => Promise<unknown>) => {
  const start = performance.now()
  await task()
  return performance.now() - start
}

/** A Chromium with one empty page, started afresh. */
async function openEmpty(): Promise<{ browser: Browser; pid: number; close: () => Promise<void> }> {
  const profile = mkdtempSync(join(tmpdir(), 'empty-'))
  const child = spawn(findChromium() ?? '', [
    '--headless',
    '--remote-debugging-port=0',
    `--user-data-dir=${profile}`,
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    '--no-first-run',
    'about:blank',
  ])
  const address = await new Promise<string>((resolve) => {
    child.stderr.on('data', (text) => {
      const found = /ws:\/\/[\d.:]+/.exec(String(text))
      if (found) resolve(found[0].replace('ws', 'http'))
    })
  })
  const browser = await chromium.connectOverCDP(address)
  await until('the empty page', async () => browser.contexts()[0]?.pages()[0])
  await browser
    .contexts()[0]
    ?.pages()[0]
    ?.evaluate(() => document.readyState)
  return {
    browser,
    pid: child.pid ?? 0,
    close: async () => {
      child.kill()
      await new Promise((resolve) => child.once('exit', resolve))
      rmSync(profile, { recursive: true, force: true, maxRetries: 20, retryDelay: 50 })
    },
  }
}

async function openFurtherWindow(browser: Browser): Promise<Page> {
  const session = await browser.newBrowserCDPSession()
  const context = browser.contexts()[0]
  const opened = context?.waitForEvent('page')
  await session.send('Target.createTarget', { url: 'about:blank', newWindow: true })
  const page = await opened
  if (!page) throw new Error('No page was opened')
  await page.evaluate(() => document.readyState)
  return page
}

/** What a process and all its descendants hold, with shared memory counted once. */
function memoryOf(root: number): number {
  const parents = readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .flatMap((pid) => {
      try {
        const stat = readFileSync(`/proc/${pid}/stat`, 'utf8')
        return [[Number(pid), Number(stat.slice(stat.lastIndexOf(')') + 4).split(' ')[0])]]
      } catch {
        return []
      }
    })
  const family = new Set([root])
  for (let size = 0; size !== family.size; ) {
    size = family.size
    for (const [pid = 0, parent = 0] of parents) if (family.has(parent)) family.add(pid)
  }
  return [...family].reduce((sum, pid) => {
    try {
      return (
        sum + Number(/^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8'))?.[1])
      )
    } catch {
      return sum
    }
  }, 0)
}

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0

const results = new Map<string, { client: number[]; empty: number[]; unit: string }>()
function note(what: string, unit: string, client: number, empty: number) {
  const result = results.get(what) ?? { client: [], empty: [], unit }
  result.client.push(client)
  result.empty.push(empty)
  results.set(what, result)
}

async function measureRound() {
  const platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })

  let empty = await openEmpty()
  await empty.close()
  const emptyStart = await milliseconds(async () => {
    empty = await openEmpty()
  })

  let client: Client | undefined
  let signIn: Page | undefined
  const clientStart = await milliseconds(async () => {
    client = new Client(platform.url)
    signIn = await client.window('auth')
    await signIn.getByLabel('手机号').waitFor()
  })
  if (!client || !signIn) throw new Error('The client did not start')
  note('start to usable sign-in window', 'ms', clientStart, emptyStart)

  const { mobile, password } = accountOf(platform, 'customer')
  await fillPasswordForm(signIn, mobile, password)
  const running = client
  const page = signIn
  const toMain = await milliseconds(async () => {
    await page.getByRole('button', { name: '登录', exact: true }).click()
    const main = await running.window('main')
    await main.getByRole('navigation', { name: '俱乐部' }).getByRole('button').first().waitFor()
  })
  note(
    'sign-in to usable main window',
    'ms',
    toMain,
    await milliseconds(() => openFurtherWindow(empty.browser)),
  )

  if (process.platform === 'linux') {
    await new Promise((resolve) => setTimeout(resolve, 2000))
    note(
      'memory with the same number of windows',
      'MB',
      memoryOf(running.pid) / 1024,
      memoryOf(empty.pid) / 1024,
    )
  }

  await running.stop()
  await empty.close()
  await platform.close()
}

/** The script that each kind of window loads, as its own page counts it. */
async function measureScripts() {
  const platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
  const client = new Client(platform.url)
  const loaded = async (page: Page) => {
    await page.waitForLoadState('networkidle')
    return page.evaluate(async () => {
      const scripts = performance
        .getEntriesByType('resource')
        .filter(({ name }) => /\.js$/.test(name))
      const bodies = await Promise.all(scripts.map(({ name }) => fetch(name).then((r) => r.text())))
      return bodies.reduce((sum, body) => sum + body.length, 0)
    })
  }
  const signIn = await client.window('auth')
  const bytes: Record<string, number> = { 'sign-in': await loaded(signIn) }
  bytes['IM host'] = await loaded(await client.window('imHost'))
  const { mobile, password } = accountOf(platform, 'customer')
  await fillPasswordForm(signIn, mobile, password)
  await signIn.getByRole('button', { name: '登录', exact: true }).click()
  const main = await client.window('main')
  bytes.main = await loaded(main)
  await main.evaluate(() =>
    window.AppBridge?.window.openFloating({ kind: 'voice', title: '语音房', roomId: 1 }),
  )
  bytes.floating = await loaded(await client.window('floating'))
  await main.evaluate(() => window.AppBridge?.window.openMessageWindow())
  bytes.message = await loaded(await client.window('message'))
  await client.stop()
  await platform.close()
  return bytes
}

await buildClient()
for (let round = 1; round <= rounds; round++) {
  await measureRound()
  process.stdout.write(`\rround ${round} of ${rounds}`)
}

console.log('\n')
for (const [what, { client, empty, unit }] of results) {
  const [own, bare] = [median(client), median(empty)]
  const ratio = (own / bare).toFixed(2)
  console.log(
    `${what.padEnd(42)} ${ratio}   (${own.toFixed(0)} against ${bare.toFixed(0)} ${unit})`,
  )
}
console.log('\nScript that each kind of window loads:')
for (const [kind, bytes] of Object.entries(await measureScripts())) {
  console.log(`${kind.padEnd(42)} ${(bytes / 1024).toFixed(0)} KB`)
}
process.exit(0)
