import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { floatingOpenPayload } from '@/shared/ipc/floatingPayload'
import { getCurrentVoiceRoomSession, setCurrentVoiceRoomSession } from '../session/state'
import { orderRoom, textChannel, voiceRoom } from '../session/testing/voiceRoom'
import { applyLeaveDecision } from './decisions'
import { startVoiceFloatingKeeper } from './floatingKeeper'
import { isFloatingHostOpen, useFloatingWindowStore } from './floatingWindow'
import { floatVoiceRoom } from './floatVoiceRoom'
import { closeFloatingWindow } from './leaveRoom'

vi.mock('./floatingKeeper')
vi.mock('./leaveRoom')

let bridge: FakeAppBridge

beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
  bridge = installFakeAppBridge({ window: { openFloating: async () => ({ success: true }) } })
})

const crowd = Array.from({ length: 201 }, (_, id) => ({ id: `${id}`, name: '小满', role: '成员' }))

const unnamed = voiceRoom({
  target: { id: '31', roomId: 900, clubId: 0 },
  roomInfo: { room_name: ' ' },
})

test.each([
  [
    voiceRoom({ floatingMembers: crowd }),
    {
      title: '开黑一队',
      roomId: 900,
      clubId: 12,
      members: crowd.slice(0, 200),
      display: { title: '开黑一队', coverImageUrl: '' },
      returnTarget: { kind: 'club-channel', clubId: 12 },
    },
  ],
  [unnamed, { title: '语音房', roomId: 900, members: [] }],
  [orderRoom, { roomId: 77, returnTarget: { kind: 'order-room-home', orderRoomId: 77 } }],
])('the desktop process takes what it is told of a room (%#)', async (room, told) => {
  setCurrentVoiceRoomSession(room)
  expect(await floatVoiceRoom()).toBe(true)
  const payload = floatingOpenPayload.parse(bridge.window.openFloating.mock.lastCall?.[0])
  expect(payload).toMatchObject(told)
  const { roomId } = room.target
  expect(useFloatingWindowStore().hostState).toMatchObject({ open: true, roomId })
  expect(startVoiceFloatingKeeper).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ roomId, imGroupId: room.imGroupId }),
  )
})

test('a room whose window can’t open stays with its screen', async () => {
  const room = voiceRoom()
  setCurrentVoiceRoomSession(room)
  bridge.window.openFloating.mockRejectedValue(new Error('no window'))
  const clearPageRoomInfo = vi.fn()
  expect(await floatVoiceRoom({ clearPageRoomInfo })).toBe(false)
  expect(getCurrentVoiceRoomSession()).toBe(room)
  expect(isFloatingHostOpen()).toBe(false)
  expect(clearPageRoomInfo).not.toHaveBeenCalled()
  expect(startVoiceFloatingKeeper).not.toHaveBeenCalled()
})

test('a room that is left while its window opens doesn’t float', async () => {
  setCurrentVoiceRoomSession(voiceRoom())
  bridge.window.openFloating.mockImplementation(async () => {
    setCurrentVoiceRoomSession(null)
    return { success: true }
  })
  expect(await floatVoiceRoom({ minimizeMain: true })).toBe(true)
  expect(closeFloatingWindow).toHaveBeenCalledOnce()
  expect(bridge.window.minimizeToTray).not.toHaveBeenCalled()
  expect(startVoiceFloatingKeeper).not.toHaveBeenCalled()
})

test.each([
  [voiceRoom(), 'cancel', true, 'cancel', 'nothing'],
  [voiceRoom(), 'float', true, 'proceed', 'floats'],
  [voiceRoom(), 'auto-float', false, 'cancel', 'nothing'],
  [textChannel, 'auto-float', true, 'proceed', 'leaves'],
  [voiceRoom(), 'auto-leave', true, 'proceed', 'leaves'],
] as const)('of %# "%s" with a window: %s means "%s", %s', async (...given) => {
  const [room, decision, success, outcome, effect] = given
  setCurrentVoiceRoomSession(room)
  bridge.window.openFloating.mockResolvedValue({ success })
  const leavePageRoom = vi.fn()
  expect(await applyLeaveDecision(decision, { leavePageRoom })).toBe(outcome)
  expect(isFloatingHostOpen()).toBe(effect === 'floats')
  expect(leavePageRoom).toHaveBeenCalledTimes(Number(effect === 'leaves'))
})
