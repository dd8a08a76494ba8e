import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { imIpc } from '@/shared/ipc/ImIpc'
import { appWindows } from '../AppWindows'
import { callFrom, FakeWindow, fake, received, sendFrom } from '../testing/fakeElectron'
import { livingWindow } from '../windows/openWindows'
import { imHostRelay } from './ImHostRelay'

vi.mock('electron', () => import('../testing/fakeElectron'))
vi.mock('electron-window-state', () => import('../testing/fakeWindowState'))

imHostRelay.register()
let host: FakeWindow
let page: FakeWindow

beforeEach(() => {
  vi.useFakeTimers()
  appWindows.createImHostWindow()
  host = fake(livingWindow('imHost'))
  page = fake(appWindows.openMessageWindow())
})
afterEach(() => {
  for (const window of FakeWindow.all) window.destroy()
  vi.useRealTimers()
})

const ask = (requestId: string, action = 'login') =>
  callFrom(page, imIpc.request, { requestId, action, payload: null })

test('requests wait for a host that has said it takes them', async () => {
  await expect(ask('1')).rejects.toThrow('ImHost 未就绪')
  sendFrom(page, imIpc.hostReady)
  await expect(ask('2')).rejects.toThrow('ImHost 未就绪')
  sendFrom(host, imIpc.hostReady)
  const answer = ask('3')
  expect(received(host, imIpc.dispatch)).toEqual([
    { requestId: '3', action: 'login', payload: null },
  ])
  sendFrom(host, imIpc.response, { requestId: '3' })
  expect(await answer).toBeUndefined()

  const unanswered = expect(ask('3')).rejects.toThrow('ImHost 未就绪')
  host.close()
  await unanswered
  await expect(ask('4')).rejects.toThrow('ImHost 未就绪')
  expect(received(page, imIpc.event)).toEqual([
    { type: 'hostReady' },
    { type: 'connection', data: { status: 'offline' } },
  ])
  appWindows.createImHostWindow()
  await expect(ask('5')).rejects.toThrow('ImHost 未就绪')
})

test('answers find their request in any order; only the host may give them', async () => {
  sendFrom(host, imIpc.hostReady)
  const refused = expect(ask('1')).rejects.toThrow('被踢下线')
  const answered = ask('2')
  const late = expect(ask('3')).rejects.toThrow('IM 请求超时')
  const uploaded = ask('4', 'sendC2cVideo')
  await expect(ask('3')).rejects.toThrow('IM 请求参数无效')
  sendFrom(page, imIpc.response, { requestId: '2', result: 'forged' })
  sendFrom(host, imIpc.response, { requestId: '2', result: { ok: true }, error: '' })
  sendFrom(host, imIpc.response, { requestId: '1', result: 'some', error: '被踢下线' })
  expect(await answered).toEqual({ ok: true })
  await refused
  await vi.advanceTimersByTimeAsync(30_000)
  await late
  sendFrom(host, imIpc.response, { requestId: '3', result: 'too late' })
  sendFrom(host, imIpc.response, { requestId: '4', result: 'sent' })
  expect(await uploaded).toBe('sent')
})

test("the host's events reach every window", () => {
  sendFrom(page, imIpc.emit, { type: 'forged' })
  sendFrom(host, imIpc.emit, { type: 7 })
  sendFrom(host, imIpc.emit, { type: 'message', data: [1], more: true })
  for (const window of [host, page]) {
    expect(received(window, imIpc.event)).toEqual([{ type: 'message', data: [1], more: true }])
  }
})
