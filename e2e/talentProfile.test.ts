import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { Client, picture, until } from './support/client'
import { drawn, holdAnswer } from './support/late'
import { accountOf, signIn, startSignedIn } from './support/signIn'

const { platform, page } = await startSignedIn('talent')
const other = new Client(platform.url)
afterAll(() => other.stop())
const otherPage = await signIn(other, platform, 'second talent')

const { uid } = accountOf(platform, 'talent')
const { uid: otherUid } = accountOf(platform, 'second talent')

const go = (page: Page, route: string) =>
  page.evaluate((hash) => location.assign(hash), `#${route}`)

async function openTalent(page: Page, uid: number) {
  await go(page, '/')
  await go(page, `/clubs/1/users/${uid}`)
  await page.getByRole('heading', { name: '游戏技能卡' }).waitFor()
}

test('a talent is followed, asked to be a teammate, and agrees', async () => {
  await openTalent(page, otherUid)
  await page.getByRole('button', { name: '关注', exact: true }).click()
  await page.getByRole('button', { name: '取消关注' }).waitFor()
  await page.getByRole('button', { name: '加队友' }).click()
  await page.getByRole('button', { name: '确认', exact: true }).click()
  await page.getByText('队友申请已发送，等待对方确认').waitFor()
  await page.getByRole('button', { name: '星野辰，在线' }).hover()
  await page.getByText('66', { exact: true }).waitFor()

  await openTalent(otherPage, otherUid)
  await otherPage.getByText('9631').waitFor()
  await openTalent(otherPage, uid)
  await otherPage.getByRole('button', { name: '队友待确认' }).click()
  await picture(otherPage, 'teammate-question')
  await otherPage.getByRole('alertdialog').getByRole('button', { name: '确认队友' }).click()
  await otherPage.getByRole('button', { name: '取消队友' }).waitFor()
})

test('the album leads on past its first page, and opens the photo in the middle', async () => {
  await openTalent(otherPage, uid)
  await otherPage.getByRole('button', { name: '预览第 1 张相册' }).hover()
  const next = otherPage.getByRole('button', { name: '下一张相册' })
  for (let photo = 2; photo <= 12; photo++) {
    await next.click()
    await otherPage.getByText(`${photo} / 12`).waitFor()
  }
  expect(await next.isDisabled()).toBe(true)
  await picture(otherPage, 'talent-profile')
  await otherPage.getByRole('button', { name: '预览第 12 张相册' }).click()
  await otherPage.getByText('12 / 12').nth(1).waitFor()
  await otherPage.keyboard.press('Escape')
})

const reviews = otherPage.getByRole('dialog', { name: '用户评价' })
const end = reviews.getByText('已显示全部评价')

async function openReviews(height: number) {
  await otherPage.setViewportSize({ width: 1280, height })
  await openTalent(otherPage, uid)
  await otherPage.getByRole('button', { name: '查看评价(40)' }).click()
  await reviews.getByRole('article').first().waitFor()
}

test('all reviews come into a window too tall to scroll', async () => {
  await openReviews(7000)
  await end.waitFor()
  expect(await reviews.getByRole('article').count()).toBe(40)
})

test('a page of reviews that fails is told once, and asked for by reading on', async () => {
  await openReviews(800)
  const asked: string[] = []
  otherPage.on('request', (request) => {
    if (request.url().includes('/talent/reviewList')) asked.push(request.url())
  })
  const path = '/talent/reviewList'
  const fail = holdAnswer(platform, otherPage, { path, code: 1, msg: '服务器打盹了' })
  const last = reviews.getByRole('article').last()
  await last.hover()
  await otherPage.mouse.wheel(0, 2000)
  await until('the end of the list', () =>
    last.evaluate(({ parentElement: list }) => {
      return list && list.scrollTop + list.clientHeight > list.scrollHeight - 2
    }),
  )
  // The end that comes into view would ask again after a failure.
  await drawn(otherPage)
  const told = otherPage.getByText('服务器打盹了').waitFor()
  await fail()
  await told
  await otherPage.mouse.wheel(0, 2000)
  await drawn(otherPage)
  expect(asked).toHaveLength(1)

  await otherPage.mouse.wheel(0, -2000)
  const first = reviews.getByRole('article').first()
  await until('the first review', () =>
    first.evaluate((review) => review.getBoundingClientRect().top > 0),
  )
  await otherPage.mouse.wheel(0, 5000)
  await until('the next page', async () => (await reviews.getByRole('article').count()) > 15)
})

test('late answers about one talent never show on the page of another', async () => {
  const paths = ['/user/photos', '/talent/games', '/talent/reviewList', '/gift/wall']
  const text = () => page.getByRole('main').innerText()
  const answers = paths.map((path) => page.waitForResponse((one) => one.url().includes(path)))
  await openTalent(page, otherUid)
  for (const answer of answers) await (await answer).finished()
  await drawn(page)
  const expected = await text()

  const lateAnswers = paths.map((path) => holdAnswer(platform, page, { path }))
  await openTalent(page, uid)
  await go(page, `/clubs/1/users/${otherUid}`)
  await until('the other talent', async () => (await text()) === expected)
  for (const answer of lateAnswers) await answer()
  expect(await text()).toBe(expected)
})
