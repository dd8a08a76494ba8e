import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { userDataStore } from '../../store/UserDataStore'
import { pushes, room, testEngine } from '../testing/testEngine'

vi.mock('../../ipc/broadcast')
beforeEach(() => {
  vi.clearAllMocks()
  userDataStore.patchToolbox({ voiceRecordDir: mkdtempSync(join(tmpdir(), 'voice-')) })
})

test('a room is recorded into a file until it is left', async () => {
  const { engine, sdk } = testEngine()
  const { recording } = engine
  expect(await recording.start()).toEqual({ success: false, error: '请先进入语音频道' })
  expect(await recording.stop()).toEqual({ success: true })

  await engine.enterRoom(room)
  const { filePath = '' } = await recording.start()
  expect(filePath).toMatch(/lumor-voice-\d{8}-\d{6}\.aac$/)
  expect(sdk().callsOf('startAudioRecording')).toMatchObject([[{ filePath }]])
  expect(await recording.start()).toEqual({ success: false, error: '当前已在录音中', filePath })
  const inRoom = sdk()
  await engine.exitRoom()
  expect(inRoom.callsOf('stopAudioRecording')).toHaveLength(1)
  expect(recording.getStatus()).toEqual({ recording: false, filePath })
  expect(pushes('voice-record:on-status')).toMatchObject([
    { recording: true },
    { recording: false },
  ])
})

test('a recording that can not start says why and keeps saying it', async () => {
  const startAudioRecording = vi.fn(() => -7)
  const { engine } = testEngine({ startAudioRecording })
  await engine.enterRoom(room)
  const file = join(mkdtempSync(join(tmpdir(), 'voice-')), 'file')
  writeFileSync(file, '')
  userDataStore.patchToolbox({ voiceRecordDir: join(file, 'folder') })
  const noFolder = '录音目录不可写，请在设置-工具箱中更换目录'
  expect(await engine.recording.start()).toEqual({ success: false, error: noFolder })
  expect(engine.recording.getStatus()).toEqual({ recording: false, error: noFolder })

  userDataStore.patchToolbox({ voiceRecordDir: mkdtempSync(join(tmpdir(), 'voice-')) })
  expect(await engine.recording.start()).toMatchObject({ error: '录音启动失败（错误码 -7）' })
  startAudioRecording.mockReturnValue(0)
  expect(await engine.recording.start()).toMatchObject({ success: true })
  expect(engine.recording.getStatus().error).toBeUndefined()
})
