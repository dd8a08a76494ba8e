import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import type { WindowRole } from '@/shared/windowRole'
import type { hands } from '@/standins/electron/hands'

const root = process.cwd()
const build = process.env.LUMORA_BUILD ?? join(root, 'dist/local')
const pictures = process.env.LUMORA_PICTURES ?? join(root, 'e2e/pictures')

type Hands = {
  [Act in keyof typeof hands]: (
    ...args: Parameters<(typeof hands)[Act]>
  ) => Promise<Awaited<ReturnType<(typeof hands)[Act]>>>
}

interface StartOptions {
  /** A folder of an earlier client, to start it again. */
  userData?: string
  env?: Record<string, string>
}

/** One running client: the desktop process of the built client and its windows. */
export class Client {
  readonly userData: string
  private readonly desktop: ChildProcess
  private readonly devTools: string
  private browser?: Browser
  private readonly ended: Promise<number | null>
  output = ''
  /** The user outside of the pages: tray, notifications, file dialogs, keys of the whole system. */
  readonly hands = new Proxy({} as Hands, {
    get:
      (_, act) =>
      (...args: unknown[]) =>
        this.ask({ act, args }),
  })
  private lastQuestion = 0

  constructor(platform: string, options: StartOptions = {}) {
    this.userData = options.userData ?? mkdtempSync(join(tmpdir(), 'client-'))
    this.devTools = join(this.userData, 'devtools-address')
    rmSync(this.devTools, { force: true })
    this.desktop = spawn(
      process.execPath,
      [join(build, 'main/index.mjs'), `--user-data-dir=${this.userData}`],
      {
        stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
        serialization: 'advanced',
        env: {
          ...process.env,
          DISPLAY: '',
          LUMORA_PLATFORM: platform,
          LUMORA_DEVTOOLS_FILE: this.devTools,
          ...options.env,
        },
      },
    )
    this.ended = new Promise((resolve) => this.desktop.once('exit', resolve))
    for (const stream of [this.desktop.stdout, this.desktop.stderr]) {
      stream?.on('data', (chunk) => {
        this.output += chunk
      })
    }
  }

  get pid(): number {
    return this.desktop.pid ?? 0
  }

  /** The page of a window, once it is open. */
  async window(role: WindowRole): Promise<Page> {
    const browser = await this.connect()
    return until(`the ${role} window`, async () => {
      for (const page of browser.contexts().flatMap((context) => context.pages())) {
        const own = await page.evaluate(() => window.AppBridge?.role).catch(() => undefined)
        if (own === role) return page
      }
      return undefined
    })
  }

  async hasWindow(role: WindowRole): Promise<boolean> {
    const browser = await this.connect()
    const pages = browser.contexts().flatMap((context) => context.pages())
    const roles = await Promise.all(
      pages.map((page) => page.evaluate(() => window.AppBridge?.role).catch(() => undefined)),
    )
    return roles.includes(role)
  }

  /** Waits until the desktop process has ended and gives its exit code. */
  async exit(): Promise<number | null> {
    return this.ended
  }

  /** Ends the client however it stands, and keeps its folder for another start. */
  async stop(): Promise<void> {
    await this.browser?.close().catch(() => undefined)
    this.desktop.kill()
    await this.ended
  }

  log(): string {
    const folder = join(this.userData, 'logs')
    const today = new Date()
    const day = [today.getFullYear(), today.getMonth() + 1, today.getDate()]
      .map((part) => String(part).padStart(2, '0'))
      .join('-')
    return readFileSync(join(folder, `app-${day}.log`), 'utf8')
  }

  private ask(question: object): Promise<unknown> {
    const id = ++this.lastQuestion
    return new Promise((resolve) => {
      const hear = (reply: { id: number; answer: unknown }) => {
        if (reply.id !== id) return
        this.desktop.off('message', hear)
        resolve(reply.answer)
      }
      this.desktop.on('message', hear)
      this.desktop.send({ id, ...question })
    })
  }

  private async connect(): Promise<Browser> {
    if (this.browser) return this.browser
    const address = await until('the browser', async () => {
      if (this.desktop.exitCode !== null) throw new Error(`The client has ended:\n${this.output}`)
      return existsSync(this.devTools) ? readFileSync(this.devTools, 'utf8').trim() : undefined
    })
    this.browser = await chromium.connectOverCDP(address)
    return this.browser
  }
}

/** Asks again and again until there is an answer. */
export async function until<Answer>(
  what: string,
  ask: () => Promise<Answer | undefined | false>,
  limit = 20_000,
): Promise<Answer> {
  const end = Date.now() + limit
  while (Date.now() < end) {
    const answer = await ask()
    if (answer) return answer
    await new Promise((resolve) => setTimeout(resolve, 50))
  }
  throw new Error(`Waited ${limit} ms for ${what}`)
}

/** Keeps a picture for looking at. */
export async function picture(page: Page, name: string): Promise<void> {
  mkdirSync(pictures, { recursive: true })
  await page.screenshot({ path: join(pictures, `${name}.png`), animations: 'disabled' })
}
