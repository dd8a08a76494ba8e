import { beforeEach, expect, test, vi } from 'vitest'
import { defaultPreferences } from '@/shared/settings/preferencesSchema'
import { room, testEngine } from '../testing/testEngine'

vi.mock('../../ipc/broadcast')
beforeEach(() => void vi.clearAllMocks())

async function roomWith(...userIds: string[]) {
  const { engine, sdk } = testEngine()
  await engine.enterRoom(room)
  for (const userId of userIds) sdk().say('onUserAudioAvailable', { userId, available: 1 })
  const heard = () =>
    Object.fromEntries(
      sdk()
        .callsOf('muteRemoteAudio')
        .map(([userId, mute]) => [userId, !mute]),
    )
  return { engine, remote: engine.audio.remote, sdk: sdk(), heard }
}

test('only members at a microphone are heard, whichever form their ids have', async () => {
  const { engine, remote, heard } = await roomWith('1001', 't_1002', '1003')
  remote.syncRemoteAudio({ onMicUserIds: ['t_1001', '1002'], hostModeGate: true })
  expect(heard()).toEqual({ 1001: true, t_1002: true, 1003: false })
  expect(remote.muteRemoteAudio('t_1003', false)).toEqual({
    success: false,
    error: '该用户当前不在可收听麦位',
  })

  const speaker = (speakerEnabled: boolean) =>
    engine.audio.applyVoicePreferences({
      skipDevices: true,
      voiceSnapshot: { ...defaultPreferences.voice, speakerEnabled },
    })
  await speaker(false)
  expect(heard()).toEqual({ 1001: false, t_1002: false, 1003: false })
  await speaker(true)
  expect(heard()).toEqual({ 1001: true, t_1002: true, 1003: false })
})

test('a muted member stays muted and a chosen volume stays chosen until the room is left', async () => {
  const { engine, remote, sdk, heard } = await roomWith('1001')
  expect(remote.muteRemoteAudio('t_1001', true)).toEqual({ success: true })
  remote.setRemoteAudioVolume('1002', 300)
  remote.syncRemoteAudio({ onMicUserIds: [] })
  expect(heard()).toMatchObject({ 1001: false })

  sdk.say('onUserAudioAvailable', { user_id: 't_1002', available: true })
  expect(sdk.callsOf('setRemoteAudioVolume')).toEqual([
    ['1002', 150],
    ['t_1002', 150],
  ])
  expect(remote.getRemoteAudioAvailable().userIds).toEqual(['1001', 't_1002'])

  await engine.exitRoom()
  expect(remote.muteRemoteAudio('1001', true)).toEqual({
    success: false,
    error: '当前未进入 TRTC 房间',
  })
  await engine.enterRoom(room)
  expect(remote.getRemoteAudioAvailable().userIds).toEqual([])
})
