import { expect, test } from 'vitest'
import type { FloatingMember } from '@/shared/ipc/floatingPayload'
import type { ImEvent } from '@/shared/ipc/ImIpc'
import { type TrtcEvent, TrtcScene } from '@/shared/ipc/TrtcIpc'
import type { WindowRole } from '@/shared/windowRole'
import { issueUserSig, messagingAppId } from '@/standins/platform/credentials'
import { until } from './support/client'
import { hear } from './support/hear'
import { startSignedIn } from './support/signIn'

const { platform, client, page: main } = await startSignedIn('customer')

const look = (role: WindowRole) => client.look(role)
const untilLooks = (role: WindowRole, as: object) =>
  until(`${role} as ${JSON.stringify(as)}`, async () =>
    expect.objectContaining(as).asymmetricMatch(await look(role)),
  )
const untilGone = (role: WindowRole) =>
  until(`the end of ${role}`, async () => (await look(role)) === undefined)

test('a voice room floats in one window until it is left', async () => {
  const hostStates = await hear(main, 'floating', 'onHostStateChanged')
  const leaveRequests = await hear(main, 'floating', 'onLeaveRoomRequest')
  const open = (roomId: number) =>
    main.evaluate(
      (roomId) => window.AppBridge?.window.openFloating({ kind: 'voice', title: '夜话', roomId }),
      roomId,
    )
  const untilHostState = (state: object) =>
    until('the host state', async () =>
      expect.objectContaining(state).asymmetricMatch((await hostStates()).at(-1)),
    )

  expect(await open(3)).toEqual({ success: true })
  await untilLooks('floating', { visible: true })
  expect(await look('floating')).toMatchObject({
    bounds: { x: 0, y: 500, width: 180, height: 80 },
    focused: false,
    alwaysOnTop: true,
    ignoresMouse: true,
  })
  await untilHostState({ open: true, roomId: 3 })

  const first = await client.window('floating')
  const pushes = await hear(first, 'floating', 'onMembersUpdated')
  const members = [member(1, true), member(2, false), member(3, true)]
  await main.evaluate((members) => {
    return window.AppBridge?.floating.pushMembers({ roomId: 3, members })
  }, members)
  await untilLooks('floating', { bounds: expect.objectContaining({ height: 104 }) })
  await until('the members', async () => (await pushes()).length === 1)

  await open(3)
  await until('the members again', async () => (await pushes()).length === 2)
  expect(await pushes()).toEqual([
    { roomId: 3, members },
    { roomId: 3, members },
  ])

  await open(4)
  await until('the first window to end', async () => first.isClosed())
  const second = await client.window('floating')
  await untilHostState({ open: true, roomId: 4 })
  expect(await second.evaluate(() => window.AppBridge?.floating.getSession())).toMatchObject({
    data: { roomId: 4, members: [] },
  })

  await second.evaluate(() => void window.AppBridge?.floating.closeAndLeaveRoom())
  await untilHostState({ open: false })
  await until('the request to leave', async () => (await leaveRequests()).length === 1)
})

const member = (uid: number, onMic: boolean): FloatingMember => ({
  id: `${uid}`,
  name: `成员${uid}`,
  role: 'member',
  onMic,
})

test('the message window is handed chats and keeps a quit to itself', async () => {
  await main.evaluate(() => window.AppBridge?.window.openMessageWindow())
  const message = await client.window('message')
  await untilLooks('message', { visible: true, focused: true })

  const chats = await hear(message, 'window', 'onOpenChat')
  await main.evaluate(() =>
    window.AppBridge?.window.openMessageWindow({ im_user_id: ' t_10031 ', name: '青柚' }),
  )
  await until('the chat', async () => (await chats()).length > 0)
  expect((await chats())[0]).toMatchObject({ kind: 'user', im_user_id: 't_10031', name: '青柚' })

  await client.control.clickTray('退出')
  await untilGone('message')
  expect(await client.hasWindow('main')).toBe(true)
})

test('the hidden messaging page alone speaks for the messaging service', async () => {
  const events = await hear(main, 'im', 'onEvent')
  const types = async () => (await events()).map((event) => (event as ImEvent).type)
  await main.evaluate(() => window.AppBridge?.im.emitEvent({ type: 'forged' }))
  await client.runInImHost(`AppBridge.im.emitEvent({ type: 'real' })`)
  await until('the event', async () => (await types()).includes('real'))
  expect(await types()).not.toContain('forged')

  const answer = main.evaluate(() => window.AppBridge?.im.request('no such action'))
  await expect(answer).rejects.toThrow('no such action')
})

