import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import { preparedRoute, type WindowRole } from '@/shared/windowRole'
import { remoteControl } from '@/standins/electron/remoteControl'

const root = process.cwd()
export const build = process.env.LUMORA_BUILD ?? join(root, 'dist/local')
export const pictures = process.env.LUMORA_PICTURES ?? join(root, 'e2e/pictures')

const controlSecret = 'journey'

/** As long as a busy machine may need for a step. */
const patience = 60_000

/** The first part of a page's route, in the windows that aren't the main one. */
const routes: Partial<Record<string, WindowRole | 'nobody'>> = {
  prepared: 'nobody',
  auth: 'auth',
  'im-host': 'imHost',
  floating: 'floating',
  message: 'message',
  'screen-share-popup': 'screenSharePopup',
}

interface StartOptions {
  /** A folder of an earlier client, to start it again. */
  userData?: string
  env?: Record<string, string>
  /** Another program than that of the local build. */
  program?: string
}

/** One running client: the desktop process of the built client and its windows. */
export class Client {
  readonly userData: string
  private readonly desktop: ChildProcess
  private readonly devTools: string
  private browser?: Browser
  private readonly ended: Promise<number | null>
  output = ''
  /** The user and the system around the windows. */
  readonly control: ReturnType<typeof remoteControl>

  constructor(platform: string, options: StartOptions = {}) {
    this.userData = options.userData ?? mkdtempSync(join(tmpdir(), 'client-'))
    this.devTools = join(this.userData, 'devtools-address')
    rmSync(this.devTools, { force: true })
    this.control = remoteControl(this.userData, controlSecret)
    this.desktop = spawn(
      process.execPath,
      [options.program ?? join(build, 'main/index.mjs'), `--user-data-dir=${this.userData}`],
      {
        env: {
          ...process.env,
          LUMORA_HEADLESS: '1',
          LUMORA_PLATFORM: platform,
          LUMORA_DEVTOOLS_FILE: this.devTools,
          LUMORA_CONTROL: controlSecret,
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
  async window(role: Exclude<WindowRole, 'imHost'>): Promise<Page> {
    return until(`the ${role} window`, async () => {
      for (const page of await this.pages()) {
        if ((await roleOf(page)) === role) return page
      }
      return undefined
    })
  }

  /** The page of a window that shows something of the web. */
  async webPage(address: string): Promise<Page> {
    return until(address, async () =>
      (await this.pages()).find((page) => page.url().startsWith(address)),
    )
  }

  async hasWindow(role: WindowRole): Promise<boolean> {
    const roles = await Promise.all((await this.pages()).map(roleOf))
    return roles.includes(role)
  }

  /** The window as the user sees it, with its place and state; none when it isn't open. */
  async look(role: WindowRole) {
    const windows = await this.control.windows()
    return windows.find(({ url }) => {
      const [, route] = /^http:\/\/client\.localhost\/.*#\/([\w-]*)/.exec(url) ?? []
      return route !== undefined && (routes[route] ?? 'main') === role
    })
  }

  /** In the one page that nobody sees, and that a driver of browsers doesn't find either. */
  async runInImHost(code: string): Promise<unknown> {
    const { id } = await until('the messaging page', () => this.look('imHost'))
    return this.control.runInPage(id, code)
  }

  /** Where drivers of browsers reach the windows. */
  async address(): Promise<string> {
    return until('the browser', async () => {
      if (this.desktop.exitCode !== null) throw new Error(`The client has ended:\n${this.output}`)
      return existsSync(this.devTools) && readFileSync(this.devTools, 'utf8')
    })
  }

  /** Waits until the desktop process has ended and gives its exit code. */
  async exit(): Promise<number | null> {
    return this.ended
  }

  /** Ends the client however it stands, and keeps its folder for another start. */
  async stop(): Promise<void> {
    await this.browser?.close().catch(() => undefined)
    this.desktop.kill()
    // A message window that has the focus takes the first request for itself.
    const again = setInterval(() => this.desktop.kill(), 1000)
    await this.ended
    clearInterval(again)
  }

  log(): string {
    const folder = join(this.userData, 'logs')
    // A test may run past midnight, when the next day's file begins.
    const files = readdirSync(folder)
      .filter((name) => name.endsWith('.log'))
      .sort()
    return files.map((file) => readFileSync(join(folder, file), 'utf8')).join('')
  }

  private async pages(): Promise<Page[]> {
    return (await this.connect()).contexts().flatMap((context) => context.pages())
  }

  private async connect(): Promise<Browser> {
    if (!this.browser) {
      this.browser = await chromium.connectOverCDP(await this.address())
      for (const context of this.browser.contexts()) context.setDefaultTimeout(patience)
    }
    return this.browser
  }
}

/** The main window that is prepared while somebody signs in doesn't count yet. */
const roleOf = (page: Page): Promise<WindowRole | undefined> =>
  page
    .evaluate(
      (waiting) => (location.hash === waiting ? undefined : window.AppBridge?.role),
      `#${preparedRoute}`,
    )
    .catch(() => undefined)

/** Asks again and again until there is an answer. */
export async function until<Answer>(
  what: string,
  ask: () => Promise<Answer | undefined | false>,
  limit = patience,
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

/** The server acts on the next call of a path, and its answer never comes. */
export const loseAnswer = (page: Page, path: string) =>
  page.route(
    `**/api${path}`,
    async (route) => {
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
