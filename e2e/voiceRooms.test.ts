import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { eventually } from '@/standins/eventually'
import { picture, until } from './support/client'
import { accountOf, startTogether } from './support/signIn'

const {
  platform,
  people: [{ client: customer, page: customerPage }, { client: talent, page: talentPage }],
} = await startTogether('customer', 'talent')

const go = (page: Page, path: string) => page.evaluate((path) => location.assign(`#${path}`), path)

/** Two clicks enter a channel; the first one only chooses it. */
async function enter(page: Page, name: string) {
  const channels = page.getByRole('navigation', { name: '频道' })
  await channels.getByRole('button', { name }).dblclick()
}

/** Not what opens the profile of somebody in the chat. */
const seat = (page: Page, nickname: string) =>
  page.getByRole('main').getByRole('button', { name: new RegExp(`(?<!查看)${nickname}`) })

/** Where the server lists the customer. */
const customerRooms = () =>
  [...platform.world.rooms.values()]
    .filter(({ members }) => members.has(accountOf(platform, 'customer').uid))
    .map(({ room_name }) => room_name)

const joins = () => platform.control.received({ path: '/voice/joinRoom' }).length

test('two people in one channel sit, see and hear each other', async () => {
  for (const page of [customerPage, talentPage]) {
    await go(page, '/clubs/1/channel')
    await enter(page, '开黑一号')
  }
  for (const page of [customerPage, talentPage]) {
    await page.getByRole('button', { name: '按 F2 说话' }).click()
    await page.getByRole('button', { name: '自由说话' }).click()
  }
  await seat(customerPage, '星野辰').getByLabel('正在说话').waitFor()
  await seat(talentPage, '林间小鹿').getByLabel('正在说话').waitFor()
  await picture(customerPage, 'voice-room')

  await talentPage.getByRole('button', { name: '下麦' }).click()
  await seat(customerPage, '星野辰').waitFor({ state: 'detached' })
})

test('everybody in the room sees a gift, and finds it in the log', async () => {
  await customerPage.getByRole('tab', { name: '赠送记录' }).click()
  await customerPage.getByText('暂无赠送记录').waitFor()

  await talentPage.getByRole('button', { name: '送礼' }).click()
  const panel = talentPage.getByRole('dialog', { name: '赠送礼物' })
  await panel.getByText('林间小鹿').waitFor()
  await panel.getByRole('button', { name: '星愿瓶' }).click()
  await panel.getByLabel('数量').fill('2')
  await picture(talentPage, 'gift-panel')
  await panel.getByRole('button', { name: '立即赠送' }).click()
  await talentPage.getByRole('button', { name: '赠送', exact: true }).click()
  await customerPage.getByRole('status').getByText('星野辰 送给 您').waitFor()
  for (const page of [customerPage, talentPage]) {
    await page.getByText('星野辰 赠送林间小鹿 星愿瓶 × 2').waitFor()
  }
  await customerPage.getByText('送给 林间小鹿').waitFor()
  await picture(customerPage, 'room-gift')
})

test('what is heard in the room is recorded', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'recordings-'))
  const setFolder = (voiceRecordDir: string) => window.AppBridge?.toolbox.patch({ voiceRecordDir })
  await customerPage.evaluate(setFolder, folder)
  await customerPage.getByRole('button', { name: '录音', exact: true }).click()
  await customerPage.getByRole('button', { name: '开始录音' }).click()
  await customerPage.getByText(/录音中 00:0[1-9]/).waitFor()
  await picture(customerPage, 'room-recording')
  await customerPage.getByRole('button', { name: '结束录音' }).click()
  await customerPage.getByRole('button', { name: '打开位置' }).click()
  await until('the folder', async () => (await customer.control.opened()).includes(folder))
  await customerPage.getByRole('button', { name: '关闭录音浮层' }).click()
})

