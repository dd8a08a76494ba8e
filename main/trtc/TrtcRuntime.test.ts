import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { TrtcRole } from '@/shared/ipc/TrtcIpc'
import { idleTrtcState } from '@/shared/trtc/idleState'
import { events, pushes, room, settled, testEngine, user } from './testing/testEngine'

vi.mock('../ipc/broadcast')

const cancelled = 'TRTC 操作已取消'

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
})
afterEach(() => vi.useRealTimers())

test('a user enters a room, talks, changes rooms and logs out', async () => {
  const { engine, made, sdk } = testEngine()
  expect(engine.init(user)).toMatchObject({ phase: 'initialized', userId: 't_1001' })
  expect(await settled(engine.enterRoom(room))).toMatchObject({
    ok: true,
    state: { phase: 'inRoom', inRoom: true, room: { roomId: null, strRoomId: 'room-1' } },
  })
  expect(await settled(engine.switchRole(TrtcRole.ANCHOR))).toEqual({ success: true })
  expect(engine.getState().room?.role).toBe(TrtcRole.ANCHOR)
  expect(await engine.switchRole(TrtcRole.ANCHOR)).toEqual({ success: true })
  expect(sdk().callsOf('switchRole')).toHaveLength(1)

  const next = await settled(engine.enterRoom({ ...room, strRoomId: 'room-2', isDev: true }))
  expect(next.state.room).toMatchObject({ strRoomId: 'room-2', role: null })
  expect(engine.isDev).toBe(true)
  expect(events()).toEqual(['roomConnected', 'roomDisconnected', 'roomConnected'])
  expect(made).toHaveLength(2)

  expect(await settled(engine.logout())).toEqual(idleTrtcState)
  expect(made).toHaveLength(2)
  expect(await settled(engine.switchRole(TrtcRole.ANCHOR))).toMatchObject({ success: false })
})

test('entering the same room again answers at once, and silences the user', async () => {
  const { engine, sdk } = testEngine()
  await settled(engine.enterRoom(room))
  await engine.audio.applyVoicePreferences({ publishingAllowed: true })
  expect(await engine.enterRoom({ ...room, role: TrtcRole.ANCHOR })).toMatchObject({ ok: true })
  expect(sdk().callsOf('enterRoom')).toHaveLength(1)
  expect(engine.audio.publishingAllowed).toBe(false)
})

test.each<[string, [name: string, record: Record<string, unknown>] | undefined, string, string]>([
  ['refused', ['onEnterRoom', { result: -3301 }], 'TRTC 进房失败: -3301', 'error'],
  ['broken', ['onError', { errCode: 5, errMsg: 'no net' }], 'no net', 'error'],
  ['never answered', undefined, 'TRTC 进房超时', 'enterRoomTimeout'],
])('an entry that is %s leaves no room behind', async (_case, answer, error, event) => {
  const enterRoom = vi.fn()
  const { engine, sdk } = testEngine({ enterRoom })
  engine.init(user)
  const entry = engine.enterRoom(room)
  await vi.advanceTimersByTimeAsync(0)
  if (answer) sdk().say(...answer)
  expect(await settled(entry)).toMatchObject({
    ok: false,
    error,
    state: { phase: 'failed', inRoom: false, room: null, lastError: error },
  })
  expect(events()).toContain(event)

  enterRoom.mockImplementation(() => sdk().say('onEnterRoom', { result: 20 }))
  expect(await settled(engine.enterRoom(room))).toMatchObject({ ok: true })
})

test('the late answer to a failed entry does not disturb the next one', async () => {
  const { engine, sdk } = testEngine({ enterRoom: () => {}, exitRoom: () => {} })
  const first = engine.enterRoom(room)
  await vi.advanceTimersByTimeAsync(0)
  sdk().say('onError', { errCode: 5 })
  expect(await first).toMatchObject({ ok: false })

  const second = engine.enterRoom(room)
  await vi.advanceTimersByTimeAsync(0)
  sdk().say('onExitRoom')
  sdk().say('onEnterRoom', { result: 20 })
  expect(await second).toMatchObject({ ok: true, state: { phase: 'inRoom' } })
  expect(pushes('trtc:event').at(-2)).toMatchObject({ data: { expected: true } })
})

