import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { callAs } from '@/standins/platform/callAs'
import { takeSeat } from '@/standins/platform/rooms/rules'
import { type Platform, startPlatform } from '@/standins/platform/server'
import { Client, picture, until } from './support/client'
import { holdAnswer } from './support/late'
import { accountOf, signIn } from './support/signIn'

let platform: Platform
let clients: Client[]
let owner: Page
let guest: Page

beforeAll(async () => {
  platform = await startPlatform()
  platform.control.captcha({ behaviour: 'pass' })
  clients = [new Client(platform.url), new Client(platform.url)]
  const [ownersClient, guestsClient] = clients as [Client, Client]
  ;[owner, guest] = await Promise.all([
    signIn(ownersClient, platform, 'club owner'),
    signIn(guestsClient, platform, 'customer'),
  ])
  for (const page of [owner, guest]) {
    await page.evaluate(() => location.assign('#/clubs/1/channel'))
    await channel(page, '双排小屋').dblclick()
  }
})
afterAll(async () => {
  await Promise.all(clients.map((client) => client.stop()))
  await platform.close()
})

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const channels = (page: Page) => page.getByRole('navigation', { name: '频道' })
const channel = (page: Page, name: string) => channels(page).getByRole('button', { name })
const title = (page: Page, name: string) => page.getByRole('main').getByRole('heading', { name })
const guestsSeat = (seenBy = owner) =>
  seenBy.getByRole('main').getByRole('button', { name: '林间小鹿' })

async function choose(item: string) {
  await guestsSeat().click({ button: 'right' })
  await owner.getByRole('menuitem', { name: item }).click()
}

test('whoever is made customer service has its tools at once, and for as long', async () => {
  await choose('设为客服')
  await button(owner, '确认').click()
  await owner.getByPlaceholder('备注，可选').fill('新来的')
  await button(owner, '确认').click()
  await guestsSeat().getByText('客服').waitFor()
  await button(guest, '派单中心').waitFor()

  const host = guest.getByRole('main').getByRole('button', { name: '云屿老周' })
  await host.click({ button: 'right' })
  await guest.getByRole('menuitem', { name: '代客下单' }).click()
  const order = guest.getByRole('dialog', { name: '代客下单' })
  await order.waitFor()
  const setRole = (role: number) =>
    callAs(platform, accountOf(platform, 'club owner').uid, '/club/admin/setRole', {
      club_id: 1,
      target_uid: accountOf(platform, 'customer').uid,
      role,
    })
  const ownRole = holdAnswer(platform, guest, { path: '/club/admin/myRole' })
  await setRole(2)
  await ownRole()
  expect(await order.getAttribute('data-state')).toBe('open')
  await setRole(0)
  await order.waitFor({ state: 'detached' })
})

test('whoever is put on a seat is heard once he opens his microphone', async () => {
  const { uid } = accountOf(platform, 'customer')
  const isHeard = () =>
    platform.world.media.seatsOf({ uid }).some(({ entry }) => entry.streams.audio)
  await button(guest, '按 F2 说话').click()
  await button(guest, '自由说话').click()
  await until('the guest to be heard', async () => isHeard())
  await choose('抱下麦')
  await until('silence', async () => !isHeard())

  // A look at another page gives the seat back to nobody.
  await guest.evaluate(() => location.assign('#/wallet'))
  await clients[1]?.window('floating')
  await guest.evaluate(() => location.assign('#/clubs/1/channel'))
  await button(guest, '上麦').waitFor()

  const room = [...platform.world.rooms.values()].find(({ members }) => members.has(uid))
  if (room) takeSeat(platform.world, room, uid)
  await guest.getByText('管理员已让您上麦').waitFor()
  await guestsSeat().waitFor()
  expect(isHeard()).toBe(false)
  await button(guest, '打开麦克风').click()
  await until('the guest to be heard', async () => isHeard())
})

test('a moved member enters a locked channel without its password', async () => {
  await choose('移动到其他频道')
  await owner.getByRole('dialog').getByRole('button', { name: '王者集训房' }).click()
  await picture(owner, 'move-member')
  await button(owner, '移动').click()
  await title(guest, '王者集训房').waitFor()
  await guestsSeat(guest).waitFor()
})

