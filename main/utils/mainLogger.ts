import { join } from 'node:path'
import { app } from 'electron'
import type { LogEntry } from '@/shared/ipc/LogIpc'
import { type Logger, type LogMeta, processLabels, toLogger } from '@/shared/log/logRecord'
import { redactLogMeta, redactText } from '@/shared/log/redactLogMeta'
import { LogFile } from './logFile'

// A closed terminal would else be an error to log, which is written to the closed terminal.
process.stdout.on('error', () => undefined)

let file: LogFile | undefined

/** The client's one log; made on first use, since the folder is known only once the client runs. */
export function logFile(): LogFile {
  file ??= new LogFile(join(app.getPath('userData'), 'logs'))
  return file
}

/** Writes one line, whichever process it comes from. Never fails: a full disk must not stop work. */
export function writeLog({ level, process: label, module, message, meta }: LogEntry): void {
  if (app.isPackaged && level === 'debug') return
  try {
    const text = `[${label}] [${module}] ${redactText(message)}${meta ? ` ${toJson(meta)}` : ''}`
    if (!app.isPackaged) process.stdout.write(`[${level}] ${text}\n`)
    logFile().append(level, text)
  } catch {
    // Nowhere is left to tell it.
  }
}

const toJson = (meta: LogMeta) =>
  JSON.stringify(redactLogMeta(meta), (_name, value) =>
    typeof value === 'bigint' ? `${value}` : value,
  )

/** The log of one module of the desktop process. */
export const createMainLogger = (module: string): Logger =>
  toLogger((level, message, meta) =>
    writeLog({ level, process: processLabels.desktop, module, message, meta }),
  )
