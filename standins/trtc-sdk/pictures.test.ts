/*
 * Checks that a screen shared by one instance arrives in the buffer of another, both meeting in
 * one process under a faked clock. The viewer first binds a buffer that is too small, then a large
 * one, and at last the sharing stops. Movement is measured by reading the frame number back out of
 * the drawn picture.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SdkStream } from '@/main/trtc/sdk/contract'
import { inProcess, service, TrtcCloud } from '.'

beforeEach(() => {
  vi.useFakeTimers()
  // Each call makes new rooms, so no stay carries over from an earlier test.
  service.connect = inProcess()
})
afterEach(() => vi.useRealTimers())

/**
 * The async variant lets promises settle between timers, which entering a room depends on.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
const thumbnail = { width: 320, height: 180 }
const fullHd = { videoResolution: 114, videoFps: 30, videoBitrate: 3000, minVideoBitrate: 0 }
const encoder = { ...fullHd, resMode: 0, enableAdjustRes: false }

function join(userId: string) {
  const cloud = new TrtcCloud()
  const callbacks: string[] = []
  cloud.setTRTCCloudCallback(([name]) => callbacks.push(`${name}`))
  const room = { sdkAppId: 1, userId, userSig: '', roomId: 0, strRoomId: 'share', role: 20 }
  cloud.enterRoom(room, 3)
  return { cloud, callbacks }
}

/** Reads the frame's number from its black and white squares. */
function numberIn(frame: Uint8Array, width: number, height: number): number {
  // Must match the place where the band is drawn. In full HD the side is 80 and the line read is
  // 810 + 40 = 850; the first square starts at 320 and is read in its middle, at 360.
  const side = Math.floor(width / 24) & ~1
  const line = (height * 0.75 + side / 2) * width
  const bits = Array.from({ length: 16 }, (_, bit) => frame[line + (4.5 + bit) * side] === 235)
  return bits.reduce((number, isSet, bit) => number + (isSet ? 2 ** bit : 0), 0)
}

test('a shared screen moves at the other end, once its buffer is large enough', async () => {
  const sharer = join('t_1')
  const viewer = join('t_2')
  await pass(10)
  const [source] = sharer.cloud.listCaptureSources(thumbnail, thumbnail)
  if (!source) throw new Error('nothing to share')
  const rect = { left: 0, top: 0, right: 0, bottom: 0 }
  sharer.cloud.selectCaptureTarget(source, rect, {} as never)
  sharer.cloud.startScreenCapture(SdkStream.SCREEN, encoder)

  const frames: (readonly unknown[])[] = []
  const bind = (width: number, height: number, bufferId: number) => {
    // I420 takes one and a half bytes per pixel: 460,800 bytes for 640 x 480, while a full HD
    // picture needs 3,110,400.
    const buffer = new Uint8Array((width * height * 3) / 2)
    viewer.cloud.setRemoteVideoBuffer('t_1', buffer, SdkStream.SCREEN, width, height, 1, bufferId)
    return buffer
  }
  const small = bind(640, 480, 5)
  viewer.cloud.addRemoteRenderCallback('t_1', 1, (frame) => frames.push(frame))
  viewer.cloud.startRemoteView('t_1', SdkStream.SCREEN)
  await pass(200)
  const onTheWay = ['onEnterRoom', 'onUserSubStreamAvailable', 'onFirstVideoFrame']
  expect(viewer.callbacks).toEqual(onTheWay)
  // The callback names the picture's size rather than the bound one, with false for a frame that
  // wasn't drawn and the id of the small buffer.
  expect(frames.at(-1)).toEqual(['t_1', 2, 1920, 1080, expect.any(Number), 0, false, 5])
  expect(small.every((byte) => byte === 0)).toBe(true)

  const large = bind(1920, 1080, 6)
  await pass(100)
  expect(frames.at(-1)).toEqual(['t_1', 2, 1920, 1080, expect.any(Number), 0, true, 6])
  const before = numberIn(large, 1920, 1080)
  await pass(1000)
  // One second at 30 frames per second moves the number on by 30.
  expect(numberIn(large, 1920, 1080) - before).toBe(30)

  sharer.cloud.stopScreenCapture()
  // Counted before any time passes, so a single frame after the stop would fail the test.
  const { length } = frames
  await pass(100)
  expect(frames).toHaveLength(length)
  expect(sharer.callbacks.at(-1)).toBe('onScreenCaptureStopped')
})
