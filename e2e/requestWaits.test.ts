import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { callAs } from '@/standins/platform/callAs'
import { beijingTime } from '@/standins/platform/clock'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client, until } from './support/client'
import { holdAnswer } from './support/late'
import { accountOf, signIn } from './support/signIn'

let platform: Platform
let client: Client
let page: Page

beforeAll(async () => {
  platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
  client = new Client(platform.url)
  page = await signIn(client, platform, 'customer')
})
afterAll(async () => {
  await client.stop()
  await platform.close()
})

const uidOf = (who: 'customer' | 'talent' | 'customer service') => accountOf(platform, who).uid
const request = () =>
  [...platform.world.requests.values()].findLast(({ uid }) => uid === uidOf('customer'))
const button = (name: string) => page.getByRole('button', { name, exact: true })
const waitingStep = () => page.getByRole('heading', { name: '等待达人接单' }).waitFor()

const call = (who: 'talent' | 'customer service', name: string, body: object) =>
  callAs(platform, uidOf(who), `/talent/${name}`, body)

const openSelfOrder = (clubId: number) =>
  page.evaluate((route) => location.assign(route), `#/clubs/${clubId}/self-order`)

async function fillForm() {
  await openSelfOrder(1)
  await button('我知道了').click()
  await page.getByRole('navigation', { name: '选择游戏' }).getByRole('button').first().click()
  for (const name of ['游戏模式', '等级段位', '服务类型']) {
    await page.getByRole('combobox', { name }).click()
    await page.getByRole('option').first().click()
  }
}

async function publish() {
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).check()
  await button('发布需求').click()
  await button('确认发布').click()
}

test('a request that nobody took in time is cancelled, and its form comes back', async () => {
  await fillForm()
  await page.getByLabel('备注').fill('请带麦')
  await publish()
  await waitingStep()
  platform.control.break({ path: '/talent/cancelRequest', times: 1, status: 503 })
  const [created_at, expire_at] = [beijingTime(-19.9), beijingTime(0.1)]
  Object.assign(request() ?? {}, { created_at, expire_at })
  await page.getByText('需求超时未确认，已自动取消').waitFor()
  expect(request()?.status).toBe(2)
  expect(await page.getByLabel('备注').inputValue()).toBe('请带麦')
})

test('whoever customer service orders for publishes nothing meanwhile', async () => {
  const service_id = request()?.service_id
  const barring = page.getByRole('dialog')
  const order = async () => {
    await call('customer service', 'csCreateRequest', { uid: uidOf('customer'), service_id })
    await publish()
    await page.getByRole('dialog', { name: '客服已为您下单' }).waitFor()
  }
  await order()
  await call('customer service', 'cancelRequest', { request_id: request()?.id })
  await barring.waitFor({ state: 'detached' })
  await order()
  await button('我知道了').click()
  await page.waitForURL(/#\/clubs\/1$/)
  await call('customer service', 'cancelRequest', { request_id: request()?.id })
})

test('a request outlives a restart, and is paid the way it was published', async () => {
  await fillForm()
  await page.getByRole('radio', { name: '钻石支付' }).click()
  await publish()
  await waitingStep()
  await client.stop()

  client = new Client(platform.url, { userData: client.userData })
  page = await client.window('main')
  await openSelfOrder(2)
  await page.getByText('需求单在其他俱乐部').waitFor()
  await openSelfOrder(1)
  await waitingStep()
  await call('talent', 'acceptRequest', { request_id: request()?.id })
  await page.getByRole('button', { name: /^选择达人/ }).click()

  // A look at the request that was on its way before the payment takes nothing back.
  const answerLook = holdAnswer(platform, page, { path: '/talent/requestDetail' })
  const looks = () => platform.control.received({ path: '/talent/requestDetail' }).length
  const before = looks()
  await until('the slow look', async () => looks() > before)
  await button('选人下单').click()
  await button('确认支付').click()
  await page.getByRole('heading', { name: '下单成功' }).waitFor()
  await answerLook()
  expect(await page.getByRole('heading', { name: '下单成功' }).isVisible()).toBe(true)
  expect([...platform.world.orders.values()].at(-1)).toMatchObject({ pay_type: 3 })
})
