import { expect, test } from 'vitest'
import { loseAnswer, picture } from './support/client'
import { accountOf, startSignedIn } from './support/signIn'

const { platform, page } = await startSignedIn('talent')
const { uid } = accountOf(platform, 'talent')
/** The code that the client shows. */
const scan = () => fetch(`${platform.url}/pages/phone`)
const balance = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) })
const button = (name: string) => page.getByRole('button', { name, exact: true })
/** From where the keyboard goes on, once all dialogs have closed. */
const focusedOn = (name: string) => button(name).and(page.locator(':focus')).waitFor()

test('diamonds arrive as soon as the code is paid', async () => {
  await page.evaluate(() => location.assign('#/wallet'))
  await balance('钻石 860').waitFor()
  await button('充值').click()
  const dialog = page.getByRole('dialog', { name: '钻石充值' })
  await dialog.getByRole('radio', { name: '300 钻石' }).click()
  await dialog.getByText('￥30', { exact: true }).last().waitFor()
  await dialog.getByRole('textbox', { name: '自定义金额' }).click()
  await dialog.getByText('选择套餐或输入金额后生成支付二维码').waitFor()

  // Whoever types slowly has a code for each amount on the way.
  const created = page.waitForResponse(async (response) => {
    if (!response.url().includes('createOrder')) return false
    const { data: order } = await response.json()
    return Number(order.amount) === 12.5 && order.channel === 'wechat'
  })
  await page.keyboard.type('-1e2.509')
  await created
  await dialog.getByText('￥12.5').waitFor()
  await picture(page, 'recharge')

  await scan()
  await page.getByText('充值成功，125 钻石已到账').waitFor()
  await dialog.waitFor({ state: 'detached' })
  await balance('钻石 985').waitFor()
})

test('charm coins become diamonds, though the answer gets lost', async () => {
  await balance('心币').click()
  await button('兑换').click()
  const dialog = page.getByRole('dialog', { name: '心币兑换' })
  await dialog.getByRole('radio', { name: '500个' }).click()
  await picture(page, 'exchange')
  await dialog.getByRole('button', { name: '确认兑换' }).click()
  await page.getByText('使用 500个心币 兑换 50颗钻石。').waitFor()
  await loseAnswer(page, '/user/exchange')
  await page.getByRole('alertdialog').getByRole('button', { name: '确认兑换' }).click()
  await page.getByText('兑换成功').waitFor()
  await balance('钻石 1,035').waitFor()
  await balance('心币 38,140').waitFor()
  await focusedOn('兑换')
})

test('a withdrawal wants a signed contract, and stands though the balance is not read', async () => {
  const contract = page.getByRole('dialog', { name: '完成签约认证' })
  for (const status of ['未注册', '未认证', '已认证未签约']) {
    await button('提现').click()
    await contract.getByText(`当前状态：${status}`).waitFor()
    await picture(page, 'withdraw-contract')
    await contract.getByRole('button', { name: '关闭' }).first().click()
    await contract.waitFor({ state: 'detached' })
    await scan()
  }

  await button('提现').click()
  const dialog = page.getByRole('dialog', { name: '心币提现' })
  await dialog.getByText('江城银行 · 尾号 6021').waitFor()
  await dialog.getByRole('textbox', { name: '自定义数量' }).fill('1285')
  await dialog.getByText('提现金额须为整数元').waitFor()
  await dialog.getByRole('checkbox').check()
  await picture(page, 'withdraw')
  await dialog.getByRole('button', { name: '提现全部' }).click()
  await dialog.getByText('¥3814.00').waitFor()
  await dialog.getByRole('button', { name: '确认提现' }).click()
  platform.control.break({ path: '/user/balance', times: 1, status: 500 })
  await page.getByRole('alertdialog').getByRole('button', { name: '确认提现' }).click()
  await page.getByText('提现申请已提交').waitFor()
  await page.getByRole('cell', { name: '待审核' }).waitFor()
  await focusedOn('提现')
  expect(await page.getByText(/提现失败|请求失败/).count()).toBe(0)

  platform.control.decideWithdrawal({ uid, status: 2, reason: '户名不一致' })
  await button('刷新').click()
  await balance('心币 38,140').waitFor()
  await page.getByRole('button', { name: '已拒绝' }).click()
  await page.getByRole('dialog', { name: '拒绝原因' }).getByText('户名不一致').waitFor()
  await picture(page, 'withdrawals')
})
