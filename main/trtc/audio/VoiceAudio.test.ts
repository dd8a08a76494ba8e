import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defaultPreferences, type VoicePreferences } from '@/shared/settings/preferencesSchema'
import { userDataStore } from '../../store/UserDataStore'
import type { SdkInstance } from '../sdk/contract'
import { pushes, room, settled, testEngine, user } from '../testing/testEngine'

vi.mock('../../ipc/broadcast')

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
})
afterEach(() => vi.useRealTimers())

const voice = (change: Partial<VoicePreferences> = {}) => ({
  voiceSnapshot: {
    ...defaultPreferences.voice,
    inputMode: 'free' as const,
    inputVolume: 70,
    ...change,
  },
})

/** The last word to the SDK on each of these. */
const lastSaid = (sdk: ReturnType<ReturnType<typeof testEngine>['sdk']>) => {
  const last = (operation: keyof SdkInstance) => sdk.callsOf(operation).at(-1)?.[0]
  const loopback = sdk.calls.findLast(([name]) => /SystemAudioLoopback$/.test(name))?.[0]
  return {
    capture: last('setAudioCaptureVolume'),
    audioMuted: last('muteLocalAudio'),
    microphoneMuted: last('setCurrentMicDeviceMute'),
    loopback: loopback === 'startSystemAudioLoopback',
  }
}

const silent = { capture: 0, audioMuted: true, microphoneMuted: true, loopback: false }
const onAir = { capture: 70, audioMuted: false, microphoneMuted: false, loopback: false }
const onlySystemSound = { capture: 0, audioMuted: false, microphoneMuted: true, loopback: true }

test.each<[string, Partial<VoicePreferences>, object, object]>([
  ['on air when talking freely', {}, { publishingAllowed: true }, onAir],
  ['silent until publishing is allowed', {}, {}, silent],
  ['silent with the microphone off', { micEnabled: false }, { publishingAllowed: true }, silent],
  ['silent without the key', { inputMode: 'pushToTalk' }, { publishingAllowed: true }, silent],
  [
    'on air with the key held',
    { inputMode: 'pushToTalk' },
    { publishingAllowed: true, pttHolding: true },
    onAir,
  ],
  [
    "replaced by the system's sound",
    { micEnabled: false, systemLoopback: true },
    { publishingAllowed: true },
    onlySystemSound,
  ],
])('a voice is %s', async (_case, change, flags, expected) => {
  const { engine, sdk } = testEngine()
  await engine.audio.applyVoicePreferences({ ...voice(change), publishingAllowed: true })
  expect(lastSaid(sdk())).toEqual(silent)

  await settled(engine.enterRoom(room))
  await engine.audio.applyVoicePreferences({ ...voice(change), ...flags })
  expect(lastSaid(sdk())).toEqual(expected)
  const inRoom = sdk()
  await settled(engine.exitRoom())
  expect(lastSaid(inRoom)).toEqual(silent)
})

test('a microphone that is switched off while devices are chosen stays off', async () => {
  let finish = () => {}
  const { engine, sdk } = testEngine({
    setCurrentDevice: () => new Promise<void>((resolve) => (finish = resolve)),
  })
  await settled(engine.enterRoom(room))
  const slow = engine.audio.applyVoicePreferences({ ...voice(), publishingAllowed: true })
  await engine.audio.applyVoicePreferences({ ...voice({ micEnabled: false }), skipDevices: true })
  finish()
  await vi.advanceTimersByTimeAsync(0)
  finish()
  expect(await slow).toEqual({ success: true })
  expect(lastSaid(sdk())).toEqual(silent)
})

test('what is applied again is what the user wants by now, not what is stored so far', async () => {
  userDataStore.setActiveUser('1001')
  userDataStore.patchPreferences({ voice: { inputMode: 'free' } })
  const { engine, sdk } = testEngine()
  await settled(engine.enterRoom(room))
  await engine.audio.applyVoicePreferences({ ...voice(), publishingAllowed: true })
  engine.audio.setVolumes({ inputVolume: 30 })
  engine.audio.reapply()
  expect(lastSaid(sdk())).toEqual({ ...onAir, capture: 30 })
  await engine.audio.applyVoicePreferences({ ...voice({ micEnabled: false }), skipDevices: true })
  engine.audio.reapply()
  expect(lastSaid(sdk())).toEqual(silent)
})

