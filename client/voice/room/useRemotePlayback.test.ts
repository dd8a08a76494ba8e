import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import type { CommandResult } from '@/shared/ipc/AppIpc'
import { useRemotePlayback } from './useRemotePlayback'

const member = { id: '5', imUserId: ' ', imUid: 't_5', name: '小满' } as RoomMemberView

beforeEach(() => {
  setActivePinia(createPinia())
  useRemotePlayback({ onError: vi.fn() }).reset()
})

/** An engine that answers when it is told to, in any order. */
function openRoom() {
  const answers: ((answer: CommandResult | Error) => Promise<unknown>)[] = []
  const ask = (_request: object) =>
    new Promise<CommandResult>((resolve, reject) => {
      answers.push(async (answer) => {
        if (answer instanceof Error) reject(answer)
        else resolve(answer)
        await new Promise(setImmediate)
      })
    })
  const { trtc } = installFakeAppBridge({
    trtc: { setRemoteAudioVolume: ask, muteRemoteAudio: ask },
  })
  const onError = vi.fn()
  const playback = useRemotePlayback({ onError })
  const answer = (index: number, given: CommandResult | Error = { success: true }) =>
    answers[index]?.(given)
  return { ...playback, trtc, onError, answer, state: () => playback.getState(member) }
}
const refused: CommandResult = { success: false, error: '引擎忙' }

test('answers in reverse order leave the last volume that was chosen', async () => {
  const { setVolume, answer, state, onError } = openRoom()
  const settled = [setVolume(member, 30), setVolume(member, 140)]
  expect(state()).toMatchObject({ userId: 't_5', volume: 100, pending: true })
  await answer(1)
  await answer(0, refused)
  expect(await Promise.all(settled)).toEqual([false, true])
  expect(state()).toMatchObject({ volume: 100, pending: false, error: undefined })
  expect(onError).not.toHaveBeenCalled()
})

test.each([
  [refused, '引擎忙'],
  [{ success: false }, '设置用户音量失败'],
  [new Error('断开'), '断开'],
])('a change refused with %o goes back to what the engine has taken', async (refusal, text) => {
  const { setVolume, answer, state, onError } = openRoom()
  void setVolume(member, 33.6)
  await answer(0)
  const settled = setVolume(member, 80)
  await answer(1, refusal)
  expect(await settled).toBe(false)
  expect(state()).toMatchObject({ volume: 34, pending: false, error: text })
  expect(onError.mock.calls).toEqual([[text]])
})

test('whoever is heard again is as loud as before', async () => {
  const { setVolume, toggleMuted, answer, state, trtc } = openRoom()
  void setVolume(member, 40)
  await answer(0)
  void toggleMuted(member)
  await answer(1)
  expect(state().muted).toBe(true)
  void toggleMuted(member)
  await answer(2)
  expect(state().muted).toBe(false)
  expect(trtc.setRemoteAudioVolume.mock.calls.at(-1)).toEqual([{ userId: 't_5', volume: 40 }])
  expect(trtc.setRemoteAudioVolume).toHaveBeenCalledTimes(2)
})

test('whoever was muted before the room floated still shows as muted afterwards', async () => {
  const { toggleMuted, answer } = openRoom()
  void toggleMuted(member)
  await answer(0)
  expect(openRoom().state()).toMatchObject({ muted: true, pending: false })
})

test('an answer for the former room says nothing about the next one', async () => {
  const { setVolume, toggleMuted, reset, answer, states, onError } = openRoom()
  void setVolume(member, 20)
  void toggleMuted(member)
  reset()
  void setVolume(member, 60)
  await answer(0, refused)
  await answer(1)
  await answer(2)
  expect([...states.values()]).toMatchObject([{ volume: 60, muted: false, pending: false }])
  expect(onError).not.toHaveBeenCalled()
})

test('a member without a realtime id can’t be changed', async () => {
  const { setVolume, onError } = openRoom()
  expect(await setVolume({ ...member, imUid: undefined }, 20)).toBe(false)
  expect(onError).toHaveBeenCalledWith('无法识别该成员的 TRTC 用户 ID')
})
