import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import type { VoiceRecordStatus } from '@/shared/ipc/VoiceRecordIpc'
import { useVoiceRecord } from './useVoiceRecord'

beforeEach(() => setActivePinia(createPinia()))

test('news of the recorder counts more than the answer to an earlier question', async () => {
  let answer = (_status: VoiceRecordStatus) => {}
  const asked = new Promise<VoiceRecordStatus>((resolve) => {
    answer = resolve
  })
  const bridge = installFakeAppBridge({ voiceRecord: { getStatus: () => asked } })
  const recorder = useVoiceRecord()
  recorder.ensureSubscription()
  recorder.ensureSubscription()
  bridge.emit('voiceRecord', 'onStatus', { recording: true, startedAt: 5 })
  answer({ recording: false })
  await asked
  expect(recorder.status).toEqual({ recording: true, startedAt: 5 })
  expect(bridge.voiceRecord.onStatus).toHaveBeenCalledOnce()
})

test('the user is told why a recording neither starts nor shows', async () => {
  const refusal = { success: false, error: '请先进入语音频道' }
  installFakeAppBridge({
    voiceRecord: {
      getStatus: async () => ({ recording: false, filePath: '/gone.aac' }),
      start: async () => refusal,
      stop: () => Promise.reject(new Error('IPC')),
      reveal: async () => ({ success: false }),
    },
  })
  const recorder = useVoiceRecord()
  expect(await recorder.start()).toEqual(refusal)
  expect((await recorder.stop()).error).toBe('停止录音失败')
  expect((await recorder.reveal()).error).toBe('暂无可定位的录音文件')
  recorder.ensureSubscription()
  await Promise.resolve()
  expect((await recorder.reveal()).error).toBe('无法打开录音位置')
})