test('others can only ask a member to move, and strangers not even that', async () => {
  const room = [...platform.world.rooms.values()].find((one) => one.room_name.startsWith('王者'))
  const [member] = room?.members.keys() ?? []
  const ask = (from: string, channel_name: string) =>
    platform.control.post({
      group: room?.im_group_id,
      from,
      signal: {
        type: 'voice_room_move',
        room_id: 103,
        channel_id: '103',
        channel_name,
        channel_type: 2,
        target_im_user_id: 't_10001',
      },
    })
  ask('t_99999', '陌生人的频道')
  ask(`t_${member}`, '开黑一号')
  await guest.getByText('邀请你移动到「开黑一号」').waitFor()
  expect(room?.members.has(10_001)).toBe(true)
  await button(guest, '同意移动').click()
  await title(guest, '开黑一号').waitFor()
})

test('a member whose room floats is moved too, and stays where he looks', async () => {
  const { uid } = accountOf(platform, 'customer')
  const rooms = () => [...platform.world.rooms.values()].filter(({ members }) => members.has(uid))
  const move = async (from: string, to: string) => {
    await channel(owner, from).dblclick()
    await choose('移动到其他频道')
    await owner.getByRole('dialog').getByRole('button', { name: to }).click()
    await button(owner, '移动').click()
  }
  await guestsSeat(guest).waitFor()
  await guest.evaluate(() => location.assign('#/wallet'))
  await clients[1]?.window('floating')

  await move('开黑一号', '开黑二号')
  await guest.getByText('移动到「开黑二号」频道').waitFor()
  const [room] = rooms()
  expect(room?.room_name).toBe('开黑二号')
  await until('the seat', async () => room?.seats.includes(uid))
  const floating = await clients[1]?.window('floating')
  await floating?.getByText('林间小鹿').waitFor()

  // A text channel can't float: it waits until the guest comes back.
  await move('开黑二号', '点单处')
  await guest.getByText('语音已断开').waitFor()
  expect([rooms(), guest.url()]).toEqual([[], expect.stringMatching(/#\/wallet$/)])
  await guest.evaluate(() => location.assign('#/clubs/1/channel'))
  await title(guest, '点单处').waitFor()
})

test('a channel is made, entered by the others and closed under them', async () => {
  await channels(owner).getByText('活动筹备').click({ button: 'right' })
  await owner.getByRole('menuitem', { name: '创建频道' }).click()
  await owner.getByLabel('名称').click()
  await owner.keyboard.type('彩排')
  await owner.keyboard.press('Enter')
  await channel(guest, '彩排').dblclick()
  await title(guest, '彩排').waitFor()
  // Until then nobody tells the guest what becomes of the channel.
  await button(guest, '下麦').waitFor()

  await channel(owner, '彩排').click({ button: 'right' })
  await owner.getByRole('menuitem', { name: '删除频道' }).click()
  const told = guest.getByText('频道已关闭').waitFor()
  await button(owner, '确认删除').click()
  await told
  await channel(guest, '彩排').waitFor({ state: 'detached' })
})

test('the smallest window has room for a channel’s name beside what its managers use', async () => {
  const usual = owner.viewportSize()
  await channel(owner, '周五歌会').dblclick()
  await button(owner, '查看上麦申请').waitFor()
  await owner.getByRole('img', { name: '网络质量' }).waitFor()
  await owner.setViewportSize({ width: 1024, height: 680 })
  const name = title(owner, '周五歌会')
  const isCut = () => name.evaluate((text) => text.scrollWidth > text.clientWidth)
  await until('the whole name', async () => !(await isCut()))
  await button(owner, '打开语音浮窗').click({ trial: true })
  await picture(owner, 'channel-small')
  if (usual) await owner.setViewportSize(usual)
})

test('a chat that was dragged shut comes back with its button', async () => {
  const chat = owner.getByRole('region', { name: '频道公屏' })
  const toggle = button(owner, '切换频道公屏')
  const edge = await chat.boundingBox()
  await owner.mouse.move(edge?.x ?? 0, 400)
  await owner.mouse.down()
  await owner.mouse.move((edge?.x ?? 0) + (edge?.width ?? 0), 400, { steps: 9 })
  await owner.mouse.up()
  await until('the end of the chat', async () => {
    return (await toggle.getAttribute('aria-pressed')) === 'false'
  })
  await toggle.click()
  await until('a wide chat', async () => Number((await chat.boundingBox())?.width) > 200)
})
