/*
 * Plays whole shares through an engine built on fake SDK instances, with fake timers in place of
 * real waiting. The object given to sharingEngine() replaces methods of the fake, say() raises a
 * callback of the SDK, and callsOf() tells what was called. Many starts are deliberately not
 * awaited at first, because they settle once pass() has let time go by. The results are read from
 * the answers, from the phases that were broadcast and from the calls each instance received.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { SdkInstance } from '../sdk/contract'
import {
  pass,
  phases,
  screen,
  screenRequest,
  shareStates,
  sharingEngine,
} from '../testing/sharingEngine'
import { settled } from '../testing/testEngine'
import type { ScreenShare } from './ScreenShare'

vi.mock('../../ipc/broadcast')

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The subRoomId is what sends a start to an instance of its own instead of the main one.
 */
const inSubRoom = { ...screenRequest, subRoomId: 'share-1', userSig: 'room signature' }
/**
 * A capture that begins without a word: no callback reports it, so the start stays open until
 * something ends it.
 */
const silent = { startScreenCapture: () => {} }

test('a share in the main room tells every window each of its steps', async () => {
  const { share, main, engine } = await sharingEngine()
  expect(await share.startScreenShare({ ...screenRequest, systemAudio: true })).toMatchObject({
    success: true,
    state: { phase: 'starting' },
  })
  // While the phase is still 'starting' no source is given out, though one has been chosen.
  expect(share.getActiveScreenShareSource()).toBeUndefined()
  await pass(50)
  expect(share.getActiveScreenShareSource()?.sourceName).toBe(' 显示器 1 ')
  share.startCameraPublish()
  main.say('onUserVideoAvailable', { userId: 't_5', available: 1 })
  await share.updateScreenShare({ resolution: '720p', captureMouse: false })
  await share.stopScreenShare()

  // Camera ids are spread at the end of each row, so a row has a fifth value once t_5 is seen.
  const told = shareStates().map((state) => [
    state.phase,
    state.settings?.resolution,
    state.quality?.session,
    state.localCameraActive,
    ...state.remoteCameraUserIds,
  ])
  // The order shows how a stop works: the camera goes off while the phase is still 'sharing', and
  // 'stopping' follows. The quality session rises from 1 to 2 because the update to 720p starts a
  // new verification.
  expect(told).toEqual([
    ['starting', '1080p', undefined, false],
    ['sharing', '1080p', undefined, false],
    ['sharing', '1080p', 1, false],
    ['sharing', '1080p', 1, true],
    ['sharing', '1080p', 1, true, 't_5'],
    ['sharing', '720p', 1, true, 't_5'],
    ['sharing', '720p', 2, true, 't_5'],
    ['sharing', '720p', 2, false, 't_5'],
    ['stopping', '720p', 2, false, 't_5'],
    ['idle', undefined, undefined, false],
  ])
  const [, , property] = main.callsOf('selectCaptureTarget').at(-1) ?? []
  expect(property).toMatchObject({ enableCaptureMouse: false, enableCaptureChildWindow: true })
  // Once for the whole course, since neither the update nor the reset to idle stops the capture.
  expect(main.callsOf('stopScreenCapture')).toHaveLength(1)
  expect(engine.screenShare.capturesSystemAudio).toBe(false)
})

test('a share in a sub room is not joined by a second one in the main room', async () => {
  const { share, main } = await sharingEngine()
  const refusal = { success: false, error: '本端已有正在进行的屏幕共享' }
  // Not awaited, so the next call arrives while this start is under way. By then the state is
  // already local, as it is set before the first await.
  const start = share.startScreenShare(inSubRoom)
  expect(await share.startScreenShare(screenRequest)).toMatchObject(refusal)
  await pass(400)
  expect(await start).toMatchObject({ success: true })
  // The start is over now, and the refusal rests on the running share in the sub room.
  expect(await share.startScreenShare(screenRequest)).toMatchObject(refusal)
  expect(main.callsOf('startScreenCapture')).toEqual([])
})

