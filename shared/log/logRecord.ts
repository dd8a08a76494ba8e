export const logLevels = ['debug', 'info', 'warn', 'error'] as const
export type LogLevel = (typeof logLevels)[number]

export const processLabels = { desktop: '主进程', page: '渲染层', bridge: '预加载' } as const

export type LogMeta = Record<string, unknown>

/** Four functions of a module's log; every process has its own way to write the line. */
export type Logger = Record<LogLevel, (message: string, meta?: LogMeta) => void>

export const toLogger = (
  write: (level: LogLevel, message: string, meta?: LogMeta) => void,
): Logger => ({
  debug: (message, meta) => write('debug', message, meta),
  info: (message, meta) => write('info', message, meta),
  warn: (message, meta) => write('warn', message, meta),
  error: (message, meta) => write('error', message, meta),
})
