/*
 * Tests how instances meet in rooms: who is heard, which entries push each other out, what a lost
 * connection does and how callbacks can be altered. All but the last test stay in one process
 * under a faked clock, with new rooms each time, through which they also cut connections and
 * change callbacks. The last one starts a platform and connects by socket, so it switches between
 * real and faked time. What join returns reads a growing list of callbacks, so its answers depend
 * on when it is asked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { buildSettings } from '@/shared/buildSettings'
import { eventually } from '@/standins/eventually'
import { issueUserSig, messagingAppId } from '../platform/credentials'
import { localSettings } from '../platform/localSettings'
import { startPlatform } from '../platform/server'
import { inProcess, MediaRooms, service, TrtcCloud, throughPlatform } from '.'

const room = { sdkAppId: messagingAppId, roomId: 7, strRoomId: '' }
const speaker = 20
const listener = 21

/** An instance that enters the room, and everything it says. */
function join(userId: string, other: Partial<Parameters<TrtcCloud['enterRoom']>[0]> = {}) {
  const cloud = new TrtcCloud()
  const said: unknown[][] = []
  cloud.setTRTCCloudCallback((args) => said.push([...args]))
  const userSig = issueUserSig(userId).user_sig
  // The overrides come last, so a test can replace the role, the room or even the signature.
  cloud.enterRoom({ ...room, userId, userSig, role: listener, ...other }, 3)
  const names = () => said.map(([name]) => name)
  // Gives the record of the latest callback with this name, or undefined if there was none.
  const last = (name: string) => said.findLast((one) => one[0] === name)?.[1]
  return { cloud, said, names, last }
}

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

let rooms: MediaRooms

beforeEach(() => {
  vi.useFakeTimers()
  // Kept in a variable so that tests can reach into the same rooms that the instances use.
  rooms = new MediaRooms()
  service.connect = inProcess(rooms)
})
afterEach(() => vi.useRealTimers())

test('only speakers are heard, with the volume that each listener chose', async () => {
  const anna = join('t_1', { role: speaker })
  anna.cloud.startLocalAudio(2)
  // A fixed voice, since the default one rises, falls and pauses with the clock.
  anna.cloud.change({ surroundings: { voice: 80 } })
  await pass(50)
  const ben = join('t_2')
  await pass(50)
  expect(ben.said).toEqual([
    ['onEnterRoom', { result: expect.any(Number) }],
    ['onUserAudioAvailable', { userId: 't_1', available: 1 }],
  ])

  ben.cloud.enableAudioVolumeEvaluation(true, {})
  ben.cloud.setRemoteAudioVolume('t_1', 50)
  await pass(600)
  const volumes = () => (ben.last('onUserVoiceVolume') as { userVolumes: object[] }).userVolumes
  // A voice of 80 at the chosen 50 percent gives 40. The listener's own entry is there too, with
  // 0.
  expect(volumes()).toEqual([
    { userId: '', volume: 0 },
    { userId: 't_1', volume: 40 },
  ])
  ben.cloud.muteRemoteAudio('t_1', true)
  await pass(300)
  expect(volumes()).toContainEqual({ userId: 't_1', volume: 0 })

  // Muting and unmuting as a listener causes no callback, as no audio is available then anyway.
  // What remains is 0 for the change to listener, 1 for the return to speaker, and 0 with the
  // exit.
  anna.cloud.switchRole(listener, '')
  anna.cloud.muteLocalAudio(true)
  anna.cloud.muteLocalAudio(false)
  anna.cloud.switchRole(speaker, '')
  anna.cloud.exitRoom()
  await pass(50)
  expect(ben.said.filter(([name]) => name !== 'onUserVoiceVolume').slice(2)).toEqual([
    ['onUserAudioAvailable', { userId: 't_1', available: 0 }],
    ['onUserAudioAvailable', { userId: 't_1', available: 1 }],
    ['onUserAudioAvailable', { userId: 't_1', available: 0 }],
    ['onRemoteUserLeaveRoom', { userId: 't_1', reason: 0 }],
  ])
  expect(anna.names().at(-1)).toBe('onExitRoom')
})

test('a room with the text "7" is another than number 7, and a user is in each only once', async () => {
  const first = join('t_1')
  const other = join('t_1', { roomId: 0, strRoomId: '7' })
  await pass(50)
  const second = join('t_1')
  await pass(50)
  // The second entry into number 7 ends the first with reason 3, while the stay in the text room
  // goes on.
  expect(first.said.at(-1)).toEqual(['onExitRoom', { reason: 3 }])
  expect(other.names()).toEqual(['onEnterRoom'])
  expect(second.names()).toEqual(['onEnterRoom'])
})

