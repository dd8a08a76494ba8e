import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { setCurrentVoiceRoomSession } from '../session/state'
import { textChannel, voiceRoom } from '../session/testing/voiceRoom'
import {
  floatingDisplayOf,
  floatingReturnTargetOf,
  markFloatingHostOpen,
  useFloatingWindowStore,
  withFloatingDefaults,
} from './floatingWindow'

const returnTarget = { kind: 'order-room-home', orderNo: 'NO1' } as const
const orderRoom = voiceRoom({
  target: { id: 'order-room-77', roomId: 901 },
  hostContext: { title: '陪玩订单', coverImageUrl: ' c.png ', returnTarget },
})

beforeEach(() => {
  setActivePinia(createPinia())
  setCurrentVoiceRoomSession(null)
})

test.each([
  [voiceRoom(), { title: '开黑一队', coverImageUrl: '' }],
  [orderRoom, { title: '陪玩订单', coverImageUrl: 'c.png' }],
  [
    voiceRoom({ roomInfo: {}, hostContext: { title: ' ' } }),
    { title: '语音房', coverImageUrl: '' },
  ],
  [null, { title: '语音房', coverImageUrl: '' }],
])('a room shows outside its screen as named (%#)', (room, display) => {
  expect(floatingDisplayOf(room, ' 语音房 ')).toEqual(display)
})

test.each([
  [voiceRoom(), { kind: 'club-channel', clubId: 12 }],
  [orderRoom, { kind: 'order-room-home', orderRoomId: 77, orderNo: 'NO1' }],
  [
    voiceRoom({ target: { id: 'order-room-0', roomId: 9, clubId: 3 } }),
    { kind: 'club-channel', clubId: 3 },
  ],
  [voiceRoom({ target: { id: 'audition-room-5', roomId: 9 } }), undefined],
  [null, undefined],
])('the way back leads to the room’s own screen (%#)', (room, target) => {
  expect(floatingReturnTargetOf(room)).toEqual(target)
})

test('defaults fill only what the caller left open', () => {
  setCurrentVoiceRoomSession(voiceRoom())
  const display = { title: '自定义', coverImageUrl: '' }
  expect(withFloatingDefaults({ kind: 'voice', title: '房间', display })).toEqual({
    kind: 'voice',
    title: '房间',
    display,
    returnTarget: { kind: 'club-channel', clubId: 12 },
  })
})

test('only a voice room counts as floated', () => {
  const store = useFloatingWindowStore()
  markFloatingHostOpen(textChannel)
  markFloatingHostOpen()
  expect(store.isFloatingWindowOpen).toBe(false)
  markFloatingHostOpen(orderRoom)
  expect(store.hostState).toMatchObject({ open: true, kind: 'orderRoom', roomId: 901, clubId: 0 })
  expect(store.hostDisplay?.title).toBe('陪玩订单')
})
