import { afterAll, expect, test } from 'vitest'
import { callAs } from '@/standins/platform/callAs'
import { Client, picture, until } from './support/client'
import { holdAnswer } from './support/late'
import { accountOf, signIn, startSignedIn } from './support/signIn'

const { platform, page } = await startSignedIn('customer')
const talent = new Client(platform.url)
afterAll(() => talent.stop())
const talentPage = await signIn(talent, platform, 'talent')

const { uid } = accountOf(platform, 'talent')
const customer = () => platform.world.accounts.get(accountOf(platform, 'customer').uid)
const card = () => customer()?.store_cards[0]?.balance ?? 0
const orders = () => [...platform.world.orders.values()]

const notices = async () => {
  const bell = talentPage.getByRole('button', { name: '通知' })
  return Number(await bell.first().innerText())
}

test('a customer orders a talent with a teammate, and the talent hears of it', async () => {
  const known = orders().length
  const noticesBefore = await until('the first count', notices)
  await page.evaluate((hash) => location.assign(hash), `#/clubs/1/users/${uid}`)
  await page.getByRole('button', { name: '立即下单' }).first().click()

  const dialog = page.getByRole('dialog', { name: '确认下单' })
  const press = (name: string) => dialog.getByRole('button', { name, exact: true }).click()
  await press('双陪')
  await dialog.getByLabel('备注').fill('请带麦')
  await dialog.getByRole('listitem').getByRole('button').first().click()
  for (let round = 1; round < 4; round++) await press('增加')
  await dialog.getByRole('combobox', { name: '选择代金券' }).click()
  await page.getByRole('option', { name: '满百减三十' }).click()
  await picture(page, 'quick-order')

  // The server may know of less money than the client.
  await dialog.getByRole('radio', { name: '钻石支付' }).click()
  const { zs = 0 } = customer() ?? {}
  Object.assign(customer() ?? {}, { zs: 0 })
  await press('立即下单')
  await page.getByText('钻石余额不足').first().waitFor()
  Object.assign(customer() ?? {}, { zs })
  expect(await dialog.getByLabel('备注').inputValue()).toBe('请带麦')
  expect(orders().length).toBe(known)

  await dialog.getByRole('radio', { name: '海湾卡' }).click()
  const [, shown] = /合计\s*([\d,]+)/.exec(await dialog.innerText()) ?? []
  const before = card()
  platform.control.break({ path: '/user/balance', status: 500 })
  await press('立即下单')
  await page.getByText('下单成功').waitFor()
  await dialog.waitFor({ state: 'detached' })
  const [order, ...others] = orders().slice(known)
  expect(others).toEqual([])
  expect(order).toMatchObject({ pay_price: Number(shown), quantity: 4, remark: '请带麦' })
  expect([card(), customer()?.zs]).toEqual([before - Number(shown), zs])

  await until('the notice', async () => (await notices()) === noticesBefore + 1)
})

test('a price that is raised, and a service that is paused, are known before anything is paid', async () => {
  await page.evaluate((hash) => location.assign(hash), `#/clubs/1/users/${uid}`)
  // Below a dialog nothing has a role.
  const skillCard = page.locator('article', { hasText: '星钻以下' }).first()
  await skillCard.getByRole('button', { name: '立即下单' }).click()
  const dialog = page.getByRole('dialog', { name: '确认下单' })
  const press = () => dialog.getByRole('button', { name: '立即下单', exact: true }).click()
  const before = orders().length
  const skill = platform.world.talents.get(uid)?.skills[0]
  const change = (changes: object) =>
    callAs(platform, uid, '/talent/skills/update', { ...skill, ...changes })

  await change({ price: 41 })
  await press()
  await page.getByText('价格有变动，请确认后再下单').waitFor()
  await dialog.getByText('单价 41 钻石/局').waitFor()
  await skillCard.getByText('41').waitFor()

  await change({ is_accept: 2 })
  await press()
  await page.getByText('该服务已暂停接单').waitFor()
  expect(orders()).toHaveLength(before)
  await change({ is_accept: 1 })
  await page.keyboard.press('Escape')
})

test('an order that is placed late keeps its dialog until then, and is placed once', async () => {
  await page.evaluate((hash) => location.assign(hash), `#/clubs/1/users/${uid}`)
  const dialog = page.getByRole('dialog', { name: '确认下单' })
  const before = orders().length
  await page.getByRole('button', { name: '立即下单' }).first().click()
  const answer = holdAnswer(platform, page, { path: '/talent/placeOrder' })
  const sent = page.waitForRequest('**/talent/placeOrder')
  await dialog.getByRole('button', { name: '立即下单', exact: true }).click()
  await sent
  await dialog.getByRole('button', { name: '关闭' }).click()
  await page.keyboard.press('Escape')
  // It doesn't stand for long, but the one before may still.
  await page.getByText('下单成功').waitFor({ state: 'detached' })
  const told = page.getByText('下单成功').waitFor()
  await answer()
  await told
  await dialog.waitFor({ state: 'detached' })
  expect(orders()).toHaveLength(before + 1)
})
