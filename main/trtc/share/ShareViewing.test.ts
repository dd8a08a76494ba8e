import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defaultPreferences } from '@/shared/settings/preferencesSchema'
import { pass, phases, screenRequest, sharingEngine } from '../testing/sharingEngine'
import { room, settled } from '../testing/testEngine'

vi.mock('../../ipc/broadcast')

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const shareOf = (trtcUserId: string, subRoomId = 'share-2') => ({ subRoomId, trtcUserId })

async function watching() {
  const engine = await sharingEngine()
  const answer = engine.share.setScreenShareViewTarget(shareOf('t_2'))
  await pass(50)
  expect(await answer).toEqual({ success: true })
  const [viewer] = engine.subs()
  const streams = (available: number) =>
    viewer?.say('onUserSubStreamAvailable', { userId: 't_2', available })
  return { ...engine, viewer, streams }
}

test('of changes that overtake each other the last one wins, and all are answered', async () => {
  const { share, subRooms } = await sharingEngine()
  const entering = share.setScreenShareViewTarget(shareOf('t_2', 'share-2'))
  await pass(5)
  const answers = [
    entering,
    share.setScreenShareViewTarget(shareOf('t_3', 'share-3')),
    share.setScreenShareViewTarget(null),
    share.setScreenShareViewTarget(shareOf('t_4', 'share-4')),
  ]
  await pass(500)
  expect(await Promise.all(answers)).toEqual(answers.map(() => ({ success: true })))
  expect(share.getScreenShareState()).toMatchObject({ phase: 'sharing', ownerUserId: 't_4' })
  expect(phases()).toEqual(['sharing'])
  expect(subRooms()).toEqual([['share-2', 'share-4']])
})

test('another sharer of the same room needs no entry, a repeated wish nothing at all', async () => {
  const { share, subRooms, viewer } = await watching()
  await share.setScreenShareViewTarget(shareOf('t_2'))
  expect(viewer?.callsOf('setRemoteAudioVolume')).toEqual([['t_2', 100]])
  share.setScreenShareAudioVolume('t_3', 37.6)
  await share.setScreenShareViewTarget(shareOf('t_3'))
  expect(subRooms()).toEqual([['share-2']])
  expect(viewer?.callsOf('setRemoteAudioVolume')).toContainEqual(['t_3', 38])
  expect(share.getScreenShareState().ownerUserId).toBe('t_3')
})

test('the room of a share is left when nobody is watched any more', async () => {
  const { share, viewer } = await watching()
  const stop = share.setScreenShareViewTarget(null)
  await pass(50)
  expect(await stop).toEqual({ success: true })
  expect(share.getScreenShareState().phase).toBe('idle')
  expect(viewer?.callsOf('exitRoom')).toHaveLength(1)
  expect(viewer?.callsOf('destroy')).toEqual([])
})

test('a watched share is heard through the speaker of the room, and not without it', async () => {
  const { engine, viewer } = await watching()
  const voiceSnapshot = { ...defaultPreferences.voice, speakerEnabled: false }
  await engine.audio.applyVoicePreferences({ skipDevices: true, voiceSnapshot })
  expect(viewer?.callsOf('muteAllRemoteAudio')).toEqual([[false], [true]])
  await engine.audio.setDevice({ kind: 'speaker', deviceId: '1-second' })
  const speakers = viewer?.callsOf('setCurrentDevice')
  expect(speakers).toEqual(['1-first', '1-second'].map((speaker) => [1, speaker]))
})

test('whose share was silenced is heard all the same in the next room, where he shares beside his voice', async () => {
  const { engine, share, sdk } = await sharingEngine()
  share.setScreenShareAudioVolume('t_2', 0)
  await settled(engine.exitRoom())
  await settled(engine.enterRoom(room))
  sdk().say('onUserSubStreamAvailable', { userId: 't_2', available: 1 })
  expect(sdk().callsOf('setRemoteAudioVolume')).toEqual([])
})

test('the next user hears at full volume whom this one has silenced', async () => {
  const { engine, share, subs } = await watching()
  share.setScreenShareAudioVolume('t_2', 0)
  await settled(engine.logout())
  await settled(engine.enterRoom(room))
  share.setScreenShareViewTarget(shareOf('t_2'))
  await pass(50)
  expect(subs().at(-1)?.callsOf('setRemoteAudioVolume')).toEqual([['t_2', 100]])
})

type Watching = Awaited<ReturnType<typeof watching>>

function refuseNextRoom({ share, viewer }: Watching) {
  share.setScreenShareViewTarget(shareOf('t_3', 'share-3'))
  // The room before is left first.
  setTimeout(() => viewer?.say('onEnterRoom', { result: -1 }), 25)
}