test('a short loss goes unnoticed by others, a long one ends the stay', async () => {
  const anna = join('t_1', { role: speaker })
  anna.cloud.startLocalAudio(2)
  const ben = join('t_2')
  await pass(50)
  // The connection is back after five seconds, within the seven that pass, and the other user
  // never hears of a leave.
  rooms.cut({ uid: 1, seconds: 5 })
  await pass(7000)
  const course = ['onConnectionLost', 'onTryToReconnect', 'onConnectionRecovery']
  expect(anna.names().filter((name) => course.includes(`${name}`))).toEqual(course)
  expect(ben.names()).not.toContain('onRemoteUserLeaveRoom')

  // After 11 of the 12 seconds the other user has already been told of the leave. Three seconds
  // later the connection is back, and the audio is announced anew.
  rooms.cut({ uid: 1, seconds: 12 })
  await pass(11_000)
  expect(ben.last('onRemoteUserLeaveRoom')).toEqual({ userId: 't_1', reason: 0 })
  await pass(3000)
  expect(ben.last('onUserAudioAvailable')).toEqual({ userId: 't_1', available: 1 })
})

test('callbacks come late, never, twice or refused, as a test wants', async () => {
  // Delays only this callback, so the news about audio overtakes it, which the order expected
  // below shows.
  rooms.change({ uid: 1, name: 'onEnterRoom', delay: 500 })
  rooms.change({ uid: 1, name: 'onUserAudioAvailable', copies: 2, times: 1 })
  const ben = join('t_2', { role: speaker })
  ben.cloud.startLocalAudio(2)
  await pass(50)
  const anna = join('t_1')
  await pass(1000)
  expect(anna.names()).toEqual(['onUserAudioAvailable', 'onUserAudioAvailable', 'onEnterRoom'])

  // With 0 copies the exit isn't reported, and the count stays at the three callbacks from before.
  anna.cloud.change({ name: 'onExitRoom', copies: 0 })
  anna.cloud.exitRoom()
  await pass(1000)
  expect(anna.names()).toHaveLength(3)

  // The replaced result turns the entry into a refusal: the instance hears nothing else, and no
  // seat is left behind.
  rooms.change({ uid: 3, name: 'onEnterRoom', record: { result: -3301 } })
  const carl = join('t_3')
  await pass(1000)
  expect(carl.said).toEqual([['onEnterRoom', { result: -3301 }]])
  expect(rooms.seatsOf({ uid: 3 })).toEqual([])
})

test('the platform lets in whom it gave a signature, and tells the room of who got lost', async () => {
  // Undoes the faked clock of beforeEach, since real sockets are waited for here.
  vi.useRealTimers()
  const platform = await startPlatform()
  service.connect = throughPlatform
  // Enters before the settings point to the started platform, so the entry fails with -1.
  const noPlatform = join('t_10001')
  await eventually(() => expect(noPlatform.last('onEnterRoom')).toMatchObject({ result: -1 }))
  Object.assign(buildSettings, localSettings(platform.url))

  // The signature belongs to another user than the one who enters.
  const forged = join('t_10001', { userSig: issueUserSig('t_10002').user_sig })
  await eventually(() =>
    expect(forged.last('onEnterRoom')).toEqual({
      result: -1,
      errMsg: 'user signature is not valid',
    }),
  )
  const [apiRoom] = platform.world.rooms.values()
  const { room_id = 0, im_group_id, members } = apiRoom ?? {}
  // Makes the user a member of the API's room before the instance enters it by its number.
  members?.set(10001, '')
  const real = join('t_10001', { roomId: room_id })
  await eventually(() => expect(real.names()).toEqual(['onEnterRoom']))

  // Faked only once the entry is through, so that the ten seconds below needn't be waited for.
  vi.useFakeTimers()
  platform.control.cutMedia({ uid: 10001, seconds: 60 })
  await pass(10_000)
  const signal = platform.world.messages.get(`GROUP${im_group_id}`)?.at(-1)?.payload.data
  // The loss shows up as the latest message in the group of the room, with its content as JSON
  // text.
  expect(JSON.parse(`${signal}`)).toMatchObject({
    event: 'member_leave',
    data: { room_id, uid: 10001, reason: 'offline' },
  })
  vi.useRealTimers()
  await platform.close()
})
