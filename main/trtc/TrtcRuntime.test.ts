import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { TrtcCloud } from 'trtc-sdk'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { TrtcRole, TrtcScene } from '@/shared/ipc/TrtcIpc'
import { defaultPreferences, type VoicePreferences } from '@/shared/settings/preferencesSchema'
import { broadcast } from '../ipc/broadcast'
import { userDataStore } from '../store/UserDataStore'
import { TrtcRuntime } from './TrtcRuntime'

vi.mock('../ipc/broadcast')
vi.mock('electron', () => {
  const folder = mkdtempSync(join(tmpdir(), 'trtc-'))
  return { app: { isPackaged: true, getPath: (name: string) => join(folder, name) } }
})

const user = { sdkAppId: 1400, userId: 't_1001', userSig: 'signature' }
const room = { ...user, strRoomId: 'room-1', scene: TrtcScene.VOICE_CHAT_ROOM }

const pushes = (channel: string) =>
  vi
    .mocked(broadcast)
    .mock.calls.filter(([{ name }]) => name === channel)
    .map(([, payload]) => payload)
const events = () =>
  pushes('trtc:event').map((event) => (event as unknown as { type: string }).type)

/** Time passes until the engine has answered. */
async function settled<Answer>(answer: Promise<Answer>): Promise<Answer> {
  await vi.advanceTimersByTimeAsync(20_000)
  return answer
}

let cloud: TrtcCloud
let engine: TrtcRuntime

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  engine = new TrtcRuntime(() => {
    cloud = new TrtcCloud()
    return cloud
  })
})
afterEach(() => vi.useRealTimers())

test('a user enters a room, talks, changes rooms and logs out', async () => {
  expect(engine.init(user)).toMatchObject({ phase: 'initialized', userId: 't_1001' })
  expect(await settled(engine.enterRoom(room))).toMatchObject({
    ok: true,
    state: { phase: 'inRoom', inRoom: true, room: { roomId: null, strRoomId: 'room-1' } },
  })
  expect(await settled(engine.switchRole(TrtcRole.ANCHOR))).toEqual({ success: true })
  expect(engine.getState().room?.role).toBe(TrtcRole.ANCHOR)

  const next = await settled(engine.enterRoom({ ...room, strRoomId: 'room-2' }))
  expect(next.state.room).toMatchObject({ strRoomId: 'room-2', role: null })
  expect(events()).toEqual(['roomConnected', 'roomDisconnected', 'roomConnected'])

  expect(await settled(engine.logout())).toEqual(new TrtcRuntime().getState())
  expect(await settled(engine.switchRole(TrtcRole.ANCHOR))).toEqual({
    success: false,
    error: '当前未进入 TRTC 房间',
  })
})

test('entering the same room again answers at once', async () => {
  await settled(engine.enterRoom(room))
  const enterRoom = vi.spyOn(cloud, 'enterRoom')
  expect(await engine.enterRoom({ ...room, role: TrtcRole.ANCHOR })).toMatchObject({ ok: true })
  expect(enterRoom).not.toHaveBeenCalled()
})

test.each<[string, (() => void) | undefined, string, string]>([
  [
    'refused',
    () => cloud.answer('onEnterRoom', { result: -3301 }),
    'TRTC 进房失败: -3301',
    'error',
  ],
  ['broken', () => cloud.answer('onError', { errCode: 5, errMsg: 'no net' }), 'no net', 'error'],
  ['never answered', undefined, 'TRTC 进房超时', 'enterRoomTimeout'],
])('an entry that is %s leaves no room behind', async (_case, answer, error, event) => {
  engine.init(user)
  vi.spyOn(cloud, 'enterRoom').mockImplementationOnce(() => answer?.())
  expect(await settled(engine.enterRoom(room))).toMatchObject({
    ok: false,
    error,
    state: { phase: 'failed', inRoom: false, room: null, lastError: error },
  })
  expect(events().at(-1)).toBe(event)
  expect(await settled(engine.enterRoom(room))).toMatchObject({ ok: true })
})

test('another user ends an entry and an exit that are under way', async () => {
  const entry = engine.enterRoom(room)
  await vi.advanceTimersByTimeAsync(0)
  engine.init({ ...user, userId: 't_1002' })
  expect(await settled(entry)).toMatchObject({ ok: false, error: 'TRTC 操作已取消' })
  expect(engine.getState()).toMatchObject({ phase: 'initialized', userId: 't_1002' })

  await settled(engine.enterRoom(room))
  const exit = engine.exitRoom()
  await vi.advanceTimersByTimeAsync(0)
  engine.init({ ...user, userId: 't_1003' })
  const destroy = vi.spyOn(cloud, 'destroy')
  await settled(exit)
  expect(engine.getState().userId).toBe('t_1003')
  expect(destroy).not.toHaveBeenCalled()
})

