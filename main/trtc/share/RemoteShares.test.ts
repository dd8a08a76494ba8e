import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pass, phases, screenRequest, sharingEngine } from '../testing/sharingEngine'
import { room, settled, testEngine } from '../testing/testEngine'

vi.mock('../../ipc/broadcast')

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type Sdk = Awaited<ReturnType<typeof sharingEngine>>['main']

const announce = (sdk: Sdk, userId: string, available = 1) =>
  sdk.say('onUserSubStreamAvailable', { userId, available })

// The user is t_1001.
test.each([
  ['t_1', 't_1', ['starting', 'sharing', 'stopping', 'idle', 'sharing']],
  ['t_10', 't_10', ['starting', 'sharing', 'stopping', 'idle', 'sharing']],
  ['t_2', 't_1001', ['starting', 'sharing']],
  ['t_900', 't_1001', ['starting', 'sharing']],
])('of two shares, with %s, that of %s stays', async (other, owner, course) => {
  const { share, main } = await sharingEngine()
  await share.startScreenShare(screenRequest)
  await pass(50)
  announce(main, other)
  expect(share.getScreenShareState().ownerUserId).toBe(owner)
  expect(phases()).toEqual(course)
})

test('a share that was announced before the entry is shown after it, unless it ended', async () => {
  const { engine, sdk } = testEngine({
    enterRoom() {
      announce(sdk(), 't_2')
      announce(sdk(), 't_3')
      announce(sdk(), 't_3', 0)
      announce(sdk(), 't_4')
      setTimeout(() => sdk().say('onEnterRoom', { result: 1 }))
    },
  })
  await settled(engine.enterRoom(room))
  expect(engine.screenShare.getScreenShareState().ownerUserId).toBe('t_4')
  announce(sdk(), 't_4', 0)
  expect(engine.screenShare.getScreenShareState().phase).toBe('idle')
})

test('a share that was announced during a refused entry is not shown in the next room', async () => {
  const results = [-1, 1]
  const { engine, sdk } = testEngine({
    enterRoom() {
      const result = results.shift()
      if (result === -1) announce(sdk(), 't_2')
      setTimeout(() => sdk().say('onEnterRoom', { result }))
    },
  })
  await settled(engine.enterRoom(room))
  expect(await settled(engine.enterRoom(room))).toMatchObject({ ok: true })
  expect(engine.screenShare.getScreenShareState().phase).toBe('idle')
})

test('the end of another share leaves the user the sources to choose from', async () => {
  const { share, main } = await sharingEngine()
  announce(main, 't_2')
  announce(main, 't_2', 0)
  expect(await share.startScreenShare(screenRequest)).toMatchObject({ success: true })
})

test('nobody shares over a share that is shown', async () => {
  const { share, main } = await sharingEngine()
  announce(main, 't_9')
  expect(await share.startScreenShare(screenRequest)).toMatchObject({
    success: false,
    error: '当前房间已有成员正在共享屏幕',
    state: { phase: 'sharing', ownerUserId: 't_9' },
  })
})

test('where several may share, the next one is shown when the first one ends', async () => {
  const { share, main } = await sharingEngine()
  share.setScreenShareMode(true)
  for (const userId of ['t_2', 't_3', 't_4']) announce(main, userId)
  expect(share.getScreenShareState()).toMatchObject({
    ownerUserId: 't_2',
    remoteOwnerUserIds: ['t_2', 't_3', 't_4'],
  })
  main.say('onRemoteUserLeaveRoom', { userId: 't_2' })
  expect(share.getScreenShareState().ownerUserId).toBe('t_3')
  await share.startScreenShare(screenRequest)
  announce(main, 't_5')
  expect(share.getScreenShareState()).toMatchObject({
    ownerUserId: 't_1001',
    remoteOwnerUserIds: ['t_3', 't_4', 't_5'],
  })
  share.setScreenShareMode(false)
  expect(share.getScreenShareState().remoteOwnerUserIds).toEqual([])
})
