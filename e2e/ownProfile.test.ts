import { expect, test } from 'vitest'
import { picture } from './support/client'
import { accountOf, fillPasswordForm, startSignedIn } from './support/signIn'

const { platform, client, page } = await startSignedIn('talent')
const { uid } = accountOf(platform, 'talent')
const button = (name: string) => page.getByRole('button', { name, exact: true })
const question = page.getByRole('alertdialog')

async function open(section: string) {
  await page.evaluate(() => location.assign('#/'))
  await page.evaluate((section) => location.assign(`#/mine?section=${section}`), section)
}

test('a new photo becomes the cover once it has passed its audit', async () => {
  await open('photos')
  const chooser = page.waitForEvent('filechooser')
  await button('上传照片').click()
  await (await chooser).setFiles('resources/images/common/logo.png')
  await page.getByText('相册照片已上传').waitFor()
  const newest = page.getByRole('figure').first()
  await newest.getByText('待审核').waitFor()
  await newest.hover()
  await newest.getByRole('button', { name: '设为封面' }).click({ force: true })
  await page.getByText('仅审核通过的照片可设为封面').waitFor()
  await picture(page, 'own-photos')

  platform.control.auditPhotos({ uid, status: 2 })
  await open('photos')
  const address = await newest.getByRole('img').getAttribute('src')
  await newest.hover()
  await newest.getByRole('button', { name: '设为封面' }).click()
  await question.getByRole('button', { name: '确认' }).click()
  await page.locator(`aside img[src="${address}"]`).waitFor()
})

test('questions about a bank card leave the list of cards open', async () => {
  await open('security')
  await button('管理').click()
  await button('添加银行卡').click()
  const fields = page.getByRole('dialog', { name: '添加银行卡' }).getByRole('textbox')
  for (const field of await fields.all()) await field.fill('湖城银行')
  await button('保存').click()
  const cards = page.getByRole('dialog', { name: '银行卡管理' })
  await cards.getByText('湖城银行').first().waitFor()
  await button('解绑银行卡').first().click()
  await question.getByRole('button', { name: '取消' }).click()
  await question.waitFor({ state: 'detached' })
  await picture(page, 'bank-cards')
  await button('解绑银行卡').first().click()
  await question.getByRole('button', { name: '删除' }).click()
  await cards.getByText('江城银行').waitFor({ state: 'detached' })
  await button('关闭').first().click()
  await page.getByText('已绑定 1 张').waitFor()
})

test('whoever changes number and password signs in with both', async () => {
  const mobile = '13911112222'
  const password = ' 两边有空格 '
  await open('security')
  await button('换绑').click()
  await page.getByLabel('新手机号').fill(mobile)
  await button('获取验证码').click()
  await page.getByText('验证码已发送').waitFor()
  await page.getByLabel('短信验证码').fill(platform.world.smsCodes.get(mobile) ?? '')
  await button('确认换绑').click()
  await page.getByText(mobile).waitFor()
  await button('修改').click()
  await page.getByLabel('新密码').fill(password)
  await page.getByLabel('确认密码').fill(password)
  await button('保存密码').click()
  await page.getByText('登录密码已更新').waitFor()

  await button('退出登录').click()
  await question.getByRole('button', { name: '退出登录' }).click()
  const auth = await client.window('auth')
  await fillPasswordForm(auth, mobile, password)
  await auth.getByRole('button', { name: '登录', exact: true }).click()
  expect(await (await client.window('main')).title()).toBeTruthy()
})