test('the SDK itself may end a capture in the main room', async () => {
  const { share, main } = await sharingEngine()
  await share.startScreenShare(screenRequest)
  await pass(50)
  // The spelling is one of the two that the SDK uses. The capture is already over, so the phase
  // goes straight to 'idle' and stopScreenCapture is not called.
  main.say('onScreenCaptureStoped')
  expect(phases()).toEqual(['starting', 'sharing', 'idle'])
  expect(main.callsOf('stopScreenCapture')).toEqual([])
})

test.each<[string, Partial<SdkInstance>, object, string]>([
  ['never begins', silent, {}, '屏幕共享启动超时'],
  ['has no source', {}, { sourceId: '0:gone' }, '屏幕共享源已失效，请重新选择'],
  ['lacks the SDK', { selectCaptureTarget: undefined }, {}, '当前 TRTC SDK 不支持屏幕共享'],
  ['never begins in a sub room', silent, inSubRoom, '屏享子房间采集启动超时'],
  [
    'finds its sub room closed',
    {
      // The main room is entered through the same replaced method, so it throws for the sub room
      // alone.
      enterRoom({ strRoomId }) {
        if (strRoomId === 'share-1') throw new Error('closed')
      },
    },
    inSubRoom,
    '屏享子房间进房失败或超时：share-1',
  ],
])('a share that %s says why', async (_case, own, request, error) => {
  const { share, subs } = await sharingEngine(own)
  share.startScreenShare({ ...screenRequest, ...request })
  // Well beyond the 10 seconds that a start on the main instance is given.
  await pass(20_000)
  expect(share.getScreenShareState()).toMatchObject({ phase: 'error', error, local: false })
  // In the main room cases there is no sub instance and the loop has nothing to check. In the
  // others each one has to be destroyed exactly once.
  for (const sub of subs()) expect(sub.callsOf('destroy')).toHaveLength(1)
})

test('a share in a sub room carries its own credential, sound and list of sources', async () => {
  // The listings are handed out in turn, so an empty one comes between two that hold the screen,
  // and the share has to start all the same.
  const lists = [[screen], [], [screen]]
  const { share, subs } = await sharingEngine({ listCaptureSources: () => lists.shift() ?? [] })
  const start = share.startScreenShare({ ...inSubRoom, systemAudio: true })
  await pass(400)
  expect(await start).toMatchObject({ success: true, state: { phase: 'sharing' } })
  const [publisher] = subs()
  expect(publisher?.callsOf('enterRoom')).toEqual([
    [
      {
        sdkAppId: 1400,
        userId: 't_1001',
        userSig: 'room signature',
        roomId: 0,
        strRoomId: 'share-1',
        role: 20,
      },
      3,
    ],
  ])
  // This request does not ask for the system's sound, which the running share had, so the loopback
  // on the publisher is stopped.
  await share.updateScreenShare(screenRequest)
  // The name has to end in Loopback, which leaves out calls that merely contain the word.
  const sound = publisher?.calls.map(([name]) => name).filter((name) => /Loopback$/.test(name))
  expect(sound).toEqual(['startSystemAudioLoopback', 'stopSystemAudioLoopback'])
})

test('a publisher that stays in its room is there at once, but not in another', async () => {
  const { share, subRooms } = await sharingEngine()
  // The second round finds the publisher still in share-1 and enters no room. The third wants
  // share-2, so the old publisher is given up and another instance enters.
  for (const subRoomId of ['share-1', 'share-1', 'share-2']) {
    const start = share.startScreenShare({ ...inSubRoom, subRoomId })
    await pass(200)
    expect(await start).toMatchObject({ success: true })
    await share.stopScreenShare(true)
  }
  expect(subRooms()).toEqual([['share-1'], ['share-2']])
})

