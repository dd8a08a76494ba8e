/*
 * The tests run the pipeline between a fake SDK, whose calls are recorded, and a page at the other
 * end of a Node message channel. startPipeline builds the pair, attach opens a page, and
 * renderFrame plays the SDK's part by handing in a picture. What the pipeline posts can be read at
 * once with told, while whatever the page posts or closes arrives later and has to be awaited.
 * Time stands still unless a test moves it.
 */
import { MessageChannel, receiveMessageOnPort } from 'node:worker_threads'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SdkInstance, VideoBufferBinding } from '../sdk/contract'
import { normalizeTrtcStatistics, type TrtcStreamStatistics } from '../statistics'
import { desktopPort } from '../testing/desktopPort'
import { fakeSdk } from '../testing/fakeSdk'
import { pipelineOf, renderFrame } from '../testing/rendering'
import type { RenderPipelineHost, ScreenShareRenderPipeline } from './ScreenShareRenderPipeline'

const screen = { userId: 't_2', local: false }
const fullHd = { width: 1920, height: 1080 }

let now: number
beforeEach(() => {
  now = 1000
  vi.spyOn(performance, 'now').mockImplementation(() => now)
})
afterEach(() => {
  vi.restoreAllMocks()
})

function startPipeline(lacking: Partial<SdkInstance> = {}, host: Partial<RenderPipelineHost> = {}) {
  const sdk = fakeSdk(lacking)
  const pipeline = pipelineOf(sdk, host)
  return { sdk, pipeline, attach: (view = screen) => openPage(pipeline, view) }
}

/** A page that asks to see a stream, with everything that it is told. */
function openPage(pipeline: ScreenShareRenderPipeline, view: typeof screen) {
  const { port1: page, port2 } = new MessageChannel()
  const port = desktopPort(port2)
  // Listening starts before attach, since a refused page has its port closed while attach is still
  // running.
  const closed = new Promise<void>((resolve) => port.once('close', resolve))
  pipeline.attach(view, port)
  return {
    /** Waits until the message has arrived. */
    async tell(message: unknown) {
      // The listener has to be there before the message is posted. The pipeline added its own in
      // attach, so that one comes first and has dealt with the message when this one resolves.
      const heard = new Promise((resolve) => port.once('message', resolve))
      page.postMessage(message)
      await heard
    },
    told: () => {
      const messages = []
      // Takes messages off the port without waiting for the event loop and stops at undefined,
      // when none is left. Each call therefore returns just what came since the one before.
      for (let next = receiveMessageOnPort(page); next; next = receiveMessageOnPort(page)) {
        messages.push(next.message)
      }
      return messages
    },
    closed,
    close: () => page.close(),
  }
}

const frame = (seq: number) => expect.objectContaining({ type: 'frame', seq })

test('a frame brings its own bytes and none of the larger buffer behind them', () => {
  const { sdk, attach } = startPipeline()
  const page = attach()
  renderFrame(sdk, { ...fullHd, shade: 9 })
  const [ready, { data, ...rest }] = page.told()
  expect(ready).toEqual({ type: 'ready' })
  expect(rest).toEqual({ type: 'frame', seq: 1, ...fullHd, timestamp: 7, rotation: 1 })
  // Cloning a typed array for a message takes its whole underlying buffer along, so a view into a
  // larger one would show up here. A 1920 × 1080 picture needs 1920 × 1080 × 1.5 = 3110400 bytes.
  expect(data.buffer.byteLength).toBe(1920 * 1080 * 1.5)
  expect([data[0], data.at(-1)]).toEqual([9, 9])
})

test('the next frame waits until the page has consumed the one before', async () => {
  const { sdk, attach } = startPipeline()
  const page = attach()
  for (let time = 0; time < 3; time++) renderFrame(sdk)
  expect(page.told()).toEqual([{ type: 'ready' }, frame(1)])
  await page.tell({ type: 'frame-consumed', seq: 1 })
  for (let time = 0; time < 3; time++) renderFrame(sdk)
  // Pictures dropped while the page was busy take no number: six were rendered, and the second one
  // sent has seq 2.
  expect(page.told()).toEqual([frame(2)])
})

