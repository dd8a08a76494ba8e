import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { consumeLeaveGuardSkip } from '@/client/core/router/leaveGuardSkip'
import { useFloatingWindowStore } from '@/client/voice/handoff/floatingWindow'
import { leaveCurrentVoiceRoom } from '@/client/voice/handoff/leaveRoom'
import { isScreenShareActive } from '@/client/voice/handoff/screenShareExit'
import { useVoiceLeaveConfirm } from '@/client/voice/handoff/useVoiceLeaveConfirm'
import { setCurrentVoiceRoomSession, type VoiceRoomSession } from '@/client/voice/session/state'
import { orderRoom, textChannel, voiceRoom } from '@/client/voice/session/testing/voiceRoom'
import type { FloatingReturnTarget } from '@/shared/ipc/floatingPayload'
import { idleScreenShareState } from '@/shared/trtc/idleState'
import { eventually } from '@/standins/eventually'
import { useVoiceHostBar } from './useVoiceHostBar'
import { useVoiceHostBarVisibility } from './useVoiceHostBarVisibility'

vi.mock('@/client/voice/handoff/screenShareExit')
vi.mock('@/client/voice/handoff/leaveRoom')

const clubRoom = voiceRoom()

const component = {}
let bridge: FakeAppBridge

async function openAt(path: string) {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', name: 'home', component },
      { path: '/clubs/:clubId', name: 'club-home', component },
      { path: '/clubs/:clubId/channel', name: 'club-channel', component },
      { path: '/order-rooms/:orderRoomId', name: 'order-room-home', component },
    ],
  })
  const app = createApp(component).use(router)
  await router.push(path)
  return { router, inApp: <Result>(use: () => Result) => app.runWithContext(use) }
}

const float = (returnTarget?: FloatingReturnTarget, title = '') =>
  useFloatingWindowStore().applyHostState({
    open: true,
    display: { title, coverImageUrl: '' },
    returnTarget,
  })

beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
  bridge = installFakeAppBridge()
  setCurrentVoiceRoomSession(null)
  consumeLeaveGuardSkip()
})

test.each([
  ['/', null, false],
  ['/', clubRoom, true],
  ['/clubs/12', clubRoom, true],
  ['/clubs/12/channel', clubRoom, false],
  ['/clubs/9', clubRoom, false],
  ['/order-rooms/5', clubRoom, false],
  ['/', textChannel, false],
])('at %s the pill stands for the room out of sight (%#)', async (path, session, visible) => {
  setCurrentVoiceRoomSession(session)
  const { inApp } = await openAt(path)
  const { showVoiceHostBar, hostBarLeadingWidthPx } = inApp(useVoiceHostBarVisibility)
  expect(showVoiceHostBar.value).toBe(visible)
  float()
  expect([showVoiceHostBar.value, hostBarLeadingWidthPx.value]).toEqual([true, 176])
})

test.each([
  [null, '', '语音房托管中', '房'],
  [clubRoom, ' ', '开黑一队', '开'],
  [clubRoom, ' 🎮 大厅 ', '🎮 大厅', '🎮'],
])('the pill names the room (%#)', async (session, told, title, initial) => {
  setCurrentVoiceRoomSession(session)
  float(undefined, told)
  const bar = (await openAt('/')).inApp(useVoiceHostBar)
  expect([bar.title.value, bar.initial.value]).toEqual([title, initial])
})

test('the pill tells from page to page whether the screen is shared', async () => {
  const shared = { ...idleScreenShareState, phase: 'sharing', ownerUserId: 't_7' } as const
  bridge.trtc.getScreenShareState.mockResolvedValue({ ...shared, local: true })
  const { isSharing } = (await openAt('/')).inApp(useVoiceHostBar)
  await eventually(() => expect(isSharing.value).toBe(true))
  bridge.emit('trtc', 'onScreenShareState', { ...shared, ownerUserId: 't_8' })
  expect(isSharing.value).toBe(false)
})

test.each<[string, FloatingReturnTarget | undefined, VoiceRoomSession | null, string, boolean]>([
  ['/', { kind: 'club-channel', clubId: 12 }, null, '/clubs/12/channel', true],
  ['/', undefined, clubRoom, '/clubs/12/channel', true],
  [
    '/',
    { kind: 'order-room-home', orderRoomId: 77, orderNo: 'NO1' },
    null,
    '/order-rooms/77?order_no=NO1',
    true,
  ],
  ['/clubs/12/channel', { kind: 'club-channel', clubId: 12 }, null, '/clubs/12/channel', false],
])('from %s back to %o (%#)', async (path, target, session, destination, passesGuard) => {
  setCurrentVoiceRoomSession(session)
  if (target) float(target)
  bridge.window.closeFloating.mockRejectedValue(new Error('gone'))
  const { router, inApp } = await openAt(path)
  await inApp(useVoiceHostBar).returnToRoom()
  expect(router.currentRoute.value.fullPath).toBe(destination)
  expect(consumeLeaveGuardSkip()).toBe(passesGuard)
  expect(bridge.window.closeFloating).toHaveBeenCalledOnce()
  expect(bridge.window.showMain).toHaveBeenCalledOnce()
})

test.each([
  [clubRoom, false, '退出后将离开当前语音频道。'],
  [orderRoom, false, '退出后将离开当前订单语聊房。'],
  [orderRoom, true, '屏幕分享'],
])('leaving asks first, and only "leave" leaves (%#)', async (session, isSharing, question) => {
  setCurrentVoiceRoomSession(session)
  vi.mocked(isScreenShareActive).mockResolvedValue(isSharing)
  const { leaveRoom } = (await openAt('/')).inApp(useVoiceHostBar)
  const asked = useVoiceLeaveConfirm()

  for (const choice of ['cancel', 'leave'] as const) {
    expect(leaveCurrentVoiceRoom).not.toHaveBeenCalled()
    const leaving = leaveRoom()
    await eventually(() => expect(asked.pendingConfirm?.description).toContain(question))
    expect(asked.pendingConfirm?.allowFloat).toBe(false)
    asked.resolve(choice)
    await leaving
  }
  expect(leaveCurrentVoiceRoom).toHaveBeenCalledOnce()
})