test('an entry that succeeds after it was given up is left at once', async () => {
  const { engine, sdk } = testEngine({ enterRoom: () => {} })
  await settled(engine.enterRoom(room))
  sdk().say('onEnterRoom', { result: 20 })
  expect(sdk().callsOf('exitRoom')).toHaveLength(1)
  expect(engine.getState().phase).toBe('failed')
})

test('an entry that is answered twice stays one', async () => {
  const { engine, sdk } = testEngine()
  await settled(engine.enterRoom(room))
  sdk().say('onEnterRoom', { result: 20 })
  await vi.advanceTimersByTimeAsync(100)
  expect(engine.getState().phase).toBe('inRoom')
})

test.each([
  'setAudioCaptureVolume',
  'stopLocalAudio',
  'exitRoom',
  'setTRTCCloudCallback',
  'destroy',
] as const)('a room is left although %s fails', async (operation) => {
  let fail = () => {}
  const { engine, made } = testEngine({ [operation]: () => fail() })
  await settled(engine.enterRoom(room))
  await engine.audio.applyVoicePreferences({ publishingAllowed: true, pttHolding: true })
  fail = () => {
    fail = () => {}
    throw new Error('broken')
  }
  expect(await settled(engine.exitRoom())).toMatchObject({ ok: true, state: { room: null } })
  expect(made[0]?.callsOf('exitRoom')).toHaveLength(1)
  expect(made).toHaveLength(2)
})

// Whatever the SDK still owes, whoever ends it: the caller is answered, and the next entry works.
const silentSdk = { exitRoom: () => {}, switchRole: () => {} }
type Engine = ReturnType<typeof testEngine>['engine']

test.each<[string, (engine: Engine) => void, string]>([
  ['time', () => {}, 'TRTC 角色切换超时'],
  ['an exit', (engine) => engine.exitRoom(), 'TRTC 房间正在退出'],
  ['a logout', (engine) => engine.logout(), 'TRTC 房间正在退出'],
  ['another user', (engine) => engine.init({ ...user, userId: 't_1002' }), cancelled],
])('a role switch without an answer is ended by %s', async (_case, end, error) => {
  const { engine } = testEngine(silentSdk)
  await settled(engine.enterRoom(room))
  const switched = engine.switchRole(TrtcRole.ANCHOR)
  await vi.advanceTimersByTimeAsync(0)
  end(engine)
  expect(await settled(switched)).toEqual({ success: false, error })
  expect(await settled(engine.enterRoom(room))).toMatchObject({ ok: true })
})

test('a role switch that the SDK may still carry out can be taken back', async () => {
  const { engine, sdk } = testEngine(silentSdk)
  await settled(engine.enterRoom({ ...room, role: TrtcRole.AUDIENCE }))
  await settled(engine.switchRole(TrtcRole.ANCHOR))
  await settled(engine.switchRole(TrtcRole.AUDIENCE))
  expect(sdk().callsOf('switchRole')).toEqual([
    [TrtcRole.ANCHOR, ''],
    [TrtcRole.AUDIENCE, ''],
  ])
})

test('another user ends an entry and an exit that are under way', async () => {
  const { engine, made } = testEngine(silentSdk)
  const entry = engine.enterRoom(room)
  await vi.advanceTimersByTimeAsync(0)
  engine.init({ ...user, userId: 't_1002' })
  expect(await settled(entry)).toMatchObject({ ok: false, error: cancelled })
  expect(engine.getState()).toMatchObject({ phase: 'initialized', userId: 't_1002' })

  await settled(engine.enterRoom({ ...room, userId: 't_1002' }))
  const exit = engine.exitRoom()
  await vi.advanceTimersByTimeAsync(0)
  engine.init({ ...user, userId: 't_1003' })
  const instances = made.length
  await settled(exit)
  expect(engine.getState().userId).toBe('t_1003')
  expect(made).toHaveLength(instances)
})

