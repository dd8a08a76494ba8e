import { createPinia, setActivePinia, storeToRefs } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import type { AudioDevice } from '@/shared/ipc/TrtcIpc'
import type { VoicePreferences } from '@/shared/settings/preferencesSchema'
import { eventually } from '@/standins/eventually'
import { useVoiceDevices } from './useVoiceDevices'

const showToast = vi.hoisted(() => vi.fn())
vi.mock('@/client/core/http/toast', () => ({ showToast }))

const soundCard: AudioDevice = { deviceId: 'usb', deviceName: 'focusrite Scarlett Solo' }
const headset: AudioDevice = { deviceId: 'head', deviceName: 'Headset' }

type Trtc = NonNullable<Parameters<typeof installFakeAppBridge>[0]>['trtc']

async function openPage(trtc: Trtc = {}, voice: Partial<VoicePreferences> = {}) {
  const getDevices = async () => ({ microphones: [soundCard, headset], speakers: [headset] })
  const bridge = installFakeAppBridge({ trtc: { getDevices, ...trtc } })
  setActivePinia(createPinia())
  const devices = useVoiceDevices()
  devices.patch({ voice }, { skipVoiceApply: true })
  return {
    ...devices,
    ...storeToRefs(devices),
    bridge,
    voice: () => devices.preferences.voice,
  }
}

beforeEach(() => {
  showToast.mockClear()
})

test('a chosen device that is gone gives way to the default, and the engine hears of it', async () => {
  const page = await openPage({}, { inputDeviceId: 'old', outputDeviceId: 'head' })
  await page.syncDevices()
  expect(page.voice()).toMatchObject({ inputDeviceId: '', outputDeviceId: 'head' })
  const [options] = page.bridge.trtc.applyVoicePreferences.mock.lastCall ?? []
  expect(options).toMatchObject({ skipDevices: false, voiceSnapshot: { inputDeviceId: '' } })
  expect(page.devicesLoading.value).toBe(false)
})

test.each([
  [async () => ({ success: false, error: '设备被占用' }), '设备被占用'],
  [async () => ({ success: false }), '切换输入设备失败'],
  [() => Promise.reject(new Error('断开')), '切换输入设备失败：断开'],
])('a microphone that the engine refuses isn’t kept', async (setDevice, toast) => {
  const page = await openPage({ setDevice })
  const done = page.setInputDevice('usb')
  expect(page.voice().inputDeviceId).toBe('usb')
  await done
  expect(page.voice().inputDeviceId).toBe('')
  expect(showToast.mock.calls).toEqual([[toast, 'warning']])
})

test('a late refusal leaves the device alone that was chosen meanwhile', async () => {
  const setDevice = vi.fn().mockResolvedValue({ success: true })
  setDevice.mockResolvedValueOnce({ success: false })
  const page = await openPage({ setDevice })
  await Promise.all([page.setInputDevice('usb'), page.setInputDevice('head')])
  expect(page.voice().inputDeviceId).toBe('head')
})

test('the sound-card hint comes once, and only while AI denoise is on', async () => {
  const page = await openPage({}, { aiDenoise: false })
  await page.syncDevices()
  await page.setInputDevice('usb')
  expect(showToast).not.toHaveBeenCalled()
  page.patch({ voice: { aiDenoise: true } })
  await page.setInputDevice('head')
  await page.setInputDevice('usb')
  await page.setInputDevice('usb')
  expect(showToast.mock.calls).toEqual([[expect.stringContaining('focusrite'), 'info']])
})

test('a volume reaches the engine at once, without the other settings', async () => {
  const page = await openPage()
  page.setOutputVolume(35)
  expect(page.voice().outputVolume).toBe(35)
  expect(page.bridge.trtc.setVolumes).toHaveBeenCalledWith({ outputVolume: 35 })
  expect(page.bridge.trtc.applyVoicePreferences).not.toHaveBeenCalled()
})

test('the microphone test shows levels until everything is cleaned up', async () => {
  const page = await openPage()
  await page.startMicTest()
  page.bridge.emit('trtc', 'onAudioLevel', { inputLevel: 40, outputLevel: 7 })
  expect([page.micTesting.value, page.inputLevel.value, page.outputLevel.value]).toEqual([
    true,
    40,
    7,
  ])
  page.cleanupTests()
  page.bridge.emit('trtc', 'onAudioLevel', { inputLevel: 50, outputLevel: 50 })
  expect([page.micTesting.value, page.inputLevel.value, page.outputLevel.value]).toEqual([
    false,
    0,
    0,
  ])
  expect(page.bridge.trtc.stopMicTest).toHaveBeenCalledTimes(1)
})

test('a refused microphone test says why', async () => {
  const page = await openPage({ startMicTest: async () => ({ success: false }) })
  await page.startMicTest()
  expect(page.micTesting.value).toBe(false)
  expect(showToast.mock.calls).toEqual([['麦克风测试启动失败', 'error']])
})

test('starting the speaker test again isn’t ended by the sound that it stopped', async () => {
  const refusals: (() => void)[] = []
  class FakeAudio extends EventTarget {
    pause = () => {}
    play = () => new Promise((_, reject) => refusals.push(() => reject(new Error('paused'))))
  }
  const page = await openPage()
  vi.stubGlobal('Audio', FakeAudio)
  vi.stubGlobal('cancelAnimationFrame', () => {})
  page.startSpeakerTest()
  page.startSpeakerTest()
  refusals[0]?.()
  await Promise.resolve()
  expect(page.speakerTesting.value).toBe(true)
  refusals[1]?.()
  await eventually(() => expect(page.speakerTesting.value).toBe(false))
})
