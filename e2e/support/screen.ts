import { type ChildProcess, execFileSync, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { pictures } from './client'

/** What the window manager draws beside and above a window, counted twice by xdotool. */
const frame = { left: 1, top: 20 }

const programs = ['Xvfb', 'openbox', 'xdotool', 'import']

/** Whether this machine has what a screen of its own takes. */
export const canOpenScreen = programs.every((name) => spawnSync('which', [name]).status === 0)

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
    return new Screen(display, [manager, server])
  }

  /** Does what the user's hands do, in the words of xdotool. */
  act(...words: string[]): string {
    return this.run('xdotool', words)
  }

  /** Size and place of every window that can be seen, without the frame around it. */
  windowAreas(): string[] {
    const found = this.act('search', '--onlyvisible', '--name', '.', 'getwindowgeometry', '%@')
    return [...found.matchAll(/Position: (\d+),(\d+).*\n.*Geometry: (\S+)/g)].map(
      ([, x, y, size]) => `${size} at ${Number(x) - frame.left},${Number(y) - frame.top}`,
    )
  }

  picture(name: string): void {
    mkdirSync(pictures, { recursive: true })
    this.run('import', ['-window', 'root', join(pictures, `${name}.png`)])
  }

  close(): void {
    for (const one of this.processes) one.kill()
  }

  private run(program: string, words: string[]): string {
    const env = { ...process.env, DISPLAY: this.display }
    return execFileSync(program, words, { env, encoding: 'utf8' })
  }
}
