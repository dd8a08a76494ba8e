import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { LogFile } from './logFile'

let folder: string
const read = (name: string) => readFileSync(join(folder, name), 'utf8')

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'log-'))
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 5, 23, 59, 59, 7) })
})
afterEach(() => {
  vi.useRealTimers()
  rmSync(folder, { recursive: true })
})

test('each line goes to the file of its own day', () => {
  const log = new LogFile(join(folder, 'new', 'logs'))
  log.append('info', 'before')
  vi.setSystemTime(new Date(2026, 2, 6, 0, 0, 0, 0))
  log.append('error', 'after')
  expect(read('new/logs/app-2026-03-05.log')).toBe('2026-03-05 23:59:59.007 [info] before\n')
  expect(read('new/logs/app-2026-03-06.log')).toBe('2026-03-06 00:00:00.000 [error] after\n')
})

test('a full file moves to the first free number and no line is lost', () => {
  const log = new LogFile(folder, 40)
  writeFileSync(join(folder, 'app-2026-03-05.2.log'), 'kept from before')
  for (const text of ['one', 'two', 'three']) log.append('info', `line ${text}`)
  expect(read('app-2026-03-05.1.log')).toContain('line one')
  expect(read('app-2026-03-05.2.log')).toBe('kept from before')
  expect(read('app-2026-03-05.3.log')).toContain('line two')
  expect(read('app-2026-03-05.log')).toContain('line three')
  expect(readdirSync(folder)).toHaveLength(4)
})

const stack = [
  '2026-03-05 10:00:00.000 [debug] quiet',
  '2026-03-05 10:00:01.000 [ERROR] [主进程] failed',
  '    at somewhere [warn]',
  '',
  '2026-03-05 10:00:02.000 [warn] careful',
]

test.each([
  ['the last line for 0', { lines: 0 }, stack.slice(-1)],
  ['the last line for a negative number', { lines: -5 }, stack.slice(-1)],
  ['the last two', { lines: 2 }, stack.slice(-2)],
  ['everything by default', {}, stack],
  ['warnings and errors, without further lines', { minLevel: 'warn' }, [stack[1], stack[4]]],
  ['further lines count as info', { minLevel: 'info' }, [stack[1], stack[2], stack[4]]],
  ['the last error', { minLevel: 'error', lines: 1 }, [stack[1]]],
  ['nothing of a day without a file', { date: '2020-01-01' }, ['']],
] as const)('the tail is %s', async (_case, request, expected) => {
  writeFileSync(join(folder, 'app-2026-03-05.log'), `${stack.join('\r\n')}\r\n`)
  expect(await new LogFile(folder).readTail(request)).toBe(expected.join('\n'))
})

test('at most 5000 lines are answered and searched', async () => {
  const lines = ['2026-03-05 10:00:00.000 [error] far away', ...Array(6000).fill('x')]
  writeFileSync(join(folder, 'app-2026-03-05.log'), lines.join('\n'))
  const log = new LogFile(folder)
  expect((await log.readTail({ lines: 9000 })).split('\n')).toHaveLength(5000)
  expect(await log.readTail({ lines: 9000, minLevel: 'warn' })).toBe('')
})
