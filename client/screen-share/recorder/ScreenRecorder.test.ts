import { beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import type { SaveRecordingResult, ScreenRecording } from '@/shared/ipc/ScreenRecordIpc'
import { eventually } from '@/standins/eventually'
import { ScreenRecorder } from './ScreenRecorder'

class Track extends EventTarget {
  readonly stop = vi.fn()
}

/** Gives one piece, and then what it was told to hold back. */
class FakeMediaRecorder {
  static readonly isTypeSupported = (type: string) => type.includes('vp8')
  static words = ['画面', '与声音']
  ondataavailable?: (event: { data: Blob }) => void
  onstop?: () => void
  constructor(
    _stream: unknown,
    readonly options: MediaRecorderOptions,
  ) {
    formats.push(options.mimeType ?? '')
  }
  start() {}
  async stop() {
    await null
    for (const word of FakeMediaRecorder.words) this.ondataavailable?.({ data: new Blob([word]) })
    this.onstop?.()
  }
}

const formats: string[] = []
let video: Track
const getDisplayMedia = vi.fn()
const save = vi.fn<(recording: ScreenRecording) => Promise<SaveRecordingResult>>()
let recorder: ScreenRecorder

const saved = () => eventually(() => expect(recorder.status.state).toBe('idle'))
const stream = (...sound: Track[]) => ({
  getVideoTracks: () => [video],
  getAudioTracks: () => sound,
  getTracks: () => [video, ...sound],
})

beforeEach(() => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  vi.stubGlobal('navigator', { mediaDevices: { getDisplayMedia } })
  vi.stubGlobal('MediaRecorder', FakeMediaRecorder)
  installFakeAppBridge({ screenRecord: { save } })
  vi.stubGlobal('window', Object.assign(window, { setInterval }))
  vi.clearAllMocks()
  video = new Track()
  getDisplayMedia.mockResolvedValue(stream(new Track()))
  save.mockImplementation(async ({ fileName }) => ({ success: true, path: `/${fileName}` }))
  FakeMediaRecorder.words = ['画面', '与声音']
  recorder = new ScreenRecorder()
  return () => vi.useRealTimers()
})

test('a recording is counted, joined and saved where it was asked for', async () => {
  const states: unknown[] = []
  const forget = recorder.subscribe(() => forget())
  recorder.subscribe(() => states.push([recorder.status.state, recorder.status.elapsedSeconds]))
  recorder.stop()
  await Promise.all([recorder.start({ dir: ' /录屏 ' }), recorder.start()])
  await recorder.start()
  vi.advanceTimersByTime(2000)
  recorder.stop()
  recorder.stop()
  await saved()

  expect(states).toEqual([
    ['starting', 0],
    ['recording', 0],
    ['recording', 1],
    ['recording', 2],
    ['stopping', 2],
    ['idle', 0],
  ])
  expect(save).toHaveBeenCalledOnce()
  const [{ fileName, data, dir } = {} as ScreenRecording] = save.mock.lastCall ?? []
  expect([new TextDecoder().decode(data), dir]).toEqual(['画面与声音', '/录屏'])
  expect(fileName).toMatch(/^lumor-screen-\d{8}-\d{6}-\d{3}\.webm$/)
  expect(recorder.status).toMatchObject({ lastSavedPath: `/${fileName}`, lastError: null })
  expect(formats).toEqual(['video/webm;codecs=vp8,opus'])
  expect(video.stop).toHaveBeenCalledOnce()
})

test('a long one is handed over in pieces, into the folder of its first', async () => {
  const film = '画面'.repeat(500_000)
  FakeMediaRecorder.words = [film]
  save.mockImplementation(async ({ fileName }) => ({ success: true, path: `/first/${fileName}` }))
  await recorder.start()
  recorder.stop()
  await saved()
  const pieces = save.mock.calls.map(([piece]) => piece)
  expect(await new Blob(pieces.map(({ data }) => data as Uint8Array<ArrayBuffer>)).text()).toBe(
    film,
  )
  expect(pieces.map(({ dir, offset, total }) => [dir, offset, total])).toEqual([
    ['', 0, 3_000_000],
    ['/first/', 1_048_576, 3_000_000],
    ['/first/', 2_097_152, 3_000_000],
  ])
})

test('one that starts while the last is being saved is a recording of its own', async () => {
  await recorder.start()
  save.mockImplementationOnce(async () => {
    await new Promise((resolve) => setTimeout(resolve, 3000))
    return { success: true, path: '/first' }
  })
  recorder.stop()
  await vi.advanceTimersByTimeAsync(1000)
  const second = recorder.start()
  await vi.advanceTimersByTimeAsync(2000)
  await second
  expect(recorder.status).toMatchObject({ state: 'recording', lastSavedPath: '/first' })
  recorder.stop()
  await saved()
  expect(save).toHaveBeenCalledTimes(2)
})

test.each([
  ['Permission denied by system', '录屏需要屏幕采集权限，已取消'],
  ['Could not start video source', '录屏启动失败'],
])('a capture that fails with "%s" is told, and another can start', async (failure, text) => {
  getDisplayMedia.mockRejectedValueOnce(new Error(failure))
  await expect(recorder.start()).rejects.toThrow(text)
  expect(recorder.status).toMatchObject({ state: 'idle', lastError: text })
  await recorder.start()
  expect(recorder.status).toMatchObject({ state: 'recording', lastError: null })
})

test.each([
  [async () => ({ success: false as const, error: '录屏文件名无效' }), '录屏文件名无效'],
  [() => Promise.reject(new Error('reply was never sent')), 'reply was never sent'],
  [() => Promise.reject(new Error()), '录屏保存失败（IPC 异常）'],
])('a save that fails leaves the last file and its reason (%#)', async (answer, lastError) => {
  await recorder.start()
  recorder.stop()
  await saved()
  const { lastSavedPath } = recorder.status
  save.mockImplementationOnce(answer)
  await recorder.start()
  recorder.stop()
  await saved()
  expect(recorder.status).toMatchObject({ lastSavedPath, lastError })
})

test('it ends with its source, and after an hour', async () => {
  await recorder.start()
  video.dispatchEvent(new Event('ended'))
  await saved()
  expect([save.mock.calls.length, recorder.status.lastError]).toEqual([1, null])

  getDisplayMedia.mockResolvedValue(stream())
  await recorder.start()
  expect(recorder.status.audioDowngraded).toBe(true)
  vi.advanceTimersByTime(3_600_000)
  await saved()
  expect(save).toHaveBeenCalledTimes(2)
  expect(recorder.status.lastError).toBe('单次录制最长 1 小时，已自动结束')
})

test('without a picture there is no file', async () => {
  FakeMediaRecorder.words = ['']
  await recorder.start()
  recorder.stop()
  await saved()
  expect(save).not.toHaveBeenCalled()
  expect(recorder.status.lastError).toBe('录屏无有效数据，已丢弃')

  vi.stubGlobal('navigator', {})
  await expect(recorder.start()).rejects.toThrow('当前环境不支持本地录屏')
})