test('a view moves to another window without a new subscription, and goes on at once', async () => {
  const { sdk, attach } = startPipeline()
  const first = attach()
  renderFrame(sdk)
  const second = attach()
  await first.closed
  renderFrame(sdk)
  // The first page never consumed frame 1, yet the second gets a frame at once: the move lifts
  // that wait, while the count goes on in the same session.
  expect(second.told()).toEqual([{ type: 'ready' }, frame(2)])
  expect(sdk.callsOf('startRemoteView')).toHaveLength(1)
})

test('another user takes the place of the one before, who is released first', async () => {
  const { sdk, pipeline, attach } = startPipeline()
  const first = attach()
  attach({ userId: 't_3', local: false })
  await first.closed
  const views = sdk.calls.filter(([name]) => /RemoteView$/.test(name))
  expect(views).toEqual([
    ['stopRemoteView', 't_2', 2],
    ['startRemoteView', 't_2', 2],
    ['stopRemoteView', 't_2', 2],
    ['stopRemoteView', 't_3', 2],
    ['startRemoteView', 't_3', 2],
  ])
  expect(pipeline.primarySubSession?.userId).toBe('t_3')
})

test('a page that closes its port ends the session and releases its buffer', async () => {
  const { sdk, pipeline, attach } = startPipeline()
  const page = attach({ userId: 't_1', local: true })
  page.close()
  await page.closed
  expect(pipeline.hasLocalSession).toBe(false)
  const sizes = sdk.callsOf('setLocalVideoBuffer').map((binding) => binding.slice(3, 5))
  expect(sizes).toEqual([
    [3840, 2160],
    [0, 0],
  ])
  expect(sdk.callsOf('removeLocalRenderCallback')).toHaveLength(1)
})

test('the SDK gets a buffer of the size it asks for, and frames for the old one are ignored', () => {
  const { sdk, attach } = startPipeline()
  const page = attach()
  const bindings = () => sdk.callsOf('setRemoteVideoBuffer') as VideoBufferBinding[]
  const oldId = bindings().at(-1)?.[6]
  const callback = sdk.callsOf('addRemoteRenderCallback')[0]?.[2] as (args: unknown[]) => void
  callback(['t_2', 2, 1920, 1080, 0, 0, false, oldId])
  const [, bytes, , ...size] = bindings().at(-1) ?? []
  expect([bytes?.length, ...size.slice(0, 2)]).toEqual([3110400, 1920, 1080])
  renderFrame(sdk, { bufferId: oldId })
  renderFrame(sdk, { userId: 't_3' })
  expect(page.told()).toEqual([{ type: 'ready' }])
  renderFrame(sdk, fullHd)
  expect(page.told()).toEqual([frame(1)])
})

test('a picture beyond all bounds ends the view', async () => {
  const { sdk, pipeline, attach } = startPipeline()
  const page = attach()
  renderFrame(sdk, { width: 4096, height: 2160 })
  expect(page.told().at(-1)).toEqual({ type: 'error', error: '屏享画面尺寸超出渲染缓冲范围' })
  await page.closed
  expect(pipeline.primarySubSession).toBeUndefined()
})

test.each([
  [{ width: 3840, height: 2160 }, 30],
  [{ width: 2560, height: 1440 }, 60],
])('of 60 frames of %o within a second a quick page gets %i', async (size, expected) => {
  const { sdk, attach } = startPipeline()
  const page = attach()
  // Takes away the ready message, which has no seq and would be counted as a frame below.
  page.told()
  let seen = 0
  for (let number = 0; number < 60; number++) {
    // Steps of 17 ms put the last of the 60 frames at 59 × 17 = 1003 ms. The page consumes each
    // frame before the next is rendered, so only a limit on the rate can hold any back, and it
    // lets half of the larger ones through.
    now = 1000 + number * 17
    renderFrame(sdk, size)
    for (const { seq } of page.told()) {
      seen++
      await page.tell({ type: 'frame-consumed', seq })
    }
  }
  expect(seen).toBe(expected)
})

