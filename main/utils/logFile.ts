import { appendFileSync, existsSync, mkdirSync, renameSync, statSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { LogTailRequest } from '@/shared/ipc/LogIpc'
import { formatLogLine, tailOf } from '@/shared/log/logLine'
import type { LogLevel } from '@/shared/log/logRecord'
import { localTimestamp } from '@/shared/utils/localTimestamp'

/** One file a day. A line is on the disk before the call returns, so a crash loses none. */
export class LogFile {
  constructor(
    private readonly folder: string,
    private readonly maxBytes = 10 * 1024 * 1024,
  ) {}

  append(level: LogLevel, text: string): void {
    const now = new Date()
    const name = this.#nameOf(localTimestamp(now).slice(0, 10))
    mkdirSync(this.folder, { recursive: true })
    this.#makeRoom(name)
    appendFileSync(`${name}.log`, formatLogLine(now, level, text))
  }

  async readTail({ lines = 200, date, minLevel }: LogTailRequest): Promise<string> {
    const name = this.#nameOf(date ?? localTimestamp(new Date()).slice(0, 10))
    const log = await readFile(`${name}.log`, 'utf8').catch(() => '')
    return tailOf(log, lines, minLevel)
  }

  #nameOf(date: string): string {
    return join(this.folder, `app-${date}`)
  }

  #makeRoom(name: string): void {
    const { size = 0 } = statSync(`${name}.log`, { throwIfNoEntry: false }) ?? {}
    if (size < this.maxBytes) return
    let number = 1
    while (existsSync(`${name}.${number}.log`)) number += 1
    try {
      renameSync(`${name}.log`, `${name}.${number}.log`)
    } catch {
      // The file grows on rather than losing lines.
    }
  }
}