test.each<[string, (share: ScreenShare) => unknown]>([
  ['stopped', (share) => share.stopScreenShare()],
  ['given up with its room', (share) => share.releaseScreenShareSubRoom()],
])('nothing is left of a share that is %s', async (_case, end) => {
  // Leaving the room does nothing here, so the instance has to be destroyed without any answer to
  // it.
  const { share, subs } = await sharingEngine({ exitRoom: () => {} })
  share.startScreenShare(inSubRoom)
  await pass(100)
  end(share)
  // Read without awaiting `end`, since the phases change before either method first waits.
  expect(phases()).toEqual(['starting', 'sharing', 'stopping', 'idle'])
  await pass(5000)
  expect(subs()[0]?.callsOf('destroy')).toHaveLength(1)
})

test('a share that begins in the moment in which another is stopped is not touched', async () => {
  const { share, subs } = await sharingEngine()
  share.startScreenShare(inSubRoom)
  await pass(30)
  // The first start is ended here but fails a moment later, when the second is already the current
  // one. It therefore answers its own caller and shows no 'error' among the phases.
  share.stopScreenShare(true)
  const second = share.startScreenShare(inSubRoom)
  await pass(5000)
  expect(await second).toMatchObject({ success: true })
  expect(phases()).toEqual(['starting', 'stopping', 'idle', 'starting', 'sharing'])
  // keepSubRoom left the publisher in place, and the second start uses it again.
  expect(subs()).toHaveLength(1)
})

test.each<[string, object]>([
  ['main room', screenRequest],
  ['sub room', inSubRoom],
])('the late end of one capture in the %s does not end the next share', async (_room, request) => {
  const { share, made } = await sharingEngine()
  for (const _share of [1, 2]) {
    // Refused in the first round, when nothing is shared yet. In the second it ends the share of
    // the first.
    share.stopScreenShare(true)
    share.getScreenCaptureSources()
    share.startScreenShare({ ...screenRequest, ...request })
    await pass(2)
    // After 2 ms the new share is still starting, so the report is taken for that of an earlier
    // capture and ignored.
    for (const sdk of made) sdk.say('onScreenCaptureStopped')
    await pass(100)
  }
  expect(share.getScreenShareState()).toMatchObject({ phase: 'sharing', local: true })
})

test('a camera that was on before a share in a sub room goes off with it', async () => {
  const { share, main } = await sharingEngine()
  share.startCameraPublish()
  share.startScreenShare(inSubRoom)
  await pass(100)
  share.stopScreenShare(true)
  expect(share.getScreenShareState().localCameraActive).toBe(false)
  // The camera runs on the main instance, even though the screen is captured by the sub instance.
  expect(main.callsOf('stopLocalPreview')).toHaveLength(1)
})

test('a new share in the main room without sound silences the one that it replaces', async () => {
  const { share, engine, main } = await sharingEngine()
  await share.startScreenShare({ ...screenRequest, systemAudio: true })
  // No time passes between the two starts, so the first is replaced while it is still starting.
  // Its sound has to go off before the new settings count.
  await share.startScreenShare(screenRequest)
  expect(engine.screenShare.capturesSystemAudio).toBe(false)
  expect(main.callsOf('stopSystemAudioLoopback')).toHaveLength(1)
})

test('a share ends with the main room, also when the server closes that one', async () => {
  const { share, main, subs } = await sharingEngine()
  share.startScreenShare(inSubRoom)
  await pass(100)
  main.say('onExitRoom', { reason: 2 })
  // Checked at once: the share is over for the pages before its instance has been destroyed.
  expect(share.getScreenShareState().phase).toBe('idle')
  await pass(100)
  expect(subs()[0]?.callsOf('destroy')).toHaveLength(1)
})