test('an exit without an answer costs three seconds, and nothing late reaches the next room', async () => {
  const { engine, made, sdk } = testEngine({ exitRoom: () => {} })
  await settled(engine.enterRoom(room))
  const old = sdk()
  const exit = engine.exitRoom()
  await vi.advanceTimersByTimeAsync(3000)
  expect(await exit).toMatchObject({ ok: true, state: { phase: 'initialized', room: null } })
  expect(old.callsOf('destroy')).toHaveLength(1)
  expect(made).toHaveLength(2)

  await settled(engine.enterRoom(room))
  const before = events().length
  old.say('onExitRoom', { reason: 1 })
  old.say('onUserAudioAvailable', { userId: 't_9', available: 1 })
  expect(engine.getState().inRoom).toBe(true)
  expect(events()).toHaveLength(before)
  expect(engine.audio.remote.getRemoteAudioAvailable().userIds).toEqual([])
})

test('the server removes a user from the room', async () => {
  const { engine, sdk } = testEngine()
  await settled(engine.enterRoom(room))
  sdk().say('onExitRoom', { reason: 2 })
  expect(pushes('trtc:event').at(-1)).toMatchObject({
    type: 'roomDisconnected',
    data: { reason: 2, expected: false, state: { phase: 'initialized', room: null } },
  })
})

test('whoever was silenced is heard again after a room that was lost', async () => {
  const { engine, sdk } = testEngine()
  await settled(engine.enterRoom(room))
  engine.audio.remote.muteRemoteAudio('t_9', true)
  engine.audio.remote.setRemoteAudioVolume('t_9', 0)
  sdk().say('onExitRoom', { reason: 2 })
  await settled(engine.exitRoom())
  await settled(engine.enterRoom(room))
  sdk().say('onUserAudioAvailable', { userId: 't_9', available: 1 })
  expect(sdk().callsOf('muteRemoteAudio').at(-1)).toEqual(['t_9', false])
  expect(sdk().callsOf('setRemoteAudioVolume').at(-1)).toEqual(['t_9', 100])
})

test('a lost connection may come back for fifteen seconds, then the room is left', async () => {
  const { engine, sdk } = testEngine()
  await settled(engine.enterRoom(room))
  sdk().say('onConnectionLost')
  await vi.advanceTimersByTimeAsync(14_000)
  sdk().say('onConnectionRecovery')
  await vi.advanceTimersByTimeAsync(20_000)
  expect(events().slice(1)).toEqual(['connectionLost', 'connectionRecovered'])

  sdk().say('onConnectionLost')
  await vi.advanceTimersByTimeAsync(20_000)
  expect(events().slice(4)).toEqual(['connectionLostTimeout', 'roomDisconnected'])
  expect(engine.getState()).toMatchObject({ phase: 'initialized', inRoom: false })
})

test('a connection that is given up does not end the next room', async () => {
  const { engine, sdk } = testEngine()
  await settled(engine.enterRoom(room))
  sdk().say('onConnectionLost')
  await vi.advanceTimersByTimeAsync(14_900)
  engine.enqueue(() => new Promise((resolve) => setTimeout(resolve, 500)))
  const next = engine.enterRoom({ ...room, strRoomId: 'room-2' })
  expect(await settled(next)).toMatchObject({ ok: true })
  expect(engine.getState()).toMatchObject({ inRoom: true, room: { strRoomId: 'room-2' } })
})

test('the network is told in whichever words the SDK has for it', async () => {
  const { engine, sdk } = testEngine()
  await settled(engine.enterRoom(room))
  sdk().say('onNetworkQuality', { localQuality: { quality: 2 } })
  sdk().say('onStatistics', { statistics: { rtt: -1, gateway_rtt: 31.6 } })
  sdk().say('onStatistics', {})
  expect(pushes('trtc:on-network-quality')).toEqual([{ quality: 2 }, { rtt: 32 }])
})
