// @vitest-environment happy-dom

import { MessageChannel as NodeChannel, type MessagePort as NodePort } from 'node:worker_threads'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { desktopPort } from '@/main/trtc/testing/desktopPort'
import { fakeSdk } from '@/main/trtc/testing/fakeSdk'
import { pipelineOf, renderFrame } from '@/main/trtc/testing/rendering'
import type { FromFramePage, PortFrame, ToFramePage } from '@/shared/trtc/framePort'
import { attachScreenShareView, detachScreenShareView } from './ScreenShareRenderClient'

/**
 * Hoisted, because the mock factories below run before the imports and need these objects by then.
 */
const { ipcRenderer, renderer, Renderer, logged } = vi.hoisted(() => {
  const renderer = { make: vi.fn(), draw: vi.fn(), destroy: vi.fn() }
  // Every instance shares the same mocks, so a test can steer or count drawing without holding the
  // renderer. The constructor calls `make`, which lets a test have the creation fail.
  class Renderer {
    draw = renderer.draw
    destroy = renderer.destroy
    constructor() {
      renderer.make()
    }
  }
  return { ipcRenderer: { postMessage: vi.fn() }, renderer, Renderer, logged: vi.fn() }
})
vi.mock('electron', () => ({ ipcRenderer, app: { isPackaged: true } }))
vi.mock('trtc-renderers', () => ({
  VideoRenderer: Renderer,
  Canvas3dRenderer: Renderer,
  Canvas2dRenderer: Renderer,
}))
// Only errors are recorded; the info and warnings that a new view writes are swallowed.
vi.mock('./bridgeLogger', () => ({
  createBridgeLogger: () => ({ info: () => {}, warn: () => {}, error: logged }),
}))

/**
 * Without a stream type the client takes 2, so these views aren't sized for a camera.
 */
const view = { elementId: 'screen', userId: 't_2', local: false }

/** Messages arrive in real time, whatever the clock of the timers says. */
const settled = async () => {
  // `setImmediate` isn't among the faked timers, so these turns really pass and port messages get
  // delivered.
  for (let turn = 0; turn < 20; turn++) await new Promise((resolve) => setImmediate(resolve))
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  // Node's ports deliver for real and report their closing, which `playDesktop` listens for.
  vi.stubGlobal('MessageChannel', NodeChannel)
  document.body.innerHTML = '<div id="screen"></div>'
})
afterEach(() => {
  // Comes before the real timers return, since the view's interval was made by the fake ones.
  // Without an id it ends every view, so none is left in the module's map for the next test.
  detachScreenShareView()
  vi.useRealTimers()
  vi.resetAllMocks()
  vi.unstubAllGlobals()
})

/** The desktop process's end, played by the test. */
function playDesktop() {
  // Collects what the page sends, in order, so tests can compare whole conversations.
  const heard: FromFramePage[] = []
  let port: NodePort | undefined
  let closed = false
  ipcRenderer.postMessage.mockImplementation((_channel, _payload, [sent]: [NodePort]) => {
    // Taken from the transfer list when the view attaches; until then `say` has no port and sends
    // nothing.
    port = sent
    sent.on('message', (message) => heard.push(message))
    sent.on('close', () => {
      closed = true
    })
  })
  // Posts all messages before waiting, so several frames can pile up while one is drawn.
  const say = async (...messages: ToFramePage[]) => {
    for (const message of messages) port?.postMessage(message)
    await settled()
  }
  return { heard, say, isClosed: () => closed }
}

/**
 * Six bytes are just enough for a picture of 2 by 2. Each is filled with the sequence number, so a
 * drawn picture tells which frame it was.
 */
const frame = (seq: number, more: Partial<PortFrame> = {}): ToFramePage => {
  const data = new Uint8Array(6).fill(seq)
  return { type: 'frame', seq, width: 2, height: 2, timestamp: 0, rotation: 0, data, ...more }
}

test.each([
  ['copied', false],
  ['shared', true],
])('pictures of the SDK reach the element one by one, %s', async (_how, crossOriginIsolated) => {
  // Decides whether the view gets shared memory; the expected second value of each drawn entry
  // follows it.
  vi.stubGlobal('crossOriginIsolated', crossOriginIsolated)
  const sdk = fakeSdk()
  const pipeline = pipelineOf(sdk)
  // Joins the page's port to a real pipeline over the fake SDK, so both ends of the protocol are
  // tested together.
  ipcRenderer.postMessage.mockImplementation((_channel, payload, [port]) =>
    pipeline.attach(payload, desktopPort(port)),
  )
  const drawn: [shade: number, isShared: boolean][] = []
  let finish = () => {}
  // Drawing stays unfinished until the test calls `finish`, which keeps the page busy when the
  // next frame comes.
  renderer.draw.mockImplementation(({ data }) => {
    drawn.push([data.at(-1), data.buffer instanceof SharedArrayBuffer])
    return new Promise<void>((resolve) => {
      finish = resolve
    })
  })
  const stores = vi.spyOn(Atomics, 'store')

  const answer = attachScreenShareView({ ...view, streamType: 0 })
  await settled()
  for (let shade = 1; shade <= 6; shade++) {
    // Every second one comes while the page still draws, and is dropped.
    renderFrame(sdk, { streamType: 0, shade })
    await settled()
    // Frame 1 is still being drawn when 2 comes; finishing after 2 frees the page for 3, and so
    // on.
    if (shade % 2 === 0) finish()
    await settled()
  }
  expect(await answer).toEqual({ success: true })
  expect(drawn).toEqual([1, 3, 5].map((shade) => [shade, crossOriginIsolated]))
  if (!crossOriginIsolated) return

  // Frame 3: written, drawn from its slot, and given free before it counts as consumed.
  expect(stores.mock.calls.slice(-4).map(([, ...change]) => change)).toEqual([
    [1, 3],
    [0, 1],
    [0, -1],
    [2, 3],
  ])
  // Too large for the slots of a camera.
  for (const shade of [7, 8]) {
    renderFrame(sdk, { streamType: 0, shade, width: 1280, height: 720 })
    await settled()
    finish()
    await settled()
  }
  renderFrame(sdk, { streamType: 0, shade: 9, width: 1280, height: 720 })
  await settled()
  // 7 is missing from the list, while 8 and 9 come in ordinary memory although the page could
  // share it.
  expect(drawn.slice(3)).toEqual([
    [8, false],
    [9, false],
  ])
})