// Each case stops the start at another stage: after 10 ms in the room, during the search through
// empty listings, and after a capture that reports nothing.
test.each<[string, number, Partial<SdkInstance>]>([
  ['while it enters its room', 10, {}],
  ['while it looks for the screen', 100, { listCaptureSources: () => [] }],
  ['while it waits for the first picture', 100, silent],
])('a share that is stopped %s never goes on air', async (_case, moment, own) => {
  const { share, subs } = await sharingEngine(own)
  const start = share.startScreenShare(inSubRoom)
  await pass(moment)
  expect(await share.stopScreenShare(true)).toMatchObject({ success: true })
  const answer = await start
  // A stop gives the waiting start the same reason as a timeout.
  expect(answer).toMatchObject({ success: false, error: '屏享子房间采集启动超时' })
  // The stop itself runs through to 'idle'. The rejected start is noticed after that, and since no
  // newer one has followed, it still shows its error.
  expect(phases()).toEqual(['starting', 'stopping', 'idle', 'error'])

  const next = share.startScreenShare(inSubRoom)
  await pass(20_000)
  await next
  const [first] = subs()
  const course = first?.calls.map(([name]) => name) ?? []
  expect(course.at(-1)).toBe('destroy')
  // A capture that was never started has index -1, so stopScreenCapture must have been called even
  // then.
  expect(course.lastIndexOf('stopScreenCapture')).toBeGreaterThan(
    course.lastIndexOf('startScreenCapture'),
  )
})

test.each<[string, (engine: Awaited<ReturnType<typeof sharingEngine>>) => void]>([
  ['its own room', ({ subs }) => subs()[0]?.say('onError', { errMsg: 'no net' })],
  ['the main room', ({ main }) => main.say('onError', { errMsg: 'no net' })],
])('an error of %s is what a start answers', async (_case, fail) => {
  const engine = await sharingEngine(silent)
  const start = engine.share.startScreenShare(inSubRoom)
  await pass(100)
  fail(engine)
  // The reason comes from the SDK's message and not from the timeout. The later check makes sure
  // that no timer writes over it.
  expect(await start).toMatchObject({ success: false, error: 'no net', state: { error: 'no net' } })
  await pass(20_000)
  expect(engine.share.getScreenShareState().error).toBe('no net')
})

test('whoever leaves the main room leaves a share behind that had not begun', async () => {
  const { engine, share, subs } = await sharingEngine(silent)
  const start = share.startScreenShare(inSubRoom)
  await pass(100)
  await settled(engine.exitRoom())
  expect(await start).toMatchObject({ success: false })
  // There is no 'stopping' here: the start fails with its own error, and leaving the room then
  // resets the state.
  expect(phases()).toEqual(['starting', 'error', 'idle'])
  expect(subs()[0]?.callsOf('destroy')).toHaveLength(1)
})

test('a share that follows a failed one at once outlives its slow end', async () => {
  const { share, subs } = await sharingEngine({ exitRoom: () => {} })
  // The viewer is the first sub instance, which is why the counts at the end begin with it.
  const watching = share.setScreenShareViewTarget({ subRoomId: 'share-9', trtcUserId: 't_9' })
  await pass(100)
  expect(await watching).toEqual({ success: true })

  const failed = share.startScreenShare({ ...inSubRoom, sourceId: '0:gone' })
  await pass(100)
  expect(await failed).toMatchObject({ success: false })
  // The failed publisher is still on its way out, as exitRoom does nothing, so this share gets an
  // instance of its own.
  const second = share.startScreenShare(inSubRoom)
  await pass(20)
  for (const sub of subs()) sub.say('onScreenCaptureStopped')
  await pass(4000)
  expect(share.getScreenShareState()).toMatchObject({ phase: 'sharing', local: true })
  expect(await second).toMatchObject({ success: true })
  const destroyed = subs().map((sub) => sub.callsOf('destroy').length)
  // The viewer and the new publisher live on, and the failed publisher alone was destroyed.
  expect(destroyed).toEqual([0, 1, 0])
})
