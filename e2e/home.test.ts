import { expect, test } from 'vitest'
import { picture, until } from './support/client'
import { drawn } from './support/late'
import { startSignedIn } from './support/signIn'

const { platform, client, page } = await startSignedIn('customer')
await page.setViewportSize({ width: 1280, height: 800 })

const cards = page.getByRole('main').getByRole('article')
const open = (name: string) => page.getByRole('button', { name: `进入 ${name}` })
const callsOf = (path: string) => platform.control.received({ path })

test('nothing moves while the page fills', async () => {
  const tops = (selector: string) =>
    page
      .locator(selector)
      .evaluateAll((parts) =>
        parts.slice(0, 8).map((part) => Math.round(part.getBoundingClientRect().top)),
      )
  platform.control.break({ path: '/club/index', hang: true })
  await page.reload()
  await page.getByRole('button', { name: '进入大神榜单' }).waitFor()
  const waiting = await tops('main .border.rounded-lg')
  platform.control.mend()
  await page.reload()
  await open('云屿电竞').waitFor()
  expect(waiting).toHaveLength(8)
  expect(await tops('main article')).toEqual(waiting)
  await picture(page, 'home')
})

test('a card grows over the next row, and its heart follows without opening the club', async () => {
  const boxes = () =>
    cards.evaluateAll((all) => all.map((one) => JSON.stringify(one.getBoundingClientRect())))
  await page.mouse.move(0, 0)
  const resting = await boxes()
  await open('云屿电竞').hover()
  await page.getByRole('button', { name: '去频道' }).first().click({ trial: true })
  await picture(page, 'home-card')
  expect(await boxes()).toEqual(resting)

  const card = cards.first()
  await card.getByRole('button', { name: '关注俱乐部', exact: true }).press('Enter')
  await card.getByRole('button', { name: '取消关注俱乐部' }).waitFor()
  expect(page.url()).toMatch(/#\/$/)
})

test('every club comes as one scrolls, and the place is kept during a visit', async () => {
  const seen = new Set<string>()
  await page.mouse.move(600, 500)
  await until('the last club', async () => {
    for (const name of await cards.getByRole('heading').allInnerTexts()) seen.add(name)
    await page.mouse.wheel(0, 400)
    return seen.has('晚安事务所')
  })
  expect(seen.size).toBe(platform.world.clubs.size)

  await open('晚安事务所').hover()
  const place = () => cards.last().evaluate((one) => one.getBoundingClientRect().top)
  const pages = () => callsOf('/club/index').filter(({ query }) => query.page).length
  const before = [await place(), pages()]
  const banners = callsOf('/home/banner').length
  await open('晚安事务所').click()
  await until('the club', async () => page.url().endsWith('/clubs/60'))
  await page.getByRole('button', { name: '返回首页' }).click()
  await open('晚安事务所').waitFor()
  await until('new banners', async () => callsOf('/home/banner').length > banners)
  expect([await place(), pages()]).toEqual(before)
})

test('the banners wait for whoever points at them, and lead into the web window', async () => {
  await page.clock.install()
  await page.reload()
  const banner = page.getByRole('link', { name: '冰湖杯冬季选拔赛' })
  const marks = page.getByLabel('首页 banner').locator('span > i')
  await banner.waitFor()
  // All the way round, to the first one again.
  for (const _mark of await marks.all()) {
    await page.getByRole('button', { name: '下一张' }).click()
  }
  await banner.press('ArrowRight')
  await banner.waitFor({ state: 'hidden' })
  await page.keyboard.press('ArrowLeft')
  await banner.waitFor()
  await banner.hover()
  await page.clock.runFor(11_000)
  await drawn(page)
  await banner.click()
  await client.webPage(`${platform.url}/pages/activity`)
})
