import type { Page, Request } from 'playwright-core'
import type { Platform } from '@/standins/platform/server'
import { until } from './client'

/** What has reached the page by now has been taken in and drawn, even while its clock stands. */
export async function drawn(page: Page) {
  const body = await page.waitForSelector('body')
  await body.waitForElementState('stable')
}

type BrokenCall = Parameters<Platform['control']['break']>[0]

/** Keeps back the answer to a page's next call; what it gives lets the answer come, and be drawn. */
export function holdAnswer(platform: Platform, page: Page, call: BrokenCall & { path: string }) {
  const isCall = (request: Request) => new URL(request.url()).pathname.endsWith(call.path)
  const asked = page.waitForRequest(isCall)
  const rule = { times: 1, held: true, ...call }
  platform.control.break(rule)
  return async () => {
    const request = await asked
    await until('the call', async () => rule.times === 0)
    platform.control.mend()
    await (await request.response())?.finished()
    await drawn(page)
  }
}
