/*
 * Starts a small desktop script as a real child process and checks it from outside, by the steps
 * it prints, its error text and its exit code. Each run gets a fresh folder for its user data,
 * except where two runs must meet over the same one. The tests run at the same time, so nothing
 * may rest on the order between them, and every child goes into one shared set that is killed at
 * the end.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, describe, expect, test } from 'vitest'
import { eventually } from '@/standins/eventually'

const started = new Set<ChildProcess>()
// A test that has failed would leave its own running.
afterAll(() => {
  for (const one of started) one.kill('SIGKILL')
})

/** Starts a small desktop process and gathers the steps that it tells. */
function start(folder: string, { words = [] as string[], env = {} } = {}) {
  const script = join(import.meta.dirname, 'testing/desktop.ts')
  const process_ = spawn(
    process.execPath,
    ['--import', 'tsx', script, `--user-data-dir=${folder}`, ...words],
    { env: { ...process.env, LUMORA_HEADLESS: '1', ...env } },
  )
  started.add(process_)
  const said = { steps: [] as string[], errors: '' }
  // One chunk may carry several lines, so "before-quit\nclose\n" becomes two steps; the trim keeps
  // the last line break from adding an empty one.
  process_.stdout.on('data', (text) => said.steps.push(...String(text).trim().split('\n')))
  process_.stderr.on('data', (text) => {
    said.errors += text
  })
  // The wait for the exit begins at once, so a process that ends before the test asks is not
  // missed.
  return { process: process_, said, exit: once(process_, 'exit') }
}

const newFolder = () => mkdtempSync(join(tmpdir(), 'lumora-app-'))

describe.concurrent('the desktop process', () => {
  test('a quit can be held; the next one closes the windows first', async () => {
    const { said, exit } = start(newFolder(), { words: ['--quit'] })
    expect(await exit).toEqual([0, null])
    expect(said).toEqual({
      steps: ['loaded', 'before-quit', 'before-quit', 'close', 'closed', 'will-quit', 'quit'],
      errors: '',
    })
  })

  test('a second start only tells the first one', async () => {
    const folder = newFolder()
    const first = start(folder)
    await eventually(() => expect(first.said.steps).toContain('loaded'))
    const second = start(folder)
    expect(await second.exit).toEqual([0, null])
    expect(second.said.steps).toEqual(['no lock'])
    expect(first.said.steps).toEqual(['loaded', 'second-instance'])
    first.process.kill('SIGTERM')
    // The signal is null because the process handles SIGTERM and exits by itself with code 0.
    expect(await first.exit).toEqual([0, null])
  })

  test('Chromium ends with it, even when it is killed', async () => {
    const file = join(newFolder(), 'address')
    const client = start(newFolder(), { env: { LUMORA_DEVTOOLS_FILE: file } })
    await eventually(() => expect(client.said.steps).toContain('loaded'))
    const version = `${readFileSync(file, 'utf8')}/json/version`
    expect((await fetch(version)).ok).toBe(true)
    // SIGKILL can't be handled, so no code of the process gets to close Chromium here.
    client.process.kill('SIGKILL')
    await eventually(() => expect(fetch(version)).rejects.toThrow())
  })

  test.each([
    ['missing', '/nowhere/chromium', /^No Chromium was found\. .*\n$/],
    ['broken', process.execPath, /^Chromium did not start: .*\n$/],
  ])('a %s Chromium is told in one sentence', async (_what, program, sentence) => {
    const { said, exit } = start(newFolder(), { env: { LUMORA_CHROMIUM: program } })
    expect(await exit).toEqual([1, null])
    expect(said.errors).toMatch(sentence)
  })
})