const voice = (change: Partial<VoicePreferences>) => ({
  voiceSnapshot: { ...defaultPreferences.voice, inputVolume: 70, ...change },
})

test.each<[string, Partial<VoicePreferences>, object, number]>([
  ['on air when talking freely', { inputMode: 'free' }, { publishingAllowed: true }, 70],
  ['silent until publishing is allowed', { inputMode: 'free' }, {}, 0],
  [
    'silent with the microphone off',
    { inputMode: 'free', micEnabled: false },
    { publishingAllowed: true },
    0,
  ],
  ['silent without the key', {}, { publishingAllowed: true }, 0],
  ['on air with the key held', {}, { publishingAllowed: true, pttHolding: true }, 70],
])('a voice is %s', async (_case, change, flags, volume) => {
  await settled(engine.enterRoom(room))
  const setCapture = vi.spyOn(cloud, 'setAudioCaptureVolume')
  engine.audio.applyVoicePreferences({ ...voice(change), ...flags })
  expect(setCapture).toHaveBeenLastCalledWith(volume)
  engine.audio.setPttHolding({ holding: false, ...voice(change) })
  await settled(engine.exitRoom())
  expect(setCapture).toHaveBeenLastCalledWith(0)
})

test('a device that is gone falls back to the default, one that refuses says why', async () => {
  userDataStore.setActiveUser('1001')
  userDataStore.patchPreferences({ voice: { inputDeviceId: 'gone' } })
  expect(await engine.audio.setDevice({ kind: 'mic', deviceId: 'gone' })).toEqual({
    success: false,
    error: '设备不存在，已恢复为系统默认',
  })
  expect(userDataStore.getPreferences().voice.inputDeviceId).toBe('')
  expect(pushes('preferences:changed')).toHaveLength(1)

  const [, busy] = engine.audio.getDevices().speakers
  expect(await engine.audio.setDevice({ kind: 'speaker', deviceId: busy?.deviceId ?? '' })).toEqual(
    { success: false, error: '设备正被其他程序占用' },
  )
})

test('a microphone test sends levels until it ends', async () => {
  vi.setSystemTime(0) // The stand-in's microphone swings with the clock: two readings could be equal.
  expect(engine.audio.startMicTest()).toEqual({ success: true })
  await vi.advanceTimersByTimeAsync(900)
  const levels = pushes('trtc:on-audio-level').map((level) => JSON.stringify(level))
  expect(new Set(levels).size).toBe(3)
  engine.audio.stopMicTest()
  await vi.advanceTimersByTimeAsync(900)
  expect(pushes('trtc:on-audio-level').slice(3)).toEqual([{ inputLevel: 0, outputLevel: 0 }])
})

test('a room is recorded into a file until it is left', async () => {
  vi.useRealTimers()
  const { recording } = engine
  expect(await recording.start()).toEqual({ success: false, error: '请先进入语音频道' })
  expect(await recording.stop()).toEqual({ success: true })

  await engine.enterRoom(room)
  const { filePath = '' } = await recording.start()
  expect(filePath).toMatch(/lumor-voice-\d{8}-\d{6}\.aac$/)
  expect(await recording.start()).toEqual({ success: false, error: '当前已在录音中', filePath })
  await engine.exitRoom()
  expect(recording.getStatus()).toEqual({ recording: false, filePath })
  expect(pushes('voice-record:on-status')).toMatchObject([
    { recording: true },
    { recording: false },
  ])
  expect(readFileSync(filePath).length).toBeGreaterThan(0)
})

test('a recording that can not start says why and keeps saying it', async () => {
  vi.useRealTimers()
  await engine.enterRoom(room)
  const file = join(mkdtempSync(join(tmpdir(), 'trtc-')), 'file')
  writeFileSync(file, '')
  userDataStore.patchToolbox({ voiceRecordDir: join(file, 'folder') })
  const noFolder = '录音目录不可写，请在设置-工具箱中更换目录'
  expect(await engine.recording.start()).toEqual({ success: false, error: noFolder })
  expect(engine.recording.getStatus()).toEqual({ recording: false, error: noFolder })

  userDataStore.patchToolbox({ voiceRecordDir: '' })
  vi.spyOn(cloud, 'startAudioRecording').mockReturnValueOnce(-7)
  expect(await engine.recording.start()).toMatchObject({ error: '录音启动失败（错误码 -7）' })
  expect(await engine.recording.start()).toMatchObject({ success: true })
  expect(engine.recording.getStatus().error).toBeUndefined()
  await engine.logout()
})
