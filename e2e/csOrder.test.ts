import { expect, test } from 'vitest'
import { callAs } from '@/standins/platform/callAs'
import { loseAnswer, picture } from './support/client'
import { holdAnswer } from './support/late'
import { accountOf, startSignedIn } from './support/signIn'

const { platform, page } = await startSignedIn('customer service')
const { world, control } = platform
const { uid: staff } = accountOf(platform, 'customer service')
const { uid: talent } = accountOf(platform, 'talent')
const button = (name: string) => page.getByRole('button', { name, exact: true })
const dialog = (name: string) => page.getByRole('dialog', { name })
const order = () => [...world.orders.values()].at(-1)

const call = (uid: number, name: string, body: object) =>
  callAs(platform, uid, `/talent/${name}`, body)

async function chooseBuyer(nickname: string) {
  await page.getByRole('button', { name: '请选择要服务的客户' }).click()
  await page.getByLabel('搜索客户').fill(nickname)
  await page.getByRole('button', { name: nickname }).waitFor()
  for (const key of ['ArrowDown', 'Enter']) await page.keyboard.press(key)
}

async function chooseService() {
  await page.getByRole('navigation', { name: '选择游戏' }).getByRole('button').first().click()
  for (const name of ['游戏模式', '等级段位', '服务类型']) {
    await page.getByRole('combobox', { name }).click()
    await page.getByRole('option').first().click()
  }
}

const picks = () => page.getByRole('button', { name: /在线 · \d+ 单/ })
const takers = () => page.getByRole('button', { name: /^选择达人/ })
const card = (text: string) => page.getByRole('article').filter({ hasText: text })

test('an order that is confirmed late keeps its dialogs until then', async () => {
  await page.evaluate(() => location.assign('#/clubs/1/channel'))
  await button('派单中心').click()
  await button('创建订单').click()
  await chooseBuyer('林间小鹿')
  await chooseService()
  await button('双陪').click()
  await picks().nth(0).click()
  await picks().nth(1).click()
  await page.getByText('已选满').waitFor()
  await picture(page, 'cs-order')
  await button('代客下单').click()
  await page.getByLabel('单价', { exact: false }).last().fill('50')
  await picture(page, 'cs-order-prices')
  const confirm = holdAnswer(platform, page, { path: '/talent/csPlaceOrder' })
  await button('确认代客下单').click()
  await page.keyboard.press('Escape')
  const placed = page.getByText('代下单成功，等待老板确认').waitFor()
  await confirm()
  await placed
  expect(order()).toMatchObject({ uid: 10001, status: 6, cs_uid: staff, prices: [28, 50] })

  await button('创建订单').click()
  await chooseBuyer('糖豆不甜')
  await chooseService()
  await loseAnswer(page, '/talent/csCreateRequest')
  await button('代客发单').click()
  await button('确认发布').click()
  await page.getByRole('heading', { name: '等待达人接单' }).waitFor()
  await page.keyboard.press('Escape')
})

test('whoever goes on with another request sees who takes that one', async () => {
  await call(staff, 'csCreateRequest', { uid: 10001, service_id: 1100, quantity: 2 })
  await button('刷新').click()
  const answerFirst = holdAnswer(platform, page, { path: '/club/orderFilters' })
  await card('糖豆不甜').getByRole('button', { name: '去下单' }).click()
  await page.keyboard.press('Escape')
  await card('林间小鹿').getByRole('button', { name: '去下单' }).click()
  await page.getByRole('heading', { name: '等待达人接单' }).waitFor()
  await answerFirst()
  const request = [...world.requests.values()].findLast(({ uid }) => uid === 10001)
  await call(talent, 'acceptRequest', { request_id: request?.id })
  await takers().click()
  await picture(page, 'cs-order-takers')
  await button('选人下单').click()
  await dialog('确认选人下单').waitFor()
  await call(talent, 'cancelAccept', { request_id: request?.id })
  await dialog('确认选人下单').waitFor({ state: 'hidden' })

  await call(10001, 'addPrice', { request_id: request?.id, add_price: 10 })
  await call(talent, 'acceptRequest', { request_id: request?.id })
  await takers().click()
  await button('选人下单').click()
  await page.getByLabel('星野辰 单价').fill('31.5')
  await dialog('确认选人下单').getByText('总价 82 钻石').waitFor()
  await button('确认选人下单').click()
  await page.getByText('代客发单成功，等待老板确认').waitFor()
  expect(order()).toMatchObject({ uid: 10001, status: 6, quantity: 2, prices: [41] })
  await dialog('代客发单').waitFor({ state: 'hidden' })
})

test('an order in service goes to other talents, who share what was paid', async () => {
  await page.getByRole('tab', { name: '进行中' }).click()
  const moved = [...world.orders.values()].find(
    ({ status, talent_uids }) => status === 2 && talent_uids.length === 3,
  )
  // Its customer has paid for more since it was listed.
  if (moved) moved.pay_price += 60
  await card(moved?.order_no ?? '')
    .getByRole('button', { name: '转单' })
    .click()
  for (const place of [0, 1, 2]) await picks().nth(place).click()
  await picture(page, 'cs-transfer')
  await dialog('转单').getByRole('button', { name: '代客下单' }).click()
  await button('平均分配').click()
  await loseAnswer(page, '/talent/csTransferOrder')
  await button('确认分配').click()
  await page.getByText('转单成功，新订单已即时生效').waitFor()
  expect(order()).toMatchObject({ transfer_from: moved?.order_no, pay_price: moved?.pay_price })
  expect(moved?.status).toBe(7)

  await card(order()?.order_no ?? '')
    .first()
    .getByRole('button', { name: '转单' })
    .click()
  await dialog('转单').getByRole('button', { name: '代客发单' }).click()
  await page.getByRole('heading', { name: '等待达人接单' }).waitFor()
  const request = [...world.requests.values()].at(-1)
  const able = [...world.talents.values()].filter(({ skills }) =>
    skills.some(({ service_id }) => service_id === moved?.service_id),
  )
  for (const { uid } of able.slice(0, 3)) {
    await call(uid, 'acceptRequest', { request_id: request?.id })
    await takers().first().click()
  }
  await button('选人下单').click()
  await button('确认选人').click()
  await page.getByLabel('分配金额').first().waitFor()
  await picture(page, 'cs-order-shares')
  await button('确认分配').click()
  await page.getByText('代客发单成功，等待老板确认').waitFor()
  const sent = control.received({ path: '/talent/csSelectTalents' }).at(-1)?.body
  expect(sent).toEqual({
    request_id: request?.id,
    talent_uids: expect.any(String),
    talent_prices: expect.any(Array),
  })
  expect(order()).toMatchObject({ pay_price: moved?.pay_price })
})
