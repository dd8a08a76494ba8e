import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { isSystemNoticeAccount } from '@/client/core/im/ids'
import { conversationsOf } from '@/standins/platform/messaging/conversations'
import { notify } from '@/standins/platform/notifications/rules'
import { type Client, picture, until } from './support/client'
import { holdAnswer } from './support/late'
import { accountOf, signIn, startTogether } from './support/signIn'

const {
  platform,
  people: [{ client: customer, page: customerMain }, { client: talent, page: talentMain }],
} = await startTogether('customer', 'talent')

async function openMessages(client: Client, main: Page): Promise<Page> {
  const toolbar = main.getByRole('complementary', { name: '右侧工具栏' })
  await toolbar.getByRole('button', { name: '消息' }).click()
  return client.window('message')
}
const [mine, theirs] = await Promise.all([
  openMessages(customer, customerMain),
  openMessages(talent, talentMain),
])

/** The chat that is open in a window, and what can be done there. */
function chatIn(window: Page, name: string) {
  const chat = window.getByRole('region', { name })
  const editor = chat.getByRole('textbox', { name: '发送消息' })
  const list = window.getByRole('region', { name: '会话' })
  return {
    chat,
    editor,
    open: () => list.getByRole('button', { name }).click(),
    messages: chat.getByRole('log'),
    sendButton: chat.getByRole('button', { name: '发送', exact: true }),
    async attach(...names: string[]) {
      const [chooser] = await Promise.all([
        window.waitForEvent('filechooser'),
        chat.getByRole('button', { name: '选择附件' }).click(),
      ])
      const buffer = await window.screenshot({ clip: { x: 0, y: 0, width: 200, height: 120 } })
      await chooser.setFiles(names.map((name) => ({ name, mimeType: 'image/png', buffer })))
    },
    async send(text: string) {
      await editor.fill(text)
      await editor.press('Enter')
    },
  }
}
async function showTab(name: string) {
  for (const window of [mine, theirs]) {
    await window.getByRole('navigation').getByRole('button', { name }).click()
  }
}
const toTalent = chatIn(mine, '星野辰')
const toCustomer = chatIn(theirs, '林间小鹿')

test('two people write to each other, and one takes back what he wrote before', async () => {
  await Promise.all([toTalent.open(), toCustomer.open()])
  await toTalent.send('来了')
  await toCustomer.messages.getByText('来了').waitFor()

  await toCustomer.messages.getByText('来了').hover()
  await toCustomer.chat.getByRole('button', { name: '引用消息' }).click()
  await toCustomer.send('房间开好了')
  await toTalent.messages.getByText('房间开好了').waitFor()
  await toTalent.messages.getByText('我：').waitFor()

  await toTalent.send('写错了')
  await toCustomer.messages.getByText('写错了').waitFor()
  await chatIn(mine, '阿遥今天也很甜').open()
  await toTalent.open()
  // The history replaces what was seen last, even under an open menu.
  await toTalent.messages.getByText('历史消息加载中').waitFor({ state: 'detached' })
  await toTalent.messages.getByText('写错了').click({ button: 'right' })
  await mine.getByRole('menuitem', { name: '撤回消息' }).click()
  await toCustomer.messages.getByText('消息已撤回').waitFor()
  await toTalent.messages.getByText('消息已撤回').waitFor()
})

test('who takes another name has it in the open chat too', async () => {
  await chatIn(mine, '陆离不离队').open()
  const { uid } = accountOf(platform, 'customer')
  Object.assign(platform.world.users.get(10012) ?? {}, { nickname: '陆离归队' })
  platform.control.post({ uid, from: 't_10012', text: '换名字啦' })
  await chatIn(mine, '陆离归队').messages.getByText('换名字啦').waitFor()
})

