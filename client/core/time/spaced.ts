import { delay } from '@/shared/utils/delay'

/**
 * Runs the task at once, but never beside itself nor sooner than a pause after its last beginning:
 * all who ask until then share the next run. Resolves at the end of the run that the call led to.
 */
export function spaced(task: () => Promise<unknown>, pause: number): () => Promise<void> {
  let busy: Promise<void> | undefined
  let next: Promise<void> | undefined

  async function run(): Promise<void> {
    next = undefined
    const running = task()
    busy = Promise.allSettled([running, delay(pause)]).then(() => {
      busy = undefined
    })
    await running
  }

  return () => {
    next ??= busy?.then(run)
    return next ?? run()
  }
}