test('while a frame is drawn only the newest waits, and each that was taken is acknowledged', async () => {
  const desktop = playDesktop()
  let finish = () => {}
  // Only the first drawing hangs; later ones return at once.
  renderer.draw.mockImplementationOnce(
    () =>
      new Promise<void>((resolve) => {
        finish = resolve
      }),
  )
  attachScreenShareView(view)
  // 5 is drawn at once, 6 waits, and 7 takes the place of 6 before the drawing ends.
  await desktop.say({ type: 'ready' }, frame(5), frame(6), frame(7, { rotation: 1 }))
  expect(desktop.heard).toEqual([])
  finish()
  await settled()
  // 6 was replaced before it was taken, so nothing is sent for it. The quarter turn of 7 reaches
  // the renderer as 90 degrees.
  expect(desktop.heard).toEqual([5, 7].map((seq) => ({ type: 'frame-consumed', seq })))
  const last = { data: new Uint8Array(6).fill(7), rotation: 90 }
  expect(renderer.draw).toHaveBeenLastCalledWith(expect.objectContaining(last))
})

test('a live view stays, whatever the time, and tells how many frames it draws', async () => {
  const desktop = playDesktop()
  const answer = attachScreenShareView(view)
  await desktop.say({ type: 'ready' }, frame(1))
  expect(await answer).toEqual({ success: true })
  // Passes the limit for the first frame, and also four rounds of statistics, which reset the
  // count that held frame 1.
  vi.advanceTimersByTime(8000)
  // A picture that fails after the first success is logged but neither ends the view nor counts as
  // drawn.
  renderer.draw.mockRejectedValueOnce(new Error('lost device'))
  await desktop.say(frame(2))
  expect(logged).toHaveBeenCalledWith('[TRTC] 屏享画面绘制失败', expect.anything())
  for (let seq = 3; seq < 60; seq++) await desktop.say(frame(seq))
  vi.advanceTimersByTime(2000)
  await settled()
  // Frames 3 to 59 are 57 pictures within two seconds: 57 * 1000 / 2000 = 28.5.
  expect(desktop.heard.at(-1)).toEqual({ type: 'stats', fps: 28.5, width: 2, height: 2 })
  expect(desktop.isClosed()).toBe(false)
})

/**
 * The error has no message, so the answer must carry the fallback text of the step that failed.
 */
const refuse = () => {
  throw new Error()
}
// In order: the desktop never answers, it answers but sends no frame, it reports an error, and the
// first drawing throws.
test.each<[string, () => void, ToFramePage[]]>([
  ['屏享渲染器连接超时', () => {}, []],
  ['屏享首帧加载超时', () => {}, [{ type: 'ready' }]],
  ['本地屏享已结束', () => {}, [{ type: 'error', error: '本地屏享已结束' }]],
  ['屏享画面绘制失败', () => renderer.draw.mockImplementation(refuse), [frame(1)]],
])('a view that fails is ended and says why: %s', async (error, prepare, messages) => {
  const desktop = playDesktop()
  prepare()
  const answer = attachScreenShareView(view)
  await desktop.say(...messages)
  vi.advanceTimersByTime(8000)
  expect(await answer).toEqual({ success: false, error })
  await settled()
  expect(desktop.isClosed()).toBe(true)
  // Once only: the view destroys its renderer, and the failure is answered by a resolved promise,
  // so the client's catch doesn't do it again.
  expect(renderer.destroy).toHaveBeenCalledOnce()
})

test.each([
  ['找不到屏享渲染区域', () => document.getElementById('screen')?.remove()],
  ['创建屏享渲染器失败', () => renderer.make.mockImplementation(refuse)],
  ['屏享渲染通道初始化失败', () => ipcRenderer.postMessage.mockImplementation(refuse)],
])('a view that can not even begin says so at once: %s', async (error, prepare) => {
  prepare()
  // No timer is advanced here, so an answer that waited for the time limit would hang the test.
  expect(await attachScreenShareView(view)).toEqual({ success: false, error })
})

test('another view in the same element ends the first, which is still answered', async () => {
  const first = playDesktop()
  const answer = attachScreenShareView(view)
  await settled()
  // Replaces the first mock implementation, so the next port goes to this desktop and the first
  // keeps its own.
  const second = playDesktop()
  attachScreenShareView(view)
  await second.say({ type: 'ready' }, frame(1))
  expect([first.isClosed(), second.isClosed()]).toEqual([true, false])
  // The first view's limit still runs after it was replaced. When it fires it must answer the
  // first caller without ending the second view under the same element id.
  vi.advanceTimersByTime(8000)
  expect(await answer).toMatchObject({ success: false })
  await settled()
  expect(second.isClosed()).toBe(false)
})
