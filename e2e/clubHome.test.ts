import { beforeEach, expect, test } from 'vitest'
import { picture, until } from './support/client'
import { drawn } from './support/late'
import { startSignedIn } from './support/signIn'

const { platform, page } = await startSignedIn('customer')
const go = (path: string) => page.evaluate((path) => location.replace(`#${path}`), path)
const cards = page.getByRole('article').filter({ hasText: '接单' })
const launcher = page.getByRole('main').getByRole('button', { name: '自助下单' })

beforeEach(async () => {
  await go('/')
  await go('/clubs/1')
  await cards.first().waitFor()
})

/** What the list of talents was asked for. */
const queries: Record<string, string>[] = []
page.on('request', (request) => {
  const { pathname, searchParams } = new URL(request.url())
  if (pathname.endsWith('/talent/index')) queries.push(Object.fromEntries(searchParams))
})
await page.clock.install()

async function askedBy(action: () => Promise<unknown>) {
  const before = queries.length
  await action()
  await until('a request', async () => queries.length > before)
  // Longer than the pause after which typed words are sent.
  await page.clock.runFor(600)
  await drawn(page)
  return queries.slice(before).map(({ club_id, page, size, ...filters }) => filters)
}

const query = () => new URL(page.url().replace('#', '')).search

test('one choice of talents is one request and one address', async () => {
  const history = await page.evaluate(() => window.history.length)
  const choose = async () => {
    await page.getByRole('combobox', { name: '状态' }).click()
    await page.getByRole('option', { name: '离线' }).click()
  }
  expect(await askedBy(choose)).toEqual([{ status: '0' }])
  const search = () => page.getByPlaceholder('搜索达人昵称或关键词').fill('晚')
  expect(await askedBy(search)).toEqual([{ status: '0', keywords: '晚' }])
  expect(query()).toBe('?talent_status=0&talent_keywords=%E6%99%9A')

  const reset = () => page.getByRole('button', { name: '重置' }).click()
  expect(await askedBy(reset)).toEqual([{}])
  expect([query(), await page.evaluate(() => window.history.length)]).toEqual(['', history])
})

test('a page put aside asks for one page of talents, and fills a high window when it is shown', async () => {
  const usual = await page.evaluate(() => ({ width: innerWidth, height: innerHeight }))
  await page.setViewportSize({ ...usual, height: 4000 })
  await go('/clubs/2')
  await page.getByRole('heading', { name: '糖罐子俱乐部' }).waitFor()
  expect(await askedBy(() => go('/clubs/1/channel?from=search'))).toHaveLength(1)
  expect(query()).toBe('?from=search')

  await go('/clubs/1')
  const allAreThere = async () => (await cards.count()) === 60
  await until('all talents', allAreThere)
  const lastPages = () => queries.filter((query) => query.page === '3')
  const before = lastPages().length
  await page.getByRole('button', { name: '刷新' }).click()
  await until('all talents again', async () => lastPages().length > before && allAreThere())
  await page.setViewportSize(usual)
})

test('a club that could not be loaded is there after a look at its notices', async () => {
  platform.control.break({ path: '/club/index', status: 500 })
  await go('/clubs/2')
  await page.getByText('俱乐部不存在或加载失败').waitFor()
  platform.control.mend()
  await page.getByRole('button', { name: '公告', exact: true }).click()
  await page.getByRole('heading', { name: '俱乐部公告' }).waitFor()
  await page.getByRole('button', { name: '俱乐部首页', exact: true }).click()
  await page.getByRole('heading', { name: '糖罐子俱乐部' }).waitFor()
})

test('nothing moves while the parts of a page come one after the other', async () => {
  await page.evaluate(`
    globalThis.moved = []
    new PerformanceObserver((list) => {
      const sources = list.getEntries().flatMap((shift) => shift.sources)
      moved.push(...sources.map(({ node }) => node?.outerHTML))
    }).observe({ type: 'layout-shift' })
  `)
  const parts = ['/club/index', '/talent/categories', '/home/gameCategory', '/talent/index']
  for (const [place, path] of parts.entries()) {
    platform.control.break({ path, delay: 200 * (place + 1) })
  }
  await go('/clubs/2')
  await page.getByRole('heading', { name: '糖罐子俱乐部' }).waitFor()
  await cards.first().waitFor()
  platform.control.mend()
  await drawn(page)
  expect(await page.evaluate('moved')).toEqual([])
})

test('a card that grows moves no other, and its buttons do only their own work', async () => {
  const places = () =>
    cards.evaluateAll((all) => all.map((card) => JSON.stringify(card.getBoundingClientRect())))
  const before = await places()
  await cards.nth(1).hover()
  await picture(page, 'club-home')
  expect(await places()).toEqual(before)

  await cards.nth(1).getByRole('button', { name: '关注达人' }).press('Enter')
  await cards.nth(1).getByRole('button', { name: '取消关注' }).waitFor()
  await cards.nth(1).getByRole('button', { name: '去下单' }).press('Enter')
  await page.waitForURL(/clubs\/1\/users\/10003/)
})

test('the launcher opens by a press, and stays where it is dragged', async () => {
  const place = async () => {
    const box = await launcher.boundingBox()
    if (!box) throw new Error('The launcher is gone')
    return { x: Math.round(box.x), y: Math.round(box.y) }
  }
  const drag = async (distance: number) => {
    const { x, y } = await place()
    await page.mouse.move(x + 60, y + 20)
    await page.mouse.down()
    await page.mouse.move(x + 60 - distance, y + 20, { steps: 4 })
    await page.mouse.up()
    await page.mouse.move(5, 5)
    await drawn(page)
  }

  const { x, y } = await place()
  await drag(400)
  // Under the pointer it was larger.
  await until('its place', async () => {
    const now = await place()
    return now.x === x - 400 && now.y === y
  })
  expect(page.url()).toMatch(/clubs\/1$/)

  await go('/clubs/2')
  await page.getByRole('heading', { name: '糖罐子俱乐部' }).waitFor()
  expect(await place()).toEqual({ x: x - 400, y })
  await drag(3)
  await until('the page to order on', async () => page.url().endsWith('/clubs/2/self-order'))
})
