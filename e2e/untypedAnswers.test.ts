import { afterAll, test } from 'vitest'
import { startPlatform } from '@/standins/platform/server'
import { Client } from './support/client'
import { accountOf, signIn } from './support/signIn'

/** Everything a user needs works, though the server writes numbers as texts and null for nothing. */
const platform = await startPlatform()
platform.control.captcha({ behaviour: 'pass' })
platform.control.setApiManners({ digits: 'texts' })
const client = new Client(platform.url)
afterAll(async () => {
  await client.stop()
  await platform.close()
})

const { uid } = accountOf(platform, 'customer')
const page = await signIn(client, platform, 'customer')
const go = (path: string) => page.evaluate((path) => location.assign(`#${path}`), path)
await page.evaluate(() =>
  window.AppBridge?.preferences.patch({ interaction: { exitRoomBehavior: 'neverAsk' } }),
)
const press = (name: string) => page.getByRole('button', { name, exact: true }).click()

test('a channel seats its guest', async () => {
  await go('/clubs/1/channel')
  await page
    .getByRole('navigation', { name: '频道' })
    .getByRole('button', { name: '开黑一号' })
    .dblclick()
  await page.getByRole('button', { name: '下麦' }).waitFor()
})

test('an order in service is renewed, and the wallet tells it from income', async () => {
  const orders = [...platform.world.orders.values()]
  const order = orders.find((one) => one.uid === uid && one.status === 2 && !one.exam)
  await go(`/order-rooms/${order?.room_id}?order_no=${order?.order_no}`)
  await press('服务续时')
  await page.getByRole('radio', { name: '钻石支付' }).click()
  await press('确认续时')
  const told = await page.getByText(/^续单成功，已扣 \d+钻石$/).innerText()
  const price = /\d+/.exec(told)?.[0]
  await go('/wallet')
  await page.getByText(`-${price}`, { exact: true }).waitFor()
  await page.getByText(/^\+\d/).first().waitFor()
})
