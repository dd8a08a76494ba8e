import type { Page } from 'playwright-core'

/**
 * Answers how many milliseconds of a processor the page has taken since it was asked last. Unlike
 * the clock, they hardly grow on a busy machine.
 */
export async function watchWork(page: Page): Promise<() => Promise<number>> {
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Performance.enable')
  let before = 0
  async function workSince(): Promise<number> {
    const { metrics } = await devTools.send('Performance.getMetrics')
    const total = 1000 * (metrics.find(({ name }) => name === 'ThreadTime')?.value ?? 0)
    const work = total - before
    before = total
    return work
  }
  await workSince()
  return workSince
}
