import type { Logger, LogMeta } from '../../shared/log/logRecord'

/** The log of one module of the desktop process. */
export function createMainLogger(_module: string): Logger {
  const write = () => undefined
  return { debug: write, info: write, warn: write, error: write }
}

/** Verbose frame statistics of the realtime engine, kept out of the log. */
export function traceDiagnostic(_module: string, _message: string, _meta: LogMeta): void {}