test('an open share popup keeps its share, and the main window hears of its end', async () => {
  const ends = await hear(main, 'window', 'onScreenSharePopupClosed')
  const open = (subRoomId: string) =>
    main.evaluate(
      (subRoomId) => window.AppBridge?.window.openScreenSharePopup({ subRoomId, userId: 't_1' }),
      subRoomId,
    )
  const state = () => main.evaluate(() => window.AppBridge?.window.getScreenSharePopupState())

  await open('first')
  await untilLooks('screenSharePopup', { visible: true, alwaysOnTop: true })
  await open('second')
  expect(await state()).toEqual({ open: true, payload: { subRoomId: 'first', userId: 't_1' } })

  const popup = await client.window('screenSharePopup')
  await popup.evaluate(() => void window.AppBridge?.window.closeScreenSharePopup())
  await until('the notice', async () => (await ends()).length === 1)
  expect(await state()).toEqual({ open: false, payload: null })
})

test('behind other programs the client stays in reach', async () => {
  await main.evaluate(() => window.AppBridge?.window.minimizeToTray())
  await untilLooks('main', { visible: false })

  await main.evaluate(() => window.AppBridge?.window.flashMain(true))
  await untilLooks('main', { flashing: true })
  await main.evaluate(() => window.AppBridge?.window.showNotification(' 新订单 ', '点击查看'))
  expect(await client.control.notifications()).toEqual([{ title: '新订单', body: '点击查看' }])
  await client.control.clickNotification()
  await untilLooks('main', { visible: true, focused: true, flashing: false })

  await main.evaluate(() => window.AppBridge?.window.minimizeToTray())
  await client.control.clickTray()
  await untilLooks('main', { visible: true, focused: true })
})

test('the main window fits a screen that gets smaller', async () => {
  await client.control.resizeScreen({ width: 1280, height: 680 })
  await untilLooks('main', { bounds: { x: 0, y: 0, width: 1280, height: 680 } })
  await client.control.resizeScreen({ width: 1920, height: 1080 })
})

test('no page can lead the main window away', async () => {
  const address = main.url()
  const refused = main.waitForEvent('requestfailed')
  await main.evaluate((url) => location.assign(url), `${platform.url}/pages/activity`)
  await refused
  expect(main.url()).toBe(address)
  expect(await main.evaluate(() => window.AppBridge?.role)).toBe('main')
})

test('the messaging host comes back when its page dies, and messages come in again', async () => {
  const events = await hear(main, 'im', 'onEvent')
  const types = async () => (await events()).map((event) => (event as ImEvent).type)
  await client.control.crashPage((await look('imHost'))?.id ?? 0)
  await until('a new host', async () => (await types()).includes('hostReady'))
  await until('a message', async () => {
    platform.control.post({ uid: 10001, text: '还在吗' })
    return (await types()).includes('messageReceived')
  })
})

test.each([
  ['is closed by the system', 'closeWindow'],
  // Last, for a driver of browsers gives up a page that has died.
  ['loses its page', 'crashPage'],
] as const)('a main window that %s leaves the voice room and comes back', async (_how, lose) => {
  const main = await client.window('main')
  await main.evaluate(() => window.AppBridge?.window.openMessageWindow())
  const events = await hear(await client.window('message'), 'trtc', 'onEvent')
  const identity = { sdkAppId: messagingAppId, userId: 't_10001' }
  const userSig = issueUserSig(identity.userId).user_sig
  const room = { ...identity, userSig, roomId: 3, scene: TrtcScene.VOICE_CHAT_ROOM }
  await main.evaluate((room) => window.AppBridge?.trtc.enterRoom(room), room)
  const types = async () => (await events()).map((event) => (event as TrtcEvent).type)
  await until('the room', async () => (await types()).includes('roomConnected'))
  const floated = { kind: 'voice', title: '夜话', roomId: 3 } as const
  await main.evaluate((room) => window.AppBridge?.window.openFloating(room), floated)
  await untilLooks('floating', { visible: true })

  await client.control[lose]((await look('main'))?.id ?? 0)
  await until('the end', async () => (await types()).includes('roomDisconnected'))
  await untilGone('floating')

  await client.control.clickTray('显示澄野')
  await untilLooks('main', { visible: true })
  const { id = 0 } = (await look('main')) ?? {}
  const hasTitleBar = `document.querySelector('header') !== null`
  await until('its page', () => client.control.runInPage(id, hasTitleBar).catch(() => false))
})