test('what one of them writes shows once to both, and is there for who comes later', async () => {
  const said = (page: Page) => page.getByRole('log', { name: '消息' }).getByText('大家好')
  await customerPage.getByRole('tab', { name: '开黑一号' }).click()
  const editor = customerPage.getByRole('textbox', { name: '说点什么吧' })
  await editor.pressSequentially('大家好 👍')
  await editor.press('Enter')
  for (const page of [customerPage, talentPage]) {
    await said(page).waitFor()
    await page.getByRole('log', { name: '消息' }).getByAltText('拇指向上').waitFor()
  }
  await enter(talentPage, '双排小屋')
  await said(talentPage).waitFor({ state: 'detached' })
  await enter(talentPage, '开黑一号')
  await said(talentPage).waitFor()
  expect([await said(customerPage).count(), await said(talentPage).count()]).toEqual([1, 1])
})

test('what was sent quickly arrives, though its sender has gone to another channel', async () => {
  const editor = talentPage.getByRole('textbox', { name: '说点什么吧' })
  // The messaging page keeps the calls back until the channel is changed.
  await talent.runInImHost(`
    const { send } = WebSocket.prototype
    window.held = []
    WebSocket.prototype.send = function (data) {
      if (held && String(data).includes('"sendMessage"')) held.push(() => send.call(this, data))
      else send.call(this, data)
    }`)
  for (const text of ['我先走', '一会儿见']) {
    await editor.fill(text)
    await editor.press('Enter')
  }
  await enter(talentPage, '双排小屋')
  await talentPage
    .getByRole('log', { name: '消息' })
    .getByText('我先走')
    .waitFor({ state: 'detached' })
  await talent.runInImHost('const calls = held; held = null; for (const call of calls) call()')
  await customerPage.getByRole('log', { name: '消息' }).getByText('一会儿见').waitFor()
  await enter(talentPage, '开黑一号')
  await talentPage.getByRole('log', { name: '消息' }).getByText('一会儿见').waitFor()
  expect(await editor.innerText()).toBe('')
})

test('the microphone closes when the seat is lost while messaging is away', async () => {
  const { uid } = accountOf(platform, 'customer')
  const room = [...platform.world.rooms.values()].find(({ members }) => members.has(uid))
  platform.control.disconnect({ uid })
  room?.seats.splice(room.seats.indexOf(uid), 1)
  const isOpen = () => platform.world.media.seatsOf({ uid }).some(({ entry }) => entry.role === 20)
  expect(isOpen()).toBe(true)
  await until('the microphone to close', async () => !isOpen())
  await customerPage.getByRole('button', { name: '上麦', exact: true }).click()
  await seat(talentPage, '林间小鹿').waitFor()
})

test('a room goes on while its page is left, and is there again without being entered', async () => {
  const before = joins()
  const pages = customerPage.getByRole('navigation', { name: '顶部导航' })
  await pages.getByRole('button', { name: '俱乐部首页' }).click()
  const floating = await customer.window('floating')
  await floating.getByText('林间小鹿').waitFor()

  await pages.getByRole('button', { name: '频道' }).click()
  await seat(customerPage, '林间小鹿').waitFor()
  const isBack = async () => !(await customer.hasWindow('floating'))
  await until('the floating window to close', isBack)

  await customerPage.getByRole('button', { name: '打开语音浮窗' }).click()
  await until('the main window to go', async () => !(await customer.look('main'))?.visible)
  await customerPage.evaluate(() => window.AppBridge?.window.showMain())
  await until('the floating window to close', isBack)
  expect([joins(), customerRooms()]).toEqual([before, ['开黑一号']])

  await customerPage.getByRole('button', { name: '退出频道' }).click()
  await customerPage.getByRole('button', { name: '退出频道' }).waitFor({ state: 'detached' })
  await seat(talentPage, '林间小鹿').waitFor({ state: 'detached' })
  await until('the room to be left', async () => customerRooms().length === 0)
})

test('who changes their mind quickly ends in the last channel and in no other', async () => {
  await go(customerPage, '/clubs/1/channel')
  platform.control.break({ path: '/voice/joinRoom', delay: 300 })
  for (const name of ['开黑一号', '双排小屋', '开黑二号']) await enter(customerPage, name)
  await seat(customerPage, '林间小鹿').waitFor()
  await eventually(() => expect(customerRooms()).toEqual(['开黑二号']))
})