const refusal = () => {
  throw new Error('本地屏享已结束')
}
// The first two rows fail before a session exists. The third fails in the last SDK call of bind,
// when the session is already stored, so it shows that attach undoes a half-finished start.
test.each<[string, boolean, Partial<SdkInstance>, Partial<RenderPipelineHost>]>([
  ['本地屏享已结束', true, {}, { validateAttach: refusal }],
  ['本地屏享已结束', false, {}, { ensureRenderCloud: refusal }],
  ['本地屏享已结束', false, { startRemoteView: refusal }, {}],
  ['当前 TRTC SDK 不支持本地屏享预览', true, { setLocalVideoBuffer: undefined }, {}],
  ['当前 TRTC SDK 不支持远端屏享渲染', false, { startRemoteView: undefined }, {}],
])('a page is told why it sees nothing: %s', async (error, local, sdk, host) => {
  const { pipeline, attach } = startPipeline(sdk, host)
  const page = attach({ userId: 't_1', local })
  expect(page.told()).toEqual([{ type: 'error', error }])
  await page.closed
  expect(pipeline.primarySubSession).toBeUndefined()
})

test('a screen that flows but stays dark is bound again, now and then, until it is seen', () => {
  const { sdk, pipeline, attach } = startPipeline()
  attach()
  const stream = { userId: 't_2', streamType: 2, frameRate: 30, ...fullHd } as TrtcStreamStatistics
  const statistics = { ...normalizeTrtcStatistics({}), remoteStreams: [stream] }
  const boundAgain = () => sdk.callsOf('addRemoteRenderCallback').length - 1
  // The first report binds at once. After that 2000 is too early, 2500 is due, 4000 is only 1500
  // later and 5000 is due again.
  const counts = [0, 2000, 2500, 4000, 5000].map((time) => {
    now = 1000 + time
    pipeline.handleStatistics(statistics)
    return boundAgain()
  })
  expect(counts).toEqual([1, 1, 2, 2, 3])
  pipeline.handleFirstVideoFrame('t_2', 0, 0)
  expect(sdk.callsOf('setRemoteVideoBuffer').at(-1)?.slice(3, 5)).toEqual([1920, 1080])
  expect(boundAgain()).toBe(4)
  renderFrame(sdk, fullHd)
  now += 5000
  pipeline.handleStatistics(statistics)
  pipeline.handleFirstVideoFrame('t_2', 1920, 1080)
  expect(boundAgain()).toBe(4)
})

const block = (bytes: number) => new SharedArrayBuffer(bytes)
const offer = { slotBytes: 100, buffers: [block(100), block(100)], header: block(12) }
// The rows between the first and the last spoil one thing each: a single buffer, memory that isn't
// shared, a header of 8 bytes, and a slot size one byte above 3840 × 2160 × 1.5 = 12441600. The
// last offers nothing at all.
test.each([
  ['shared', offer],
  ['copy', { ...offer, buffers: [block(100)] }],
  ['copy', { ...offer, buffers: [new ArrayBuffer(100), new ArrayBuffer(100)] }],
  ['copy', { ...offer, header: block(8) }],
  ['copy', { ...offer, slotBytes: 12441601 }],
  ['copy', {}],
])('frames are sent by %s memory after an offer of %o', async (mode, offered) => {
  const { attach } = startPipeline()
  const page = attach()
  await page.tell({ type: 'shared-init', ...offered })
  expect(page.told()).toEqual([{ type: 'ready' }, { type: 'shared-ready', mode }])
})

test('what a page says of its drawing is passed on in whole numbers', async () => {
  const onRenderStats = vi.fn()
  const page = startPipeline({}, { onRenderStats }).attach()
  await page.tell({ type: 'stats', fps: 28.5, width: 1920.7, height: -1 })
  // The rate is rounded, 28.5 to 29, while a side loses its fraction, 1920.7 to 1920, and a
  // negative one becomes 0.
  const stats = { userId: 't_2', streamType: 2, fps: 29, width: 1920, height: 0 }
  expect(onRenderStats.mock.calls).toEqual([[stats]])
})
