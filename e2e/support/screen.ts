import { type ChildProcess, execFileSync, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { missingForScreen } from '@/scripts/setup.mjs'
import { pictures, until } from './client'

/** What the window manager draws beside and above a window, counted twice by xdotool. */
const frame = { left: 1, top: 20 }

/** Whether this machine has what a screen of its own takes; `npm test` installs it where it can. */
export const canOpenScreen = missingForScreen().length === 0

/** A screen in memory with a window manager, for what only real windows and keys can show. */
export class Screen {
  private constructor(
    readonly display: string,
    private readonly processes: ChildProcess[],
  ) {}

  static async open(): Promise<Screen> {
    const server = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1920x1080x24'], {
      stdio: ['ignore', 'pipe', 'ignore'],
    })
    const [number] = await once(createInterface(server.stdout), 'line')
    const display = `:${number}`
    const manager = spawn('openbox', [], { env: { ...process.env, DISPLAY: display } })
    const screen = new Screen(display, [manager, server])
    await until('the window manager', async () => screen.isManaged())
    return screen
  }

  private isManaged(): boolean {
    return spawnSync('xdotool', ['get_num_desktops'], { env: this.env }).status === 0
  }

  /** Does what the user's hands do, in the words of xdotool. */
  act(...words: string[]): void {
    execFileSync('xdotool', words, { env: this.env })
  }

  /** Size and place of every window that can be seen, without the frame around it. */
  windowAreas(): string[] {
    const words = ['search', '--onlyvisible', '--name', '.', 'getwindowgeometry', '%@']
    // It fails when there's none, or when one goes while it looks.
    const { stdout } = spawnSync('xdotool', words, { env: this.env, encoding: 'utf8' })
    return [...stdout.matchAll(/Position: (\d+),(\d+).*\n.*Geometry: (\S+)/g)].map(
      ([, x, y, size]) => `${size} at ${Number(x) - frame.left},${Number(y) - frame.top}`,
    )
  }

  picture(name: string): void {
    mkdirSync(pictures, { recursive: true })
    execFileSync('import', ['-window', 'root', join(pictures, `${name}.png`)], { env: this.env })
  }

  close(): void {
    for (const one of this.processes) one.kill()
  }

  private get env() {
    return { ...process.env, DISPLAY: this.display }
  }
}