test('a busy room costs a few calls, and a short loss of the line neither a word nor the reader’s place', async () => {
  const { world, control } = platform
  const { uid } = accountOf(platform, 'customer')
  const to = [...world.rooms.values()].find(
    ({ room_name }) => room_name === '开黑二号',
  )?.im_group_id
  if (!to) throw new Error('The channel is missing')
  const say = (text: string) => control.post({ group: to, from: 't_10003', text })
  const signal = (count: number) => {
    while (count--) control.post({ group: to, signal: { type: 'voice_seat_audio' } })
  }
  const readings = () => control.received({ path: '/chat/roomMsgList' }).length
  const log = customerPage.getByRole('log', { name: '消息' })

  say('晚上好')
  signal(2000)
  for (const message of world.messages.get(`GROUP${to}`) ?? []) message.time -= 3600
  const before = readings()
  await go(customerPage, '/clubs/1/channel')
  await enter(customerPage, '开黑二号')
  await customerPage.getByRole('tab', { name: '开黑二号' }).click()
  for (const text of ['来了', '有人吗', '在']) {
    say(text)
    await log.getByText(text, { exact: true }).waitFor()
  }
  await customerPage.waitForTimeout(500)
  expect(readings() - before).toBeLessThan(10)

  for (let place = 0; place < 60; place++) say(`第${place}句`)
  await enter(customerPage, '双排小屋')
  await enter(customerPage, '开黑二号')
  await log.getByText('第59句').waitFor()
  await log.hover()
  await customerPage.mouse.wheel(0, -700)
  const read = log.getByText('第48句')
  await customerPage.getByRole('button', { name: '回到底部' }).waitFor()
  const placeOf = async () => Math.round((await read.boundingBox())?.y ?? 0)
  const place = await placeOf()
  control.setMessagingManners({ tellsMissed: false })
  control.disconnect({ uid, lasting: true })
  // What is written in the second of the welcome stands above it.
  await customerPage.waitForTimeout(1000)
  say('第一句丢了')
  signal(55)
  say('第二句丢了')
  control.reconnect({ uid })
  const news = customerPage.getByRole('button', { name: '2 条新消息' })
  await news.waitFor()
  expect(await placeOf()).toBe(place)
  await news.click()
  await log.getByText('第一句丢了').waitFor()
  await log.getByText('第二句丢了').waitFor()
})

test('a room that is lost while it floats tells the user why it is gone', async () => {
  await go(customerPage, '/wallet')
  await customer.window('floating')
  platform.control.removeFromMedia({ uid: accountOf(platform, 'customer').uid })
  await customerPage.getByText('语音连接已断开').waitFor()
  await until('the floating window to close', async () => !(await customer.hasWindow('floating')))
})

test('whoever loses the main window is out of the room, and reads why when its page is back', async () => {
  async function floatRoom(page: Page) {
    await go(page, '/clubs/1/channel')
    await enter(page, '开黑一号')
    await page.getByRole('button', { name: '下麦' }).waitFor()
    await go(page, '/wallet')
    await customer.window('floating')
  }
  async function lose(how: 'closeWindow' | 'crashPage') {
    const { id = 0 } = (await customer.look('main')) ?? {}
    await customer.control[how](id)
    return id
  }
  const untilLeft = () => until('the room to be left', async () => customerRooms().length === 0)

  await floatRoom(customerPage)
  await lose('closeWindow')
  // While the window still says goodbye.
  await customer.control.clickTray()
  await untilLeft()
  await until('the window to end', async () => customerPage.isClosed())

  await floatRoom(await customer.window('main'))
  const id = await lose('crashPage')
  await untilLeft()
  const isTold = `document.body.innerText.includes('页面已重新加载')`
  await until('the reason', async () =>
    Boolean(await customer.control.runInPage(id, isTold).catch(() => false)),
  )
})
