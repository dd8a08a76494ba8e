import type { LogMeta } from './logRecord'

/** Verbose frame statistics of the realtime engine, kept out of the log. */
export function traceDiagnostic(_module: string, _message: string, _meta: LogMeta): void {}