test.each<[string, (engine: Watching) => unknown]>([
  ['is removed', ({ viewer }) => viewer?.say('onExitRoom', { reason: 2 })],
  ['leaves the main room', ({ engine }) => engine.exitRoom()],
  ['may not enter the next room', refuseNextRoom],
  [
    'stops while he may not enter the next room',
    (engine) => {
      refuseNextRoom(engine)
      engine.share.setScreenShareViewTarget(null)
    },
  ],
])('the record shows nobody to a user who %s', async (_case, end) => {
  const engine = await watching()
  end(engine)
  await pass(10_000)
  expect(engine.share.getScreenShareState()).toMatchObject({ phase: 'idle', ownerUserId: null })
})

test('a view outlives a short gap of its share, not a long one', async () => {
  const { share, streams } = await watching()
  streams(0)
  await pass(2900)
  streams(1)
  await pass(5000)
  expect(share.getScreenShareState().ownerUserId).toBe('t_2')
  streams(0)
  await pass(3100)
  expect(share.getScreenShareState()).toMatchObject({ phase: 'idle', ownerUserId: null })
})

test('whoever stopped his own share, but stays in its room, watches like everybody', async () => {
  const { share, subs } = await sharingEngine()
  const start = share.startScreenShare({ ...screenRequest, subRoomId: 'share-1' })
  await pass(100)
  await start
  await share.stopScreenShare(true)
  share.setScreenShareViewTarget(shareOf('t_2'))
  await pass(50)
  expect(share.getScreenShareState()).toMatchObject({ phase: 'sharing', ownerUserId: 't_2' })
  subs()[1]?.say('onUserSubStreamAvailable', { userId: 't_2', available: 0 })
  await pass(3100)
  expect(share.getScreenShareState().phase).toBe('idle')
})

test('while the user shares, the record stays with his own share', async () => {
  const { share, streams, viewer } = await watching()
  const start = share.startScreenShare({ ...screenRequest, subRoomId: 'share-1' })
  await pass(100)
  await start
  const own = { phase: 'sharing', ownerUserId: 't_1001', local: true }
  streams(0)
  await pass(3100)
  expect(viewer?.callsOf('exitRoom')).toEqual([])
  viewer?.say('onRemoteUserLeaveRoom', { userId: 't_2' })
  await pass(3100)
  expect(viewer?.callsOf('exitRoom')).toHaveLength(1)
  expect(share.getScreenShareState()).toMatchObject(own)
  share.setScreenShareViewTarget(shareOf('t_3'))
  await pass(50)
  expect(share.getScreenShareState()).toMatchObject(own)
})

test.each<[string, (engine: Watching) => unknown]>([
  ['stopped', ({ share }) => share.stopScreenShare()],
  ['closed with its room', ({ share }) => share.releaseScreenShareSubRoom()],
  ['closed by its window', ({ subs }) => subs()[1]?.say('onScreenCaptureStopped')],
  ['ended by the server', ({ subs }) => subs()[1]?.say('onExitRoom', { reason: 2 })],
  ['broken off', ({ main }) => main.say('onError', { errMsg: 'no net' })],
])('whoever watches goes on when his own share is %s', async (how, end) => {
  const engine = await watching()
  const { share, viewer } = engine
  share.startScreenShare({ ...screenRequest, subRoomId: 'share-1' })
  await pass(how === 'broken off' ? 1 : 100)
  end(engine)
  await pass(5000)
  expect(share.getScreenShareState()).toMatchObject({ phase: 'sharing', ownerUserId: 't_2' })
  expect(viewer?.callsOf('exitRoom')).toEqual([])
})

test('a late answer to an exit does not end the watch in the next room', async () => {
  const { share, viewer, subs } = await watching()
  vi.spyOn(viewer?.instance ?? {}, 'exitRoom').mockImplementation(() => {
    setTimeout(() => viewer?.say('onExitRoom'), 3000)
  })
  share.setScreenShareViewTarget(shareOf('t_3', 'share-3'))
  await pass(6000)
  expect(share.getScreenShareState()).toMatchObject({ phase: 'sharing', ownerUserId: 't_3' })
  expect(subs().map((sub) => sub.callsOf('destroy').length)).toEqual([1, 0])
})

test('leaving the main room ends what is being entered', async () => {
  const { engine, share, subs } = await sharingEngine()
  const first = share.setScreenShareViewTarget(shareOf('t_2'))
  await pass(5)
  const second = share.setScreenShareViewTarget(shareOf('t_3', 'share-3'))
  engine.exitRoom()
  await pass(10_000)
  const error = '进入屏享子房间失败'
  expect(await Promise.all([first, second])).toEqual([
    { success: false, error },
    { success: false, error },
  ])
  expect(share.getScreenShareState().phase).toBe('idle')
  expect(subs()[0]?.callsOf('destroy')).toHaveLength(1)
})
