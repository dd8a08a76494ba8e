import { beforeEach, expect, test } from 'vitest'
import { picture } from './support/client'
import { holdAnswer } from './support/late'
import { startSignedIn } from './support/signIn'

const { platform, client, page } = await startSignedIn('talent')
const personNamed = (nickname: string) => {
  const found = [...platform.world.users.values()].find((user) => user.nickname === nickname)
  if (!found) throw new Error(`Nobody is called ${nickname}`)
  return found
}
const overtaken = personNamed('糖豆不甜')
const shown = personNamed('阿遥今天也很甜')

const button = (name: string) => page.getByRole('button', { name, exact: true })
const search = page.getByRole('dialog', { name: '全局搜索' })
const card = page.getByRole('dialog', { name: `${shown.nickname}的资料` })
const openCard = ({ nickname }: typeof shown) => search.getByText(nickname, { exact: true }).click()
const lastBody = (path: string) => platform.control.received({ path }).at(-1)?.body

const go = (route: string) => page.evaluate((hash) => location.assign(hash), `#${route}`)

async function findPeople(from = '/') {
  await go(from)
  await button('搜索').first().click()
  await page.keyboard.type('甜')
  await search.getByRole('tab', { name: '用户' }).click()
}

beforeEach(async () => {
  platform.control.mend()
  // What a test has left open.
  await page.keyboard.press('Escape')
})

test('a card, its question, the gift and the chat belong to the person shown last', async () => {
  await findPeople()
  const answerFirst = holdAnswer(platform, page, { path: '/user/info' })
  await openCard(overtaken)
  await page.getByText('正在加载资料...').waitFor()
  await page.keyboard.press('Escape')
  await openCard(shown)
  await card.getByText(shown.signature).waitFor()
  await answerFirst()
  await picture(page, 'profile-card')
  expect(await card.getByText(shown.signature).isVisible()).toBe(true)

  await card.getByRole('button', { name: '加队友' }).click()
  await page.getByText(`确认将「${shown.nickname}」加为固定队友？`).waitFor()
  await button('取消').click()
  await card.getByRole('button', { name: '加队友' }).click()
  await button('确认').click()
  await card.getByRole('button', { name: '队友待确认' }).waitFor()
  const talent = platform.world.talents.get(shown.uid)
  expect(lastBody('/talent/teammate')).toEqual({ talent_id: talent?.id })

  await card.getByRole('button', { name: '打赏' }).click()
  await card.waitFor({ state: 'detached' })
  await page.getByRole('dialog').last().getByText(shown.nickname).waitFor()
  await page.keyboard.press('Escape')
  // The card, from which the gift was given, is gone.
  await search.locator(':focus', { hasText: shown.nickname }).waitFor()
  await openCard(shown)
  await card.getByRole('button', { name: '发私信' }).click()
  const messages = await client.window('message')
  await messages.getByRole('heading', { name: shown.nickname }).waitFor()
})

test('the way to a talent’s page leaves the search behind, and leads back to the channel', async () => {
  await findPeople('/clubs/1/channel')
  await openCard(shown)
  await card.getByRole('button', { name: '去下单' }).click()
  await page.waitForURL(new RegExp(`#/clubs/1/users/${shown.uid}\\?from=channel$`))
  await search.waitFor({ state: 'detached' })
})

test('a report carries what was entered for it, and nothing of the one before', async () => {
  const report = async ({ uid, nickname }: typeof shown) => {
    await go(`/clubs/1/users/${uid}`)
    await page.getByRole('heading', { name: nickname }).waitFor()
    await button('举报').click()
    return page.getByRole('dialog', { name: `举报「${nickname}」` })
  }
  const addPicture = async () => {
    const chooser = page.waitForEvent('filechooser')
    await button('添加').click()
    await (await chooser).setFiles('resources/images/common/logo.png')
  }

  const abandoned = await report(overtaken)
  const upload = holdAnswer(platform, page, { path: '/index/uploadSign' })
  const late = page.waitForResponse(/storage/)
  await addPicture()
  await page.keyboard.press('Escape')
  await abandoned.waitFor({ state: 'detached' })

  const dialog = await report(shown)
  await upload()
  await (await late).finished()
  await addPicture()
  await dialog.getByText('1/9').waitFor()
  await button('提交举报').click()
  await dialog.getByText('请选择举报原因').waitFor()
  await dialog.getByRole('radio', { name: '垃圾广告' }).click()
  await dialog.getByLabel('详情描述').fill(' 一直发广告 ')
  await picture(page, 'report')
  platform.control.break({ path: '/report/submit', times: 1, code: 1, msg: '今天举报太多' })
  await button('提交举报').click()
  await page.getByText('今天举报太多').waitFor()
  await button('提交举报').click()
  await dialog.waitFor({ state: 'detached' })
  expect(lastBody('/report/submit')).toEqual({
    target_uid: shown.uid,
    reason: 'advertising',
    description: '一直发广告',
    images: [expect.stringMatching(/\.png$/)],
  })
})

test('what is put on replaces what was worn, and a bought package shows once its page closes', async () => {
  await go('/mine?section=inventory')
  await button('头像框').click()
  const frame = (name: string) => page.getByRole('article').filter({ hasText: name })
  await frame('星河漫游').getByText('使用中').waitFor()
  await frame('落樱').getByRole('button', { name: '立即使用' }).click()
  await page.getByText('头像框已使用').waitFor()
  await frame('落樱').getByText('使用中').waitFor()
  await frame('星河漫游').getByText('可使用').waitFor()
  expect(await frame('深海回声').getByRole('button').isDisabled()).toBe(true)
  await picture(page, 'backpack')

  await page.getByText('屏幕分享 标准版 生效中').waitFor()
  await button('续费').click()
  const shop = await client.webPage(`${platform.url}/pages/share-package`)
  await shop.getByRole('link', { name: '高级版' }).click()
  await shop.getByText('高级版').first().waitFor()
  await shop.close()
  await page.getByText('屏幕分享 高级版 生效中').waitFor()
})
