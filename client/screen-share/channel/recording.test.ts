import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { showToast } from '@/client/core/http/toast'
import { idleScreenShareState } from '@/shared/trtc/idleState'
import { eventually } from '@/standins/eventually'
import { type ScreenRecorderStatus, screenRecorder } from '../recorder/ScreenRecorder'
import { finishRecording, startRecording, useShareRecording } from './recording'
import type { ShareState } from './state'

vi.mock('@/client/core/http/toast')

function become(news: Partial<ScreenRecorderStatus>) {
  Object.assign(screenRecorder.status, news)
  screenRecorder.notify()
}
const start = vi.spyOn(screenRecorder, 'start')
const stop = vi.spyOn(screenRecorder, 'stop')
beforeEach(() => {
  start.mockImplementation(async () => become({ state: 'recording' }))
  stop.mockReset().mockImplementation(() => become({ state: 'stopping' }))
})

test('a recording ends with its share, and tells that it couldn’t be saved', async () => {
  const bridge = installFakeAppBridge()
  await startRecording()
  bridge.emit('trtc', 'onScreenShareState', { ...idleScreenShareState, local: true })
  expect(stop).not.toHaveBeenCalled()
  bridge.emit('trtc', 'onScreenShareState', idleScreenShareState)
  expect(stop).toHaveBeenCalledOnce()
  become({ state: 'idle', lastError: '录屏保存失败' })
  become({})
  expect(vi.mocked(showToast).mock.calls).toEqual([['录屏保存失败', 'error']])
})

test('what the user gave up while the last file was being saved isn’t recorded', async () => {
  installFakeAppBridge()
  const { updateRecordConfig } = useShareRecording({ isOnAir: ref(true) } as unknown as ShareState)
  become({ state: 'stopping' })
  let saved = () => {}
  start.mockImplementation(async () => {
    await new Promise<void>((resolve) => {
      saved = resolve
    })
    become({ state: 'recording' })
  })
  updateRecordConfig({ enabled: true, dir: '' })
  updateRecordConfig({ enabled: false, dir: '' })
  stop.mockClear()
  saved()
  await eventually(() => expect(stop).toHaveBeenCalledOnce())
})

test('the page waits for its last recording to be saved', async () => {
  become({ state: 'recording' })
  const finished = vi.fn()
  const finishing = finishRecording().then(finished)
  become({})
  await null
  expect([stop.mock.calls.length, finished.mock.calls.length]).toEqual([1, 0])
  become({ state: 'idle' })
  await finishing
})
