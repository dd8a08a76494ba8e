// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { buildSettings } from '@/shared/buildSettings'
import { appIpc } from '@/shared/ipc/AppIpc'
import { imIpc } from '@/shared/ipc/ImIpc'
import { windowIpc } from '@/shared/ipc/WindowIpc'
import { eventually } from '@/standins/eventually'
import type { AppBridge } from './appBridge'

type Listener = (event: unknown, payload?: unknown) => void

const { published, listeners, ipcRenderer } = vi.hoisted(() => {
  const published: Record<string, unknown> = {}
  const listeners = new Map<string, Set<Listener>>()
  const ipcRenderer = {
    on: (name: string, listener: Listener) =>
      listeners.set(name, (listeners.get(name) ?? new Set()).add(listener)),
    removeListener: (name: string, listener: Listener) => listeners.get(name)?.delete(listener),
    invoke: vi.fn(async (..._message: unknown[]) => undefined as unknown),
    send: vi.fn(),
    sendSync: vi.fn(),
  }
  return { published, listeners, ipcRenderer }
})
vi.mock('electron', () => ({
  ipcRenderer,
  contextBridge: {
    exposeInMainWorld: (name: string, object: unknown) => {
      published[name] = object
    },
  },
}))

const ownArguments = process.argv

beforeEach(() => {
  vi.resetModules()
  vi.clearAllMocks()
  listeners.clear()
  for (const name of Object.keys(published)) delete published[name]
  ipcRenderer.sendSync.mockReturnValue({ windowRole: 'main', buildInfo: { platform: 'darwin' } })
})
afterEach(() => {
  process.argv = ownArguments
})

async function startPage(...startArguments: string[]): Promise<AppBridge> {
  process.argv = ['page', ...startArguments]
  await import('./index')
  return published.AppBridge as AppBridge
}

const push = ({ name }: { name: string }, payload?: unknown) => {
  for (const listener of listeners.get(name) ?? []) listener({ sender: 'hidden' }, payload)
}

test.each([
  ['--window-role=message', 'message'],
  ['--window-role=floating=more', 'floating'],
  ['--window-role=unheard-of', 'main'],
  ['--something-else', 'main'],
])('with %s the page is in the %s window', async (argument, role) => {
  const bridge = await startPage(argument)
  expect([bridge.role, bridge.platform]).toEqual([role, 'darwin'])
})

test.each(['--window-role=web', '--something-else'])(
  'an outside page started with %s finds the web-page bridge alone',
  async (argument) => {
    ipcRenderer.sendSync.mockReturnValue({ windowRole: 'web', buildInfo: {} })
    await startPage(argument)
    expect(Object.keys(published)).toEqual([buildSettings.webPageBridgeName])
  },
)

test('an outside page listens to nothing', async () => {
  await startPage('--window-role=web')
  expect([...listeners.keys()]).toEqual([])
})

test('one messaging subscriber that throws is logged and keeps nothing from the others', async () => {
  const { im } = await startPage('--window-role=main')
  const heard = vi.fn()
  im.onEvent(() => {
    throw new Error('broken')
  })
  const stop = im.onEvent(heard)
  im.onEvent(heard)
  push(imIpc.event, { type: 'message' })
  expect(heard.mock.calls).toEqual([[{ type: 'message' }]])
  expect(ipcRenderer.invoke).toHaveBeenCalledWith(
    'log:write',
    expect.objectContaining({ level: 'error', process: '预加载' }),
  )
  stop()
  push(imIpc.event, { type: 'message' })
  expect(heard).toHaveBeenCalledOnce()
})

test('every other subscription is one of its own', async () => {
  const { window } = await startPage('--window-role=main')
  const heard = vi.fn()
  const stop = window.onMainNavigate(heard)
  window.onMainNavigate(heard)
  push(windowIpc.mainNavigate, { hash: '#/a' })
  push(windowIpc.mainNavigate, { hash: 7 })
  push(windowIpc.mainNavigate)
  stop()
  push(windowIpc.mainNavigate, { hash: '#/b' })
  expect(heard.mock.calls).toEqual([['#/a'], ['#/a'], ['#/b']])
})

test('a clean-up is answered however it ends, until its task is taken back', async () => {
  const { app } = await startPage('--window-role=main')
  const task = vi.fn<() => unknown>()
  push(appIpc.beforeQuitCleanup, { requestId: 'early' })
  const stop = app.onBeforeQuitCleanup(task)
  const answerTo = async (requestId: string) => {
    if (requestId !== 'early') push(appIpc.beforeQuitCleanup, { requestId })
    await eventually(() =>
      expect(ipcRenderer.send).toHaveBeenLastCalledWith(
        appIpc.beforeQuitCleanupDone.name,
        expect.objectContaining({ requestId }),
      ),
    )
    return ipcRenderer.send.mock.lastCall?.[1]
  }
  expect(await answerTo('early')).toEqual({ requestId: 'early', ok: true })
  expect(await answerTo('1')).toEqual({ requestId: '1', ok: true })
  task.mockImplementation(() => {
    throw 'at once'
  })
  expect(await answerTo('2')).toEqual({ requestId: '2', ok: false, error: 'at once' })
  task.mockRejectedValue(new Error('later'))
  expect(await answerTo('3')).toEqual({ requestId: '3', ok: false, error: 'later' })
  stop()
  expect(listeners.get(appIpc.beforeQuitCleanup.name)?.size).toBe(0)
})

test('a refusal keeps the text alone, a messaging one the name of its channel', async () => {
  const { window, im } = await startPage('--window-role=main')
  const refuse = (name: string, text: string) =>
    ipcRenderer.invoke.mockRejectedValueOnce(
      new Error(`Error invoking remote method '${name}': Error: ${text}`),
    )
  refuse('window:open-web', 'url 无效')
  await expect(window.openWeb('')).rejects.toThrow(/^url 无效$/)
  refuse('im:request', 'ImHost 未就绪')
  await expect(im.request('login')).rejects.toThrow("'im:request'")
})

test('a choice for one remote user is sent as it is', async () => {
  const { trtc } = await startPage('--window-role=main')
  await trtc.muteRemoteAudio({ userId: 't_1', mute: true })
  await trtc.setRemoteAudioVolume({ userId: 't_1', volume: 150 })
  expect(ipcRenderer.invoke.mock.calls).toEqual([
    ['trtc:mute-remote-audio', { userId: 't_1', mute: true }],
    ['trtc:set-remote-audio-volume', { userId: 't_1', volume: 150 }],
  ])
})

test('what is left out is not sent', async () => {
  const { window, trtc } = await startPage('--window-role=main')
  await window.openMessageWindow()
  await trtc.stopMicTest()
  await trtc.stopScreenShare()
  expect(ipcRenderer.invoke.mock.calls).toEqual([
    ['window:open-message'],
    ['trtc:stop-mic-test'],
    ['trtc:stop-screen-share', { keepSubRoom: undefined }],
  ])
})
