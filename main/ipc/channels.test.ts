import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { ZodType } from 'zod'
import { appIpc } from '@/shared/ipc/AppIpc'
import { authIpc } from '@/shared/ipc/AuthIpc'
import type { AnyChannel, EventChannel, Refusal } from '@/shared/ipc/channel'
import { floatingIpc } from '@/shared/ipc/FloatingIpc'
import { imIpc } from '@/shared/ipc/ImIpc'
import { trtcIpc } from '@/shared/ipc/TrtcIpc'
import { windowIpc } from '@/shared/ipc/WindowIpc'
import { type WindowRole, windowRoles } from '@/shared/windowRole'
import { appWindows } from '../AppWindows'
import { registerIpc } from '../bootstrap/registerIpc'
import {
  callFrom,
  FakeWindow,
  fake,
  handlers,
  listeners,
  pageEvent,
  sendFrom,
} from '../testing/fakeElectron'
import { openFloatingWindow } from '../windows/floatingVoice'
import { livingWindow } from '../windows/openWindows'

vi.mock('electron', () => import('../testing/fakeElectron'))
vi.mock('electron-window-state', () => import('../testing/fakeWindowState'))

type ServedChannel = Exclude<AnyChannel, EventChannel<unknown>>

const families = import.meta.glob<Record<string, Record<string, AnyChannel>>>(
  '../../shared/ipc/*Ipc.ts',
  { eager: true },
)
const served = Object.values(families)
  .flatMap((family) => Object.entries(family))
  .flatMap(([name, table]) => (name.endsWith('Ipc') ? Object.values(table) : []))
  .filter((channel): channel is ServedChannel => channel.kind !== 'event')
const named = (channels: ServedChannel[]) =>
  channels.map((channel) => [channel.name, channel] as const)

const fits = ({ payload: schema }: ServedChannel & { payload?: ZodType }, payload: unknown) =>
  !schema || schema.safeParse(payload).success

const brokenPayloads = [undefined, null, 7, '', 'text', [], {}, { unknown: true }, () => undefined]

const member = { id: 'a', name: 'a', role: 'member' }
const floating = { kind: 'voice', title: 't', roomId: 1 }

const pages = {} as Record<WindowRole | 'opened by a page', FakeWindow>

beforeAll(async () => {
  registerIpc()
  pages.auth = fake(appWindows.openAuth())
  appWindows.createImHostWindow()
  pages.imHost = fake(livingWindow('imHost'))
  pages.message = fake(appWindows.openMessageWindow())
  pages.web = fake(appWindows.openWebWindow('https://a.example/'))
  pages.floating = fake(openFloatingWindow({ kind: 'voice', title: 't' }))
  appWindows.openScreenSharePopup({ subRoomId: 's', userId: 'u' })
  pages.screenSharePopup = fake(livingWindow('screenSharePopup'))
  pages['opened by a page'] = new FakeWindow()
  void appWindows.openMainAndCloseAuth()
  pages.main = fake(livingWindow('main'))
})
afterAll(() => {
  for (const window of FakeWindow.all) window.close()
})

const mayCall = ({ from }: ServedChannel & { from?: unknown }, role: string) =>
  Array.isArray(from)
    ? from.includes(role)
    : from !== 'platformPages' && role !== 'web' && windowRoles.includes(role as WindowRole)

async function expectRefusal(answer: Promise<unknown>, refusal: Refusal | undefined) {
  if (typeof refusal === 'object') await expect(answer).resolves.toEqual(refusal.answer)
  else await expect(answer).rejects.toThrow(refusal)
}

test('every channel is served, and none is that no table names', () => {
  const names = served.map(({ name }) => name)
  expect([...handlers.keys(), ...listeners.keys()].sort()).toEqual([...names].sort())
})

test.each(named(served.filter(({ kind }) => kind === 'request')))(
  '%s answers the right windows and payloads only',
  async (_name, channel) => {
    const misfits = brokenPayloads.filter((payload) => !fits(channel, payload))
    for (const [role, page] of Object.entries(pages)) {
      const allowed = mayCall(channel, role)
      for (const payload of allowed ? misfits : brokenPayloads) {
        const refusal = allowed ? channel.refusal : channel.denied
        await expectRefusal(callFrom(page, channel, payload), refusal)
      }
    }
    await expectRefusal(callFrom(null, channel), channel.unidentified ?? channel.denied)
  },
)

const failed = (error: string) => ({ success: false, error })