test('in a group somebody is mentioned', async () => {
  const [here, there] = [mine, theirs].map((window) => chatIn(window, '云屿电竞老板群'))
  await showTab('群聊')
  await Promise.all([here?.open(), there?.open()])
  await here?.editor.pressSequentially('@星野')
  await here?.chat.getByRole('option', { name: '星野辰' }).click()
  await here?.editor.pressSequentially('今晚来吗')
  await here?.editor.press('Enter')
  await there?.messages.getByText('今晚来吗').waitFor()
  await there?.messages.getByText('@我').waitFor()

  await there?.messages
    .getByRole('button', { name: '查看林间小鹿的资料' })
    .last()
    .click({ button: 'right' })
  await theirs.getByRole('menuitem', { name: '林间小鹿' }).click()
  await theirs.keyboard.type('马上来', { delay: 100 })
  await theirs.keyboard.press('Enter')
  await here?.messages.getByText('马上来').waitFor()
  await picture(mine, 'messages-group')
  await showTab('消息')
})

test('what is read here counts no more anywhere, and a notice leads on in the main window', async () => {
  const toolbar = customerMain.getByRole('complementary', { name: '右侧工具栏' })
  const unread = async () => Number(await toolbar.getByRole('button', { name: '消息' }).innerText())
  const before = await unread()
  const [{ uid }, friend] = [accountOf(platform, 'customer'), accountOf(platform, 'second talent')]
  platform.control.post({ uid, from: `t_${friend.uid}`, text: '在吗' })
  await until('the message on the badge', async () => (await unread()) === before + 1)
  await mine.getByRole('button', { name: /在吗 \d+ 条未读$/ }).waitFor()
  await chatIn(mine, '阿遥今天也很甜').open()
  await until('the badge without it', async () => (await unread()) === before)

  platform.control.disconnect({ uid, lasting: true })
  await chatIn(mine, '系统通知').open()
  await picture(mine, 'messages-notices')
  platform.control.reconnect({ uid })
  const unreadNotices = () =>
    conversationsOf(platform.world, `t_${uid}`).find(({ conversationID }) =>
      isSystemNoticeAccount(conversationID.replace('C2C', '')),
    )?.unreadCount
  await until('the notices to count as read', async () => unreadNotices() === 0)
  const read = await mine.getByRole('article').first().elementHandle()
  notify(platform.world, { uid, title: '周末活动', content: '周六晚上八点开始' })
  await mine.getByText('周六晚上八点开始').waitFor()
  // The list doesn't begin anew under the reader's eyes.
  expect(await read?.evaluate(({ isConnected }) => isConnected)).toBe(true)
  // However many come at once, they are read together.
  const readings = () => platform.control.received({ path: '/notification/read' }).length
  const earlier = readings()
  await mine.clock.install()
  await mine.clock.pauseAt(Date.now() + 1000)
  for (const title of '一二三四五六七八') notify(platform.world, { uid, title, content: '' })
  await mine.getByRole('button', { name: /系统通知.* 八/ }).waitFor()
  await mine.clock.resume()
  await mine.getByRole('article').getByText('八', { exact: true }).waitFor()
  expect(readings() - earlier).toBeLessThan(5)

  await mine.getByRole('button', { name: '查看订单' }).click()
  await customerMain.waitForURL(/#\/orders\?/)
})

test('whoever writes comes first, and the chat under a resting pointer stays there', async () => {
  const chats = mine.getByRole('region', { name: '会话' }).locator('[data-chat]')
  const places = () =>
    chats.evaluateAll((all) => all.map((chat) => chat.getAttribute('data-chat') ?? ''))
  // The notices are often known before the rest.
  await chats.nth(2).waitFor()
  const before = await places()
  const [pointed, writer = ''] = [before.at(-2), before.at(-1)]
  await chats.nth(-2).hover()
  platform.control.post({ uid: accountOf(platform, 'customer').uid, from: writer, text: '在吗' })
  await until(
    'the writer further up',
    async () => (await places()).indexOf(writer) < before.length - 2,
  )
  expect((await places()).indexOf(pointed ?? '')).toBe(before.length - 2)
})

test('what is sent goes to the chat where it was written, whatever is opened meanwhile', async () => {
  const toFriend = chatIn(mine, '阿遥今天也很甜')
  await toFriend.open()
  await toFriend.attach('截图.png')
  const allow = holdAnswer(platform, mine, { path: '/chat/canSendPrivateMsg' })
  await toFriend.send('看这个')

  await toTalent.open()
  // Whoever chooses a chat writes there at once, also the second time.
  await mine.keyboard.type('晚点')
  await allow()
  const thread = () => platform.world.messages.get('t_10001 t_10003') ?? []
  await until('the text', async () => thread().at(-1)?.payload.text === '看这个')
  expect(thread().at(-2)?.type).toBe('TIMImageElem')
  expect(await toTalent.editor.innerText()).toBe('晚点')
  expect(await toTalent.messages.getByText('看这个').count()).toBe(0)
  await toFriend.open()
  await toFriend.messages.getByText('看这个').waitFor()
  expect(await toFriend.editor.innerText()).toBe('')
  await picture(mine, 'messages-private')
})

test('whoever opens a chat while the line is down misses nothing once it is back', async () => {
  const { uid } = accountOf(platform, 'customer')
  const own = (status: string) => customerMain.getByRole('button', { name: `林间小鹿，${status}` })
  await Promise.all([toTalent.open(), toCustomer.open()])
  platform.control.setMessagingManners({ tellsMissed: false })
  platform.control.disconnect({ uid, lasting: true })
  await own('未连接').waitFor()
  await chatIn(mine, '云屿客服·小满').open()
  await toTalent.open()
  await toCustomer.send('你看到了吗')
  await toCustomer.messages.getByText('你看到了吗').waitFor()
  expect(await own('未连接').count()).toBe(1)

  platform.control.reconnect({ uid })
  await own('在线').waitFor()
  await toTalent.messages.getByText('你看到了吗').waitFor()
})

test('a chat that is asked for opens at once, though messaging is only coming back', async () => {
  const { uid } = accountOf(platform, 'customer')
  await toTalent.open()
  let goOn = () => {}
  const isBack = new Promise<void>((resolve) => {
    goOn = resolve
  })
  await mine.route('**/chat/userSig', async (route) => {
    await isBack
    await route.continue()
  })
  const status = (text: string) => customerMain.getByRole('button', { name: `林间小鹿，${text}` })
  platform.control.disconnect({ uid, lasting: true })
  await status('未连接').waitFor()
  platform.control.reconnect({ uid })
  await status('在线').waitFor()

  const friend = { kind: 'user', im_user_id: 't_10003', name: '阿遥今天也很甜' } as const
  await customerMain.evaluate((chat) => window.AppBridge?.window.openMessageWindow(chat), friend)
  const toFriend = chatIn(mine, friend.name)
  await toFriend.editor.waitFor()
  await mine.keyboard.type('在忙吗')
  goOn()
  expect(await toFriend.editor.innerText()).toBe('在忙吗')
  await toFriend.editor.fill('')
})

test('what is written outlives a refusal, a lost line and a sign-in elsewhere, until the user signs out', async () => {
  const refusal = { can_send: false, tip: '对方暂时不收消息' }
  platform.control.break({ path: '/chat/canSendPrivateMsg', times: 1, code: 0, data: refusal })
  const toService = chatIn(mine, '云屿客服·小满')
  await toService.open()
  await toService.send('包间还在吗')
  await mine.getByText(refusal.tip).waitFor()
  expect(await toService.editor.innerText()).toBe('包间还在吗')

  await Promise.all([toTalent.open(), toCustomer.open()])
  const { uid } = accountOf(platform, 'customer')
  platform.control.disconnect({ uid, lasting: true })
  const told = mine.getByText('消息服务异常，请稍后重试').waitFor()
  await toTalent.send('刚才掉线了')
  await told
  platform.control.reconnect({ uid })
  const arrived = toCustomer.messages.getByText('刚才掉线了')
  // The words leave the editor at once, and come back as often as the service refuses them.
  await until('the message to arrive', async () => {
    if (await toTalent.editor.innerText()) {
      await toTalent.sendButton.click({ timeout: 1000 }).catch(() => undefined)
    }
    return (await arrived.count()) > 0
  })
  expect(await arrived.count()).toBe(1)

  await toTalent.editor.fill('周末的安排是')
  platform.control.kick({ uid })
  await until('the window to close', async () => !(await customer.hasWindow('message')))
  const main = await signIn(customer, platform, 'customer')
  expect(await draftToTalent(main)).toBe('周末的安排是')

  await main.getByRole('button', { name: '林间小鹿，' }).click()
  await main.getByRole('button', { name: '退出登录' }).click()
  await main.getByRole('alertdialog').getByRole('button', { name: '退出登录' }).click()
  expect(await draftToTalent(await signIn(customer, platform, 'customer'))).toBe('')
})

test('when the system has closed the main window, the other hears on, also of a sign-in elsewhere', async () => {
  const chat = chatIn(await customer.window('message'), '星野辰')
  await Promise.all([chat.open(), toCustomer.open()])
  const logins = () => customer.log().split('IM 登录成功').length
  const before = logins()
  await customer.control.closeWindow((await customer.look('main'))?.id ?? 0)
  await until('the main window to be gone', async () => !(await customer.hasWindow('main')))
  await toCustomer.send('晚上还来吗')
  await chat.messages.getByText('晚上还来吗').waitFor()
  // Whoever writes would be back by himself, but not who only waits for an answer.
  expect(logins()).toBe(before)

  platform.control.kick({ uid: accountOf(platform, 'customer').uid })
  const auth = await customer.window('auth')
  await auth.getByText('账号已在其他设备登录，请重新登录').waitFor()
})

test('a window that is closed while it sends goes once all has arrived, and comes back with what is refused', async () => {
  const toOwner = chatIn(theirs, '云屿老周')
  await toOwner.open()
  await toOwner.attach('一.png', '二.png')
  const isAway = async () => (await talent.look('message'))?.minimized
  async function sendAndClose(close: () => Promise<unknown>, answer = {}) {
    const rule = { path: '/chat/canSendPrivateMsg', times: 1, held: true, ...answer }
    platform.control.break(rule)
    await toOwner.sendButton.click()
    await close()
    await until('the window to be put away', isAway)
    await until('the call', async () => rule.times === 0)
    platform.control.mend()
  }
  const bySystem = async () => talent.control.closeWindow((await talent.look('message'))?.id ?? 0)
  await sendAndClose(bySystem, { code: 0, data: { can_send: false } })
  await until('the window to be back', async () => !(await isAway()))
  await sendAndClose(() => theirs.getByRole('button', { name: '关闭', exact: true }).click())
  await until('the window to close', async () => !(await talent.hasWindow('message')))
  const thread = platform.world.messages.get('t_10002 t_10005') ?? []
  expect(thread.slice(-2).map(({ type }) => type)).toEqual(['TIMImageElem', 'TIMImageElem'])
})

test('who quits while a file is on its way is told so, and the file arrives first', async () => {
  const toOwner = chatIn(await openMessages(talent, talentMain), '云屿老周')
  await toOwner.open()
  await toOwner.attach('三.png')
  const rule = { path: '/chat/canSendPrivateMsg', times: 1, held: true }
  platform.control.break(rule)
  await toOwner.sendButton.click()
  await until('the call', async () => rule.times === 0)
  await talentMain.evaluate(() => window.AppBridge?.window.show())
  await talentMain.evaluate(() => void window.AppBridge?.window.close())
  await until('the notification', async () =>
    (await talent.control.notifications()).some(({ title }) => title === '消息仍在发送'),
  )
  const written = () => platform.world.messages.get('t_10002 t_10005')?.length ?? 0
  const before = written()
  platform.control.mend()
  expect(await talent.exit()).toBe(0)
  expect(written()).toBe(before + 1)
})

async function draftToTalent(main: Page): Promise<string> {
  const chat = chatIn(await openMessages(customer, main), '星野辰')
  await chat.open()
  return chat.editor.innerText()
}
