import { expect, test } from 'vitest'
import { picture } from './support/client'
import { holdAnswer } from './support/late'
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
  await newest.getByText('待审核').waitFor({ state: 'detached' })
  const address = await newest.getByRole('img').getAttribute('src')
  await newest.hover()
  await newest.getByRole('button', { name: '设为封面' }).click()
  await question.getByRole('button', { name: '确认' }).click()
  await page.locator(`aside img[src="${address}"]`).waitFor()
})

test('birthday and hometown are chosen in a few clicks and saved with the name', async () => {
  await open('basic')
  await page.getByLabel('昵称', { exact: true }).fill('星野')
  await page.getByLabel('生日').click()
  await page.getByRole('combobox', { name: '年份' }).click()
  await page.getByRole('option', { name: '1995年' }).click()
  await page.getByRole('button', { name: /11月9日/ }).click()
  await page.getByText('1995-11-09 · 天蝎座').waitFor()
  await page.keyboard.press('Escape')
  await page.getByLabel('家乡').click()
  await button('广东省').click()
  await button('东莞市').click()
  await picture(page, 'hometown')
  await page.keyboard.press('Escape')
  await page.getByText('广东省 / 东莞市').waitFor()
  await page.getByLabel('个性签名').fill('')
  await button('保存').click()
  await page.getByText('资料已保存').waitFor()
  const saved = {
    nickname: '星野',
    birthday: '1995-11-09',
    hometown_code: '23,2303',
    signature: '',
  }
  expect(platform.world.users.get(uid)).toMatchObject(saved)
})

/** The photos, too, have their audit. */
const audit = (state: string) => page.getByText(state).filter({ visible: true })

/** What a browser may lack: a voice is captured one way or the other. */
test.each(['createScriptProcessor', 'audioWorklet'])(
  'a voice line is recorded without %s, and uploaded once however often it is submitted',
  async (lacking) => {
    await open('basic')
    await page.evaluate((lacking) => {
      for (const way of ['createScriptProcessor', 'audioWorklet']) {
        Reflect.deleteProperty(AudioContext.prototype, way)
      }
      Object.defineProperty(AudioContext.prototype, lacking, { value: null, configurable: true })
    }, lacking)
    await button('设置达人声线').click()
    await button('开始录制').click()
    await page
      .getByRole('dialog')
      .getByText(/^00:0[2-9]$/)
      .waitFor()
    await button('停止录制').click()
    await page.getByText('录制完成').waitFor()
    await picture(page, 'voice-line')

    const uploads = platform.world.files.size
    const refuse = holdAnswer(platform, page, {
      path: '/user/updateInfo',
      code: 1,
      msg: '服务繁忙',
    })
    await button('提交').click()
    // Until it's known how that ends, the dialog stays.
    await page.keyboard.press('Escape')
    await refuse()
    await page.getByRole('alert').getByText('服务繁忙').waitFor()
    await button('提交').click()
    await audit('待审核').waitFor()
    expect(platform.world.files.size).toBe(uploads + 1)

    const loudest = await page.evaluate(async (address) => {
      const file = await (await fetch(address)).arrayBuffer()
      const sound = await new AudioContext().decodeAudioData(file)
      return sound.getChannelData(0).reduce((peak, sample) => Math.max(peak, sample))
    }, platform.world.users.get(uid)?.audio_url ?? '')
    expect(loudest).toBeGreaterThan(0.1)

    platform.control.auditVoiceLine({ uid, status: 3, error: '背景音太吵' })
    await open('basic')
    await audit('审核失败').hover()
    await page.getByText('背景音太吵').waitFor()
  },
)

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
