import { expect, test } from 'vitest'
import { callAs } from '@/standins/platform/callAs'
import { loseAnswer, picture, until } from './support/client'
import { holdAnswer } from './support/late'
import { accountOf, startSignedIn } from './support/signIn'

const { platform, page } = await startSignedIn('customer')
const { uid } = accountOf(platform, 'customer')
const account = () => platform.world.accounts.get(uid)
const card = () => account()?.store_cards[0]?.balance ?? 0
const request = () =>
  [...platform.world.requests.values()].findLast((one) => one.uid === uid && one.status === 0)

const asTalent = (talent: number, call: 'acceptRequest' | 'cancelAccept') =>
  callAs(platform, talent, `/talent/${call}`, { request_id: request()?.id })

const go = (route: string) => page.evaluate((route) => location.assign(route), route)
const button = (name: string) => page.getByRole('button', { name, exact: true })
const taker = (talent: number) =>
  page.getByRole('article', { name: platform.world.users.get(talent)?.nickname, exact: true })

async function publish() {
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await button('发布需求').click()
  // It takes no key before it takes clicks.
  await button('确认发布').click({ trial: true })
  await button('确认发布').press('Enter')
  await page.getByRole('heading', { name: '等待达人接单' }).waitFor()
  await page.getByRole('alertdialog').waitFor({ state: 'detached' })
}

test('a cancelled request leaves the form as it was, and the next one can be come back to', async () => {
  await go('#/clubs/1/self-order')
  await button('我知道了').click()
  await page.getByRole('navigation', { name: '选择游戏' }).getByRole('button').first().click()
  for (const name of ['游戏模式', '等级段位', '服务类型']) {
    await page.getByRole('combobox', { name }).click()
    await page.getByRole('option').first().click()
  }
  await button('双陪').click()
  await page.getByLabel('备注').fill('请带麦')
  await picture(page, 'self-order')
  await publish()
  await button('取消需求').click()
  await button('确认取消').click()
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).waitFor()
  expect(await page.getByLabel('备注').inputValue()).toBe('请带麦')
  expect(request()).toBeUndefined()

  await publish()
  await page.keyboard.press('Tab')
  expect(await button('取消需求').and(page.locator(':focus')).count()).toBe(1)
  await go('#/')
  // A balance that can't be had changes nothing about the request.
  platform.control.break({ path: '/user/balance', status: 500, times: 1 })
  const answer = holdAnswer(platform, page, { path: '/club/orderFilters' })
  await go('#/clubs/1/self-order')
  await page.getByText('加载中').waitFor()
  expect(await page.getByRole('checkbox', { name: '我已阅读并同意' }).count()).toBe(0)
  await answer()
  await page.getByText('使用店存卡「海湾卡」').waitFor()
  expect(await page.getByRole('dialog', { name: '下单须知' }).count()).toBe(0)
  expect(request()).toMatchObject({ companion_type: 2, remark: '请带麦' })
})

test('the customer pays what is shown, for those who still want to play', async () => {
  const [first, second, third] = [10002, 10101, 10102]
  for (const talent of [first, second, third]) await asTalent(talent, 'acceptRequest')
  await taker(first).getByRole('button', { name: '选择达人' }).click()
  await taker(third).getByRole('button', { name: '选择达人' }).click()
  await page.getByText('2 / 2').waitFor()
  await button('选人下单').click()
  const question = page.getByRole('alertdialog', { name: '确认支付下单' })
  await question.waitFor()
  await asTalent(third, 'cancelAccept')
  await question.waitFor({ state: 'detached' })
  await page.getByText('1 / 2').waitFor()
  expect(await button('选人下单').isDisabled()).toBe(true)
  await taker(second).getByRole('button', { name: '选择达人' }).click()

  await button('加价').click()
  await page.getByRole('textbox', { name: '加价金额' }).fill('20')
  await button('确认加价').click()
  await page.getByText('每位达人单价已加 20 钻石').waitFor()
  const summary = page.getByRole('complementary', { name: '选择摘要' })
  const due = async () => {
    const [, amount = ''] = /订单金额\s*([\d,]+)/.exec(await summary.innerText()) ?? []
    return Number(amount.replace(',', ''))
  }
  const withoutVoucher = await due()
  await page.getByRole('checkbox', { name: '代金券' }).check()
  await until('the voucher', async () => (await due()) < withoutVoucher)
  const shown = await due()
  await picture(page, 'self-order-waiting')

  const before = [card(), account()?.zs]
  // What is paid is a success, although the answer gets lost.
  await loseAnswer(page, '/talent/selectTalents')
  await button('选人下单').click()
  await button('确认支付').click()
  await page.getByRole('heading', { name: '下单成功' }).waitFor()
  await picture(page, 'self-order-success')
  const order = [...platform.world.orders.values()].at(-1)
  expect(order).toMatchObject({ uid, pay_price: shown, remark: '请带麦' })
  expect([card(), account()?.zs]).toEqual([Number(before[0]) - shown, before[1]])
  await page.waitForURL(/#\/order-rooms\//)
})