test('a room that is being left stays silent, and its instance is left alone afterwards', async () => {
  let finish = () => {}
  const { engine, sdk } = testEngine({
    exitRoom: () => {},
    setCurrentDevice: () => new Promise<void>((resolve) => (finish = resolve)),
  })
  await settled(engine.enterRoom(room))
  const old = sdk()
  engine.audio.applyVoicePreferences({ ...voice(), publishingAllowed: true })
  const switched = finish
  engine.exitRoom()
  await vi.advanceTimersByTimeAsync(0)
  await engine.audio.applyVoicePreferences({ ...voice(), skipDevices: true })
  expect(old.callsOf('muteAllRemoteAudio')).toEqual([[true]])

  await vi.advanceTimersByTimeAsync(3000)
  switched()
  await vi.advanceTimersByTimeAsync(0)
  expect(old.calls.at(-1)).toEqual(['destroy'])
})

test('whoever leaves is silent at once, whatever has to end before', async () => {
  const { engine, sdk } = testEngine()
  await settled(engine.enterRoom(room))
  await engine.audio.applyVoicePreferences({ ...voice(), publishingAllowed: true })
  engine.enqueue(() => new Promise(() => {}))
  engine.exitRoom()
  expect(lastSaid(sdk()).audioMuted).toBe(true)
})

test('a microphone test that is stopped while its device is switched never starts', async () => {
  let finish = () => {}
  const { engine, sdk } = testEngine({
    setCurrentDevice: () => new Promise<void>((resolve) => (finish = resolve)),
  })
  const start = engine.audio.startMicTest()
  await engine.audio.stopMicTest()
  finish()
  expect(await start).toEqual({ success: true })
  expect(sdk().callsOf('startMicDeviceTest')).toEqual([])
})

test("a developer's best sound starts the audio anew, and again when it is switched off", async () => {
  const { engine, sdk } = testEngine()
  await settled(engine.enterRoom({ ...room, isDev: true }))
  const allowed = { publishingAllowed: true }
  await engine.audio.applyVoicePreferences({ ...voice({ hqModeEnabled: true }), ...allowed })
  await engine.audio.applyVoicePreferences(voice({ hqModeEnabled: true }))
  await engine.audio.applyVoicePreferences(voice({ audioQuality: 'speech' }))
  expect(sdk().callsOf('startLocalAudio')).toEqual([[3], [1]])
  expect(sdk().callsOf('stopLocalAudio')).toHaveLength(1)
  const scenes = sdk()
    .callsOf('callExperimentalAPI')
    .map(([request]) => String(request))
  expect(scenes.map((request) => JSON.parse(request).params.audioScene)).toEqual([18, 8])
})

test('an unchanged setting is sent once, and again to a new instance', async () => {
  const { engine, made, sdk } = testEngine()
  await settled(engine.enterRoom(room))
  await engine.audio.applyVoicePreferences(voice())
  await engine.audio.applyVoicePreferences(voice())
  expect(sdk().callsOf('setAudioPlayoutVolume')).toEqual([[100]])
  expect(sdk().callsOf('setCurrentDevice')).toEqual([
    [0, '0-first'],
    [1, '1-first'],
  ])
  await settled(engine.exitRoom())
  expect(made[1]?.callsOf('setCurrentDevice')).toHaveLength(2)
})

test('a device that is gone falls back to the default, one that refuses says why', async () => {
  userDataStore.setActiveUser('1001')
  userDataStore.patchPreferences({ voice: { inputDeviceId: 'gone' } })
  const { engine } = testEngine({
    setCurrentDevice: (_type, deviceId) => {
      if (deviceId === '1-second') throw new Error('busy')
    },
  })
  expect(await engine.audio.setDevice({ kind: 'mic', deviceId: 'gone' })).toEqual({
    success: false,
    error: '设备不存在，已恢复为系统默认',
  })
  expect(userDataStore.getPreferences().voice.inputDeviceId).toBe('')
  expect(pushes('preferences:changed')).toHaveLength(1)
  expect(await engine.audio.setDevice({ kind: 'speaker', deviceId: '1-second' })).toEqual({
    success: false,
    error: 'busy',
  })
})

