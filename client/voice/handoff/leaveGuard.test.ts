import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { usePreferences } from '@/client/core/preferences/preferences'
import { skipNextLeaveGuard } from '@/client/core/router/leaveGuardSkip'
import { setCurrentVoiceRoomSession, type VoiceRoomSession } from '../session/state'
import { auditionRoom, orderRoom, textChannel, voiceRoom } from '../session/testing/voiceRoom'
import { useFloatingWindowStore } from './floatingWindow'
import { floatVoiceRoom } from './floatVoiceRoom'
import { leaveRoomOnArrival, voiceRoomLeaveGuard } from './leaveGuard'
import { leaveCurrentVoiceRoom } from './leaveRoom'

vi.mock('./leaveRoom')
vi.mock('./floatVoiceRoom')

const clubRoom = voiceRoom()

beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
  vi.mocked(floatVoiceRoom).mockResolvedValue(true)
  usePreferences().preferences.interaction.exitRoomBehavior = 'neverAsk'
})

async function openAt(path: string) {
  const component = {}
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/wallet', name: 'wallet', component },
      { path: '/mine', name: 'mine', component },
      { path: '/clubs/:clubId', name: 'club-home', component },
      { path: '/clubs/:clubId/channel', name: 'club-channel', component },
      { path: '/order-rooms/:orderRoomId', name: 'order-room-home', component },
    ],
  })
  await router.push(path)
  router.beforeEach(voiceRoomLeaveGuard)
  router.afterEach(leaveRoomOnArrival)
  return router
}

type Outcome = 'stays' | 'floats' | 'is left'

test.each<[VoiceRoomSession | null, boolean, string, string, Outcome]>([
  [clubRoom, false, '/mine', '/wallet', 'floats'],
  [clubRoom, true, '/mine', '/wallet', 'stays'],
  [clubRoom, false, '/clubs/12/channel', '/wallet', 'stays'],
  [clubRoom, false, '/wallet', '/clubs/12', 'stays'],
  [clubRoom, true, '/wallet', '/clubs/9', 'is left'],
  [clubRoom, true, '/wallet', '/order-rooms/8', 'is left'],
  [clubRoom, false, '/clubs/12/channel', '/order-rooms/8', 'is left'],
  [orderRoom, false, '/order-rooms/77', '/wallet', 'stays'],
  [orderRoom, true, '/wallet', '/order-rooms/77', 'stays'],
  [orderRoom, false, '/order-rooms/77', '/order-rooms/8', 'is left'],
  [orderRoom, false, '/order-rooms/77', '/clubs/12/channel', 'is left'],
  [auditionRoom, false, '/clubs/12', '/wallet', 'stays'],
  [textChannel, false, '/mine', '/clubs/9', 'stays'],
  [null, false, '/mine', '/order-rooms/8', 'stays'],
])('room %#, floated: %s; from %s to %s it %s', async (room, open, from, to, outcome) => {
  setCurrentVoiceRoomSession(room)
  useFloatingWindowStore().applyHostState({ open })
  const router = await openAt(from)
  await router.push(to)
  expect(router.currentRoute.value.path).toBe(to)
  expect(floatVoiceRoom).toHaveBeenCalledTimes(Number(outcome === 'floats'))
  expect(leaveCurrentVoiceRoom).toHaveBeenCalledTimes(Number(outcome === 'is left'))
})

test('who turns back after having agreed to leave is still in the room', async () => {
  setCurrentVoiceRoomSession(orderRoom)
  const router = await openAt('/order-rooms/77')
  void router.push('/order-rooms/8')
  await router.push('/order-rooms/77')
  await router.push('/wallet')
  expect(leaveCurrentVoiceRoom).not.toHaveBeenCalled()
})

test('who passes the guard once is asked the next time', async () => {
  setCurrentVoiceRoomSession(clubRoom)
  vi.mocked(floatVoiceRoom).mockResolvedValue(false)
  const router = await openAt('/mine')
  skipNextLeaveGuard()
  await router.push('/clubs/9')
  expect(leaveCurrentVoiceRoom).not.toHaveBeenCalled()
  await router.push('/wallet')
  expect(floatVoiceRoom).toHaveBeenCalledOnce()
  // The window couldn't open, so the room keeps its screen.
  expect(router.currentRoute.value.path).toBe('/clubs/9')
})