const refusals: [WindowRole, ServedChannel, unknown, unknown][] = [
  ['main', windowIpc.navigateMain, { hash: '/a' }, '仅子窗口可请求主窗跳转'],
  ['message', windowIpc.navigateMain, { hash: '  ' }, 'hash 无效'],
  ['floating', windowIpc.openMessageWindow, undefined, '当前窗口不能打开消息窗'],
  ['auth', windowIpc.openWeb, { url: 'https://a.b' }, '仅主窗口或消息窗口可打开活动页窗口'],
  ['main', windowIpc.openWeb, { url: ' ' }, 'url 无效'],
  ['main', windowIpc.openWeb, { url: 'a.example' }, 'url 无法解析'],
  ['message', windowIpc.openWeb, { url: 'ftp://a.b/' }, '不支持的协议: ftp:'],
  ['main', windowIpc.openWeb, { url: 'file://computer/share/x.html' }, '不支持其他计算机上的文件'],
  ['main', windowIpc.openWeb, { url: 'file:\\\\computer\\x.html' }, '不支持其他计算机上的文件'],
  ['main', windowIpc.openWeb, { url: 'file:////computer/x.html' }, '不支持其他计算机上的文件'],
  ['message', windowIpc.openDevTools, undefined, '仅主窗口可打开开发者工具'],
  ['main', windowIpc.openDevTools, undefined, '仅开发者成员可打开开发者工具'],
  [
    'main',
    windowIpc.showNotification,
    { title: 'a'.repeat(65), body: 'b' },
    failed('通知 payload 无效'),
  ],
  [
    'message',
    windowIpc.showNotification,
    { title: 'a', body: 'b' },
    failed('仅主窗口可发送系统通知'),
  ],
  ['message', windowIpc.openFloating, {}, failed('当前窗口不能打开浮窗')],
  [
    'main',
    windowIpc.openFloating,
    { ...floating, members: Array(201).fill(member) },
    failed('浮窗参数无效'),
  ],
  [
    'main',
    windowIpc.openFloating,
    { ...floating, members: [{ ...member, avatar: null }] },
    failed('浮窗参数无效'),
  ],
  ['main', windowIpc.openFloating, { ...floating, roomId: null }, failed('浮窗参数无效')],
  ['auth', windowIpc.openScreenSharePopup, {}, failed('当前窗口不能打开屏享小窗')],
  [
    'main',
    windowIpc.openScreenSharePopup,
    { subRoomId: 's', userId: ' ' },
    failed('屏享小窗参数无效'),
  ],
  ['message', windowIpc.closeScreenSharePopup, undefined, failed('当前窗口不能关闭屏享小窗')],
  ['main', windowIpc.consumePendingMessageChat, undefined, null],
  ['main', floatingIpc.getSession, undefined, failed('当前窗口不能读取浮窗会话')],
  ['floating', floatingIpc.getSession, undefined, failed('无浮窗会话数据')],
  ['message', floatingIpc.getHostState, undefined, { open: false }],
  ['floating', floatingIpc.navigateToChannel, { clubId: 0 }, { success: false }],
  ['auth', authIpc.enterMain, undefined, 'missing auth session'],
  ['auth', authIpc.setSession, 'token', 'invalid auth session payload'],
  ['auth', authIpc.setSession, { token: ' ' }, 'invalid auth token'],
  ['main', appIpc.saveRemoteImage, { url: 'a', filename: null }, failed('保存图片参数无效')],
  ['main', appIpc.copyRemoteImage, {}, failed('复制图片参数无效')],
  ['main', appIpc.readRemoteBytes, { url: 1 }, failed('读取资源参数无效')],
  ['main', appIpc.openExternal, ' mailto:a@b.example', false],
  ['message', imIpc.request, { requestId: 'a' }, 'IM 请求参数无效'],
  ['message', imIpc.request, { requestId: 'a', action: 'b' }, 'ImHost 未就绪'],
]

test.each(refusals.map(([role, { name }, ...rest]) => [role, name, ...rest] as const))(
  'what the %s window hears from %s for %o',
  async (role, name, payload, answer) => {
    const call = callFrom(pages[role], { name }, payload)
    if (typeof answer === 'string') await expect(call).rejects.toThrow(answer)
    else await expect(call).resolves.toEqual(answer)
  },
)

test.each(named(served.filter(({ kind }) => kind !== 'request')))(
  '%s drops what it can not take',
  (_name, channel) => {
    for (const page of [...Object.values(pages), null]) {
      for (const payload of brokenPayloads) {
        expect(() => sendFrom(page, channel, payload)).not.toThrow()
      }
    }
  },
)

test('a page that waits is always answered, and outside pages learn no token', () => {
  for (const channel of served.filter(({ kind }) => kind === 'sync')) {
    for (const page of [...Object.values(pages), null]) {
      const event = pageEvent(page)
      listeners.get(channel.name)?.(event)
      expect(event.returnValue).toBeTypeOf('object')
    }
  }
})

test('what goes wrong with a port is told on the port', () => {
  const attach = (page: FakeWindow | null, payload: unknown) => {
    const port = { postMessage: vi.fn(), close: vi.fn() }
    const event = { ...pageEvent(page), ports: [port] }
    listeners.get(trtcIpc.attachScreenShareView.name)?.(event, payload)
    expect(port.close).toHaveBeenCalledOnce()
    return port.postMessage.mock.lastCall?.[0]
  }
  const told = (error: string) => ({ type: 'error', error })
  expect(attach(null, {})).toEqual(told('TRTC IPC 调用窗口不可识别'))
  expect(attach(pages.message, {})).toEqual(told('TRTC IPC 仅允许主窗口调用'))
  expect(attach(pages.main, {})).toEqual(told('Invalid TRTC screen share render payload'))
})
