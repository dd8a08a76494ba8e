declare global {
  var __lmAppShutdownState__: { shuttingDown: boolean } | undefined
}

const shutdownState = () => {
  globalThis.__lmAppShutdownState__ ??= { shuttingDown: false }
  return globalThis.__lmAppShutdownState__
}

/** Set by the clean-up before quitting and never cleared: nothing new is started from then on. */
export const isAppShuttingDown = (): boolean => shutdownState().shuttingDown

export function markAppShuttingDown(): void {
  shutdownState().shuttingDown = true
}
