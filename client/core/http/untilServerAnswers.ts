import { buildSettings } from '@/shared/buildSettings'
import { delay } from '@/shared/utils/delay'

/** Waits for the line to be back: whatever the server answers will do. */
export async function untilServerAnswers(): Promise<void> {
  for (let pause = 1000; !(await isAnswering()); pause = Math.min(2 * pause, 10_000)) {
    await delay(pause)
  }
}

const isAnswering = () =>
  fetch(buildSettings.apiBase, {
    method: 'HEAD',
    mode: 'no-cors',
    signal: AbortSignal.timeout(5000),
  }).then(
    () => true,
    () => false,
  )
