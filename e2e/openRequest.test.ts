import { expect, test } from 'vitest'
import { eventually } from '@/standins/eventually'
import { admitTaker } from '@/standins/platform/requests/auditionRooms'
import { addRequest, endRequest } from '@/standins/platform/requests/rules'
import { addMember, takeSeat } from '@/standins/platform/rooms/rules'
import { picture, until } from './support/client'
import { drawn } from './support/late'
import { accountOf, startSignedIn } from './support/signIn'

const { platform, page } = await startSignedIn('customer')
const { world } = platform
const { uid } = accountOf(platform, 'customer')
const talent = accountOf(platform, 'talent').uid

const go = (path: string) => page.evaluate((path) => location.assign(`#${path}`), path)
const route = () => page.evaluate(() => location.hash)
const card = page.getByRole('article', { name: '进行中的需求' })
const button = (name: string) => page.getByRole('button', { name, exact: true })
const roomsOfCustomer = () =>
  [...world.rooms.values()].filter(({ members }) => members.has(uid)).map(({ room_id }) => room_id)

/** A request that the client finds when it starts. */
async function startWithRequest() {
  await go('/')
  const request = addRequest(world, { uid, service_id: 1101, need_audio: 1 })
  await page.reload()
  await card.getByText('后自动取消').waitFor()
  return request
}

test('the customer leaves an order’s room for the audition, and hears who comes', async () => {
  const order = [...world.orders.values()].find((one) => one.uid === uid && one.status === 2)
  const request = await startWithRequest()
  await go(`/order-rooms/${order?.room_id}?order_no=${order?.order_no}`)
  await page.getByText(/\d 人在线/).waitFor()
  await go('/clubs/1/self-order')
  await button('托管到浮窗').click()
  await page.getByText('进入试音房将完全退出当前订单房').waitFor()
  await button('取消').click()
  expect(roomsOfCustomer()).toEqual([order?.room_id])

  await button('进入语音房').click()
  await button('退出并进入').click()
  const panel = page.getByRole('region', { name: '试音房' })
  await panel.getByText('在线 1 人').waitFor()
  expect(roomsOfCustomer()).toEqual([request.audio_room_id])

  const room = world.rooms.get(request.audio_room_id)
  if (!room) throw new Error('No audition room')
  admitTaker(world, request, talent)
  addMember(world, room, talent)
  takeSeat(world, room, talent)
  await panel.getByText('在线 2 人').waitFor()
  platform.control.post({ group: room.im_group_id, from: `t_${talent}`, text: '老板好' })
  await panel.getByText('老板好').waitFor()
  await picture(page, 'self-order-audition')

  // Only the server closes rooms.
  const signal = { type: 'voice_room_update', event: 'room_destroy', data: {} }
  platform.control.post({ group: room.im_group_id, from: `t_${talent}`, signal })
  platform.control.post({ group: room.im_group_id, from: `t_${talent}`, text: '还在吗' })
  await panel.getByText('还在吗').waitFor()
  await drawn(page)
  expect(await panel.isVisible()).toBe(true)
  endRequest(world, request, 2)
  await panel.waitFor({ state: 'detached' })
  expect(roomsOfCustomer()).toEqual([])
})

test('the request goes along as a card that is moved, opened and cancelled', async () => {
  const request = await startWithRequest()
  await picture(page, 'request-card')
  const place = async () => (await card.boundingBox()) ?? { x: 0, y: 0 }
  const drag = async (x: number, y: number) => {
    const from = await place()
    await page.mouse.move(from.x + 200, from.y + 18)
    await page.mouse.down()
    await page.mouse.move(from.x + 200 + x, from.y + 18 + y, { steps: 4 })
    await page.mouse.up()
  }

  const first = await place()
  const isMoved = async () =>
    expect(await place()).toMatchObject({ x: first.x + 300, y: first.y + 200 })
  await drag(300, 200)
  await eventually(isMoved)
  await page.reload()
  await eventually(isMoved)

  // The pointer leaves the card behind, so that no click ends the drag.
  await drag(0, -400)
  await drawn(page)
  expect(await route()).toBe('#/')
  await card.getByText('数量 1').click()
  await until('the request', async () => (await route()).startsWith('#/clubs/1/self-order'))
  await card.waitFor({ state: 'detached' })

  await go('/')
  await card.getByRole('button', { name: '取消需求' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '取消需求' }).click()
  await page.getByText('需求已取消').waitFor()
  await card.waitFor({ state: 'detached' })
  expect(request.status).toBe(2)
})
