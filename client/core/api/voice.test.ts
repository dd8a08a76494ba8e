import { expect, test } from 'vitest'
import { checkCalls, openPlatform, people } from './testing/localPlatform'
import * as voice from './voice'

const platform = await openPlatform()
const { as } = checkCalls(platform)
const { talent: guest, owner } = people
const room = { room_id: 103 }
const [uid, target] = [
  { ...room, uid: guest },
  { ...room, target_uid: guest },
]

test('members enter a room and share its seats', async () => {
  as(guest)
  await voice.verifyVoiceRoomPassword({ ...room, password: '' })
  await voice.joinVoiceRoom(room)
  as(owner)
  const joined = await voice.joinVoiceRoom(room)
  const info = await voice.getVoiceRoomInfo(room)
  expect(info).toMatchObject({ im_group_id: joined.im_group_id, voice_mode: 'free' })
  const { list } = await voice.getVoiceRoomMembers(room)
  expect(list).toMatchObject([{ uid: guest }, { uid: owner, role: 1 }])

  expect(await voice.applyForMic(room)).toMatchObject({ self_on_mic: 1 })
  const seats = [{ uid: owner }, { uid: guest, position: 2 }]
  expect(await voice.inviteToMicSeat(uid)).toMatchObject({ on_mic: seats })
  expect(await voice.getMicState(room)).toMatchObject({ on_mic: seats })
  expect((await voice.kickFromMic(uid)).on_mic).toHaveLength(1)
  expect(await voice.leaveMic(room)).toMatchObject({ on_mic: [] })
  await voice.leaveMicRaw(room)
})

test('a host lets those who wait on a seat, and out of the room', async () => {
  await voice.setMicMode({ ...room, mic_mode: 3 })
  as(guest)
  expect(await voice.applyForMic(room)).toMatchObject({ mode: 'host', self_queue_position: 1 })
  await voice.cancelMicApplication(room)
  await voice.applyForMic(room)
  as(owner)
  const waiting = await voice.getMicApplyList(room)
  expect(waiting.list).toMatchObject([{ uid: guest, nickname: '星野辰' }])
  await voice.approveMicApplication(uid)
  expect((await voice.getMicState(room)).on_mic).toMatchObject([{ uid: guest }])

  await voice.kickRoomMember(target)
  await voice.inviteToVoiceRoom(target)
  await voice.pullUserIntoRoom(target)
  await voice.quitVoiceRoom(room)
  expect((await voice.getVoiceRoomMembers(room)).list).toEqual([])
})
