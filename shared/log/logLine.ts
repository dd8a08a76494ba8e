import { localTimestamp } from '../utils/localTimestamp'
import { type LogLevel, logLevels } from './logRecord'

const searchedLines = 5000
const head = /^\d{4}-\d{2}-\d{2}\s+\d{2}:\d{2}:\d{2}\.\d+\s+\[(debug|info|warn|error)\]/i

export const formatLogLine = (at: Date, level: LogLevel, text: string): string =>
  `${localTimestamp(at)} [${level}] ${text}\n`

const isAtLeast = (level: LogLevel, least: LogLevel): boolean =>
  logLevels.indexOf(level) >= logLevels.indexOf(least)

/** The last lines of a log, or the last ones of a level among the lines that are searched. */
export function tailOf(log: string, count: number, minLevel?: LogLevel): string {
  const lines = endOf(log)
    .replace(/\r?\n$/, '')
    .split(/\r?\n/)
  const wanted = Math.min(Math.max(Math.trunc(count), 1), searchedLines)
  const among = minLevel
    ? lines
        .slice(-searchedLines)
        .filter((line) => line.trim() && isAtLeast(levelOf(line), minLevel))
    : lines
  return among.slice(-wanted).join('\n')
}

/** As much of the log as is ever searched: a full one has a hundred thousand lines. */
function endOf(log: string): string {
  let start = log.length
  for (let line = 0; line <= searchedLines && start > 0; line++) {
    start = log.lastIndexOf('\n', start - 1)
  }
  return log.slice(start + 1)
}

/** The further lines of a message have no head and count as "info". */
const levelOf = (line: string) => (head.exec(line)?.[1]?.toLowerCase() ?? 'info') as LogLevel