const missing = { getDevicesList: undefined, getDeviceManager: undefined }
const counted = { getCount: () => 2, getDevice: (index: number) => ({ id: () => index || '' }) }

test.each<[string, Partial<SdkInstance>, object[]]>([
  ['a list', { getDevicesList: () => [{ device_id: 7, name: ' USB ' }] }, [['7', 'USB']]],
  ['a collection', { getDevicesList: () => counted }, [['1', '设备 2']]],
  [
    'the device manager',
    { ...missing, getDeviceManager: () => ({ getDevicesList: () => [{ id: 'a' }] }) },
    [['a', '设备 1']],
  ],
  [
    'a call for each kind',
    { ...missing, getMicDevicesList: () => [{ id: 'b' }] },
    [['b', '设备 1']],
  ],
  ['nothing', missing, []],
])('microphones are read from %s', (_case, own, expected) => {
  const { microphones } = testEngine(own).engine.audio.devices.getDevices()
  expect(microphones.map(({ deviceId, deviceName }) => [deviceId, deviceName])).toEqual(expected)
})

test("the engine follows the system's speaker until the user has chosen one", async () => {
  userDataStore.setActiveUser('1001')
  const { engine, sdk } = testEngine()
  await engine.audio.applyVoicePreferences()
  const change = { type: 1, state: 3, deviceId: '1-second' }
  sdk().say('onDeviceChange', change)
  await vi.advanceTimersByTimeAsync(0)
  expect(sdk().callsOf('setCurrentDevice').at(-1)).toEqual([1, '1-second'])

  userDataStore.patchPreferences({ voice: { outputDeviceId: '1-first' } })
  await engine.audio.applyVoicePreferences()
  sdk().say('onDeviceChange', change)
  await vi.advanceTimersByTimeAsync(0)
  expect(sdk().callsOf('setCurrentDevice').at(-1)).toEqual([1, '1-first'])
  userDataStore.patchPreferences({ voice: { outputDeviceId: '' } })
})

test('the first room is heard where the system plays, and entered with the chosen microphone', async () => {
  userDataStore.patchPreferences({ voice: { inputDeviceId: '0-second' } })
  const { engine, sdk } = testEngine()
  engine.init(user)
  sdk().say('onDeviceChange', { type: 1, state: 3, deviceId: '1-second' })
  await settled(engine.enterRoom(room))
  const chosen = [
    [1, '1-second'],
    [0, '0-second'],
  ]
  expect(sdk().callsOf('setCurrentDevice')).toEqual(chosen)
  userDataStore.patchPreferences({ voice: { inputDeviceId: '' } })
})

test('the own level holds its peaks and sinks, and only the test is heard outside a room', async () => {
  const { engine, sdk } = testEngine()
  const levels = () =>
    pushes('trtc:on-audio-level').map((level) => (level as { inputLevel: number }).inputLevel)
  const speak = (volume: number) =>
    sdk().say('onUserVoiceVolume', { userVolumes: [{ userId: '', volume }, { userId: 't_2' }] })

  await engine.audio.startMicTest()
  sdk().say('onTestMicVolume', { volume: 40 })
  speak(90)
  await engine.audio.stopMicTest()
  expect(levels()).toEqual([40, 0])

  const entry = engine.enterRoom(room)
  await vi.advanceTimersByTimeAsync(20)
  await entry
  await engine.audio.applyVoicePreferences({ ...voice(), publishingAllowed: true })
  // As when the key is let go.
  await engine.audio.applyVoicePreferences({ ...voice({ inputMode: 'pushToTalk' }) })
  speak(50)
  speak(30)
  await vi.advanceTimersByTimeAsync(400)
  expect(levels().slice(2)).toEqual([50, 50, 42, 34])
  expect(pushes('trtc:on-user-volumes')).toHaveLength(2)
})
