import { expect, test } from 'vitest'
import { callAs } from '@/standins/platform/callAs'
import { tellHall } from '@/standins/platform/hall/signals'
import {
  endRequest,
  openRequests,
  publishRequest,
  requestAt,
} from '@/standins/platform/requests/rules'
import { picture, until } from './support/client'
import { drawn } from './support/late'
import { accountOf, startSignedIn } from './support/signIn'

const { platform, client, page } = await startSignedIn('talent')
const { world } = platform
const { uid } = accountOf(platform, 'talent')

const launcher = page.getByRole('button', { name: '打开抢单中心' })
const center = page.getByRole('dialog', { name: '抢单中心' })
const card = (remark: string) => center.getByRole('article').filter({ hasText: remark })

function publish(remark: string, details = {}) {
  const customer = accountOf(platform, 'customer').uid
  const { request_id } = publishRequest(world, {
    uid: customer,
    service_id: 1101,
    remark,
    ...details,
  })
  return requestAt(world, request_id)
}

const go = (path: string) => page.evaluate((path) => location.assign(`#${path}`), path)
const isInHall = () => world.groups.get('hall-1')?.members.has(uid) ?? false

test('a request is heard, taken, and given up for good', async () => {
  await until('the hall', async () => isInHall())
  await page.evaluate(() => window.AppBridge?.window.minimizeToTray())
  const request = publish('等一个会报点的')
  await until('the taskbar to flash', async () => (await client.look('main'))?.flashing)

  const place = await launcher.boundingBox()
  await launcher.hover()
  await page.mouse.down()
  await page.mouse.move(640, 400, { steps: 3 })
  await page.mouse.up()
  expect(await center.isVisible()).toBe(false)
  expect(await launcher.boundingBox()).not.toEqual(place)
  await launcher.click()

  publish('不急')
  await card('不急').waitFor()
  const grab = card('等一个会报点的').getByRole('button', { name: '立即抢单' })
  // It takes no key before it takes clicks.
  await grab.click({ trial: true })
  await grab.press('Enter')
  await card('等一个会报点的').getByText('已抢待选').waitFor()
  expect(request.takers.has(uid)).toBe(true)
  // The card may have gone to the top, and the focus with it.
  await center.locator(':focus', { hasText: '取消抢单' }).waitFor()
  await picture(page, 'grab-orders')

  await card('等一个会报点的').getByRole('button', { name: '放弃抢单' }).click()
  await page.getByRole('button', { name: '确认放弃' }).click()
  await card('等一个会报点的').waitFor({ state: 'detached' })
  expect(request.takers.has(uid)).toBe(false)
  tellHall(world, 1, 'add_price', { request_id: request.id, add_price: 50 })
  publish('再来一位打野')
  await card('再来一位打野').waitFor()
  expect(await card('等一个会报点的').isVisible()).toBe(false)
  await page.keyboard.press('Escape')
})

test('an audition takes the talent out of the channel, and ends with its request', async () => {
  await go('/clubs/1/channel')
  const channels = page.getByRole('navigation', { name: '频道' })
  await channels.getByRole('button', { name: '开黑一号' }).dblclick()
  await page.getByRole('button', { name: '下麦' }).waitFor()

  const request = publish('先听听再决定', { need_audio: 1 })
  const members = () => world.rooms.get(request.audio_room_id)?.members
  await launcher.click()
  await card('先听听再决定').getByRole('button', { name: '立即抢单' }).click()
  await card('先听听再决定').getByRole('button', { name: '进入试音房' }).click()
  await page.getByRole('button', { name: '退出并进入' }).click()
  const room = center.getByRole('region', { name: '试音房' })
  await room.getByRole('textbox', { name: '说点什么吧' }).waitFor()
  expect(members()?.has(uid)).toBe(true)
  expect(page.url()).toMatch(/#\/clubs\/1$/)
  await picture(page, 'grab-audition')

  const choice = { request_id: request.id, talent_uids: [uid], pay_type: 3 }
  await callAs(platform, request.uid, '/talent/selectTalents', choice)
  await room.getByText('您已被选中，3s 后将自动关闭试音房').waitFor()
  await room.waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')
})

test('nothing is offered in an order room, and what was missed is there afterwards', async () => {
  const order = [...world.orders.values()].find(
    ({ status, exam, talent_uids }) => status === 2 && !exam && talent_uids.includes(uid),
  )
  await go(`/order-rooms/${order?.room_id}?order_no=${order?.order_no}`)
  await until('the hall to be left', async () => !isInHall())
  publish('今晚冲段')
  const looks = () => platform.control.received({ path: '/talent/grabList' }).length
  const before = looks()
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  await drawn(page)
  expect(looks()).toBe(before)
  await page.getByRole('button', { name: '退出订单房' }).click()
  await until('the hall', async () => isInHall())
  await launcher.click()
  await card('今晚冲段').waitFor()
})

test('a request that ends under the pointer stays there until it has left', async () => {
  for (const request of openRequests(world)) endRequest(world, request, 2)
  const requests = [...'天地玄黄宇宙洪荒'].map((remark) => publish(remark))
  const grab = card('黄').getByRole('button', { name: '立即抢单' })
  await grab.scrollIntoViewIfNeeded()
  await grab.hover()
  const place = await grab.boundingBox()
  // The first, those in the middle, and the last of the list.
  for (const request of requests) {
    if ('天玄黄宇荒'.includes(request.remark)) endRequest(world, request, 2)
  }
  publish('新')
  await card('新').waitFor()
  await center.locator('fieldset', { hasText: '黄' }).getByText('已失效').waitFor()
  await drawn(page)
  expect([await grab.boundingBox(), await grab.isDisabled()]).toEqual([place, true])
  await picture(page, 'grab-ended')

  await page.mouse.move(0, 0)
  await card('黄').waitFor({ state: 'detached' })
  const titles = await center.getByRole('article').allInnerTexts()
  expect(titles.map((text) => /备注：(.)/.exec(text)?.[1])).toEqual([...'新洪宙地'])
})
