import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { rowsOf } from '@/client/core/api/readers'
import { getVoiceRoomMembers } from '@/client/core/api/voice'
import { normalizeRoomMember } from '@/client/core/api/voiceRecords'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { ImEventType } from '@/client/core/im/vocabulary'
import { useUserStore } from '@/client/core/stores/user'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { useVoiceRoomSignalBinder } from './useVoiceRoomSignalBinder'

// Nobody waits here for the pause between two questions to the server.
vi.mock('@/client/core/time/spaced', () => ({ spaced: (task: unknown) => task }))
vi.mock('@/client/core/api/voice')
vi.mock('@/client/core/im/client', () => ({ getImUserId: () => 't_7' }))

beforeEach(() => {
  setActivePinia(createPinia())
  useUserStore().profile = { uid: 7 }
})

const member = (uid: number, roleLevel: number): RoomMemberView => ({
  id: `${uid}`,
  uid,
  name: '',
  role: '',
  roleLevel,
  avatar: '',
  presence: 'online',
})

function openRoom() {
  const bridge = installFakeAppBridge()
  const told: unknown[] = []
  const tell = (name: string) => () => void told.push(name)
  const members = [member(1, 1), member(3, 3)]
  const binder = useVoiceRoomSignalBinder({
    getRoomId: () => 900,
    getHandlers: () => ({
      onMicUpdate: tell('mic'),
      onMemberChange: tell('member'),
      onAdminChange: tell('admin'),
      onRoomDestroy: tell('destroy'),
      onScreenShare: null,
      onOrderEvent: null,
      onVoiceRoomMove: (_move, verdict) => told.push(verdict),
    }),
    memberList: {
      members: () => members,
      // An administrator who has just come.
      reload: async () => void members.push(member(2, 2)),
    },
  })
  async function receive(from: string, signal: object, groupID = 'g1') {
    const payload = { data: JSON.stringify({ type: 'voice_room_update', ...signal }) }
    const data = [null, { type: 'TIMCustomElem', payload, from, groupID }]
    bridge.emit('im', 'onEvent', { type: ImEventType.MESSAGE_RECEIVED, data })
    await new Promise(setImmediate)
    return told.splice(0)
  }
  binder.bind('g1')
  return { ...binder, receive }
}

test.each([
  ['administrator', {}, ['obey']],
  ['t_1', { operator_im_user_id: 't_1' }, ['obey']],
  ['t_2', {}, ['obey']],
  ['t_3', {}, ['ask']],
  ['t_3', { operator_im_user_id: 't_1' }, []],
  ['t_9', {}, []],
])('a move that %s writes with %j is told with %j', async (from, claim, told) => {
  const { receive } = openRoom()
  const move = { type: 'voice_room_move', room_id: 901, channel_id: '31', target_im_user_id: 't_7' }
  expect(await receive(from, { ...move, ...claim })).toEqual(told)
})

test('only signals of the bound group and the room are followed', async () => {
  const { receive, bind, unbind } = openRoom()
  const update = { event: 'mic_update' }
  expect(await receive('administrator', update)).toEqual(['mic'])
  expect(await receive('administrator', { ...update, data: { room_id: 900 } })).toEqual(['mic'])
  expect(await receive('administrator', { ...update, data: { room_id: 901 } })).toEqual([])
  expect(await receive('administrator', update, 'g2')).toEqual([])
  bind('g2')
  expect(await receive('administrator', update, 'g1')).toEqual([])
  expect(await receive('administrator', update, 'g2')).toEqual(['mic'])
  unbind()
  expect(await receive('administrator', update, 'g2')).toEqual([])
})

test.each([
  [{ event: 'room_destroy' }, 'destroy'],
  [{ event: 'member_leave', data: { uid: 7, is_kick: 1 } }, 'member'],
])('members can’t end the user’s stay by writing %j', async (signal, told) => {
  const { receive } = openRoom()
  const listed = rowsOf([{ uid: 7 }], normalizeRoomMember)
  vi.mocked(getVoiceRoomMembers).mockResolvedValue({ list: listed })
  expect(await receive('t_3', signal)).toEqual([])
  expect(await receive('administrator', signal)).toEqual([told])
  vi.mocked(getVoiceRoomMembers).mockResolvedValue({ list: [] })
  expect(await receive('t_3', signal)).toEqual([told])
})
