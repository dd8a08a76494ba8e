import { errorText } from '@/shared/utils/errorText'
import { onceOnline } from '../http/onceOnline'
import { createLogger, logError } from '../log/logger'
import { useBootstrapStore } from '../stores/bootstrap'
import { isAppShuttingDown } from './shutdownFlag'

export interface BootstrapStep {
  id: string
  /** Runs before the others, and none of them runs when it fails. */
  blocking: boolean
  run: () => Promise<unknown>
}

const logger = createLogger('应用')
let bootstrap: Promise<void> | undefined

/** Loads what the signed-in client needs, once for the life of the page unless it fails. */
export async function runBootstrap(steps: BootstrapStep[]): Promise<void> {
  if (isAppShuttingDown()) return
  bootstrap ??= runSteps(steps).catch((failure) => {
    bootstrap = undefined
    throw failure
  })
  return bootstrap
}

async function runSteps(steps: BootstrapStep[]): Promise<void> {
  const store = useBootstrapStore()
  store.start()
  try {
    for (const step of steps.filter(({ blocking }) => blocking)) await runBootstrapStep(step)
  } catch (failure) {
    store.fail()
    throw failure
  }
  await Promise.all(steps.filter(({ blocking }) => !blocking).map(runBootstrapStep))
  if (!isAppShuttingDown()) store.finish()
}

export async function runBootstrapStep(step: BootstrapStep): Promise<void> {
  const { id, blocking, run } = step
  if (isAppShuttingDown()) return
  const store = useBootstrapStore()
  store.markStep(id, 'running')
  const start = performance.now()
  try {
    await run()
    store.markStep(id, 'ready')
    if (isAppShuttingDown()) return
    logger.debug('bootstrap 完成', { step: id, ms: Math.round(performance.now() - start) })
  } catch (failure) {
    store.markStep(id, 'failed', errorText(failure))
    logError(logger, failure, { step: id })
    if (blocking) throw failure
    onceOnline(failure, () => runBootstrapStep(step))
  }
}
