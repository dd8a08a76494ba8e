import type { Page } from 'playwright-core'

/** Answers how many milliseconds the page has worked since it was asked last. */
export async function watchWork(page: Page): Promise<() => Promise<number>> {
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Performance.enable', { timeDomain: 'threadTicks' })
  let before = 0
  const workSince = async () => {
    const { metrics } = await devTools.send('Performance.getMetrics')
    const work = metrics.filter(({ name }) =>
      ['ScriptDuration', 'LayoutDuration', 'RecalcStyleDuration'].includes(name),
    )
    const total = 1000 * work.reduce((sum, { value }) => sum + value, 0)
    const since = total - before
    before = total
    return since
  }
  await workSince()
  return workSince
}
