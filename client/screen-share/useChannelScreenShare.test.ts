import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type EffectScope, effectScope, ref, shallowRef } from 'vue'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { ApiError } from '@/client/core/http/apiError'
import { showToast } from '@/client/core/http/toast'
import { sendGroupCustomMessage } from '@/client/core/im/client'
import { useImStore } from '@/client/core/im/store'
import type { ImCredential } from '@/client/core/im/vocabulary'
import { useUserStore } from '@/client/core/stores/user'
import {
  clearPendingScreenShare,
  getPendingScreenShare,
} from '@/client/voice/handoff/screenShareExit'
import { leaveVoiceRoom } from '@/client/voice/session/leaveVoiceRoom'
import { setCurrentVoiceRoomSession } from '@/client/voice/session/state'
import { voiceRoom } from '@/client/voice/session/testing/voiceRoom'
import type { ScreenShareState } from '@/shared/ipc/TrtcIpc'
import { idleScreenShareState as idle } from '@/shared/trtc/idleState'
import { toActiveScreenShare, toScreenPackageInfo, toScreenSharePrepareResult } from './api/records'
import * as api from './api/screenShareApi'
import { useChannelScreenShare } from './useChannelScreenShare'

vi.mock('./api/screenShareApi')
vi.mock('@/client/core/http/onceOnline', async (original) => ({
  ...(await original()),
  isUnanswered: () => false,
  onceOnline: (_failure: unknown, again: () => unknown) => setTimeout(again, 2000),
}))
vi.mock('@/client/core/api/voice')
vi.mock('@/client/core/http/toast')
vi.mock('@/client/voice/session/tellWhyLeft')
vi.mock('@/client/core/im/client', async (original) => ({
  ...(await original<object>()),
  sendGroupCustomMessage: vi.fn(async () => {}),
}))

const me = { uid: 7, im_user_id: 't_7' }
const choice = {
  sourceId: 'window:1',
  resolution: '1080p',
  fps: 30,
  captureMouse: true,
  captureChildWindow: true,
  systemAudio: true,
} as const

const offline = new ApiError(-1, '网络异常')

/** What became of each share room on the server, and what the user's client asked it for. */
let rooms: Map<string, 'prepared' | 'streaming' | 'paused' | 'ended'>
let heard: string[]
/** A call or capture of that name waits for this. */
let holds: Record<string, Promise<void>>
let refusals: string[]

function serve(name: string, act: (room: string) => unknown) {
  return async (room: string, reason?: unknown) => {
    heard.push(typeof reason === 'string' ? `${name} ${reason}` : name)
    await holds[name]
    if (refusals.includes(name)) throw new ApiError(500, `${name} 失败`, { status: 500 })
    return act(room) as never
  }
}

const running = () => [...rooms].filter(([, state]) => ['streaming', 'paused'].includes(state))

function change(to: 'streaming' | 'paused' | 'ended') {
  return (room: string) => {
    if (rooms.get(room) !== 'ended') rooms.set(room, to)
    else if (to === 'streaming') throw new Error('屏享房间已关闭')
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  clearPendingScreenShare()
  useImStore().setCredential({ im_user_id: me.im_user_id } as ImCredential)
  useUserStore().profile = { uid: me.uid }
  rooms = new Map()
  heard = []
  holds = {}
  refusals = []
  vi.mocked(showToast).mockClear()
  vi.mocked(sendGroupCustomMessage).mockClear()

  const prepare = serve('prepare', () => {
    if (running().length > 0) throw new Error('您已有进行中的屏幕共享')
    const room_id = `share-${rooms.size + 1}`
    rooms.set(room_id, 'prepared')
    return toScreenSharePrepareResult({ room_id, package_type: 2 })
  })
  vi.mocked(api.prepareScreenShare).mockImplementation(() => prepare(''))
  vi.mocked(api.confirmScreenShare).mockImplementation(serve('confirm', change('streaming')))
  vi.mocked(api.resumeScreenShare).mockImplementation(serve('resume', change('streaming')))
  vi.mocked(api.pauseScreenShare).mockImplementation(serve('pause', change('paused')))
  vi.mocked(api.stopScreenShareSession).mockImplementation(serve('stop', change('ended')))
  vi.mocked(api.heartbeatScreenShare).mockImplementation(serve('heartbeat', () => {}))
  vi.mocked(api.getScreenPackageInfo).mockResolvedValue(toScreenPackageInfo({ package_type: 2 }))
  vi.mocked(api.getActiveScreenShares).mockImplementation(async () =>
    running().flatMap(([room_id, state]) => {
      const row = { ...me, room_id, is_streaming: state === 'streaming' }
      return toActiveScreenShare(row) ?? []
    }),
  )
})
afterEach(() => {
  for (const page of pages.splice(0)) page.stop()
  vi.useRealTimers()
})

const settle = () => vi.advanceTimersByTimeAsync(50)

/** The engine outlives the pages. */
function startEngine() {
  let state: ScreenShareState = idle
  const push = (next: Partial<ScreenShareState>) => {
    state = { ...idle, ...next }
    bridge.emit('trtc', 'onScreenShareState', state)
    return { success: !next.error, state, error: next.error }
  }
  const own = { ownerUserId: me.im_user_id, local: true }
  const bridge = installFakeAppBridge({
    trtc: {
      getScreenShareState: async () => state,
      startScreenShare: async ({ sourceId }) => {
        push({ ...own, phase: 'starting' })
        await holds.capture
        if (state.phase !== 'starting') return { success: false, state, error: '已取消' }
        if (sourceId === 'gone') return push({ phase: 'error', error: '屏幕共享源已失效' })
        return push({ ...own, phase: 'sharing', startedAt: Date.now() })
      },
      stopScreenShare: async () => {
        if (!state.local) return { success: false, state, error: '当前不是你发起的屏幕共享' }
        push({ ...own, phase: 'stopping' })
        return push(idle)
      },
      releaseScreenShareRoom: async () => {
        if (state.local) push(idle)
        return { success: true }
      },
    },
    window: { getScreenSharePopupState: async () => ({ open: false, payload: null }) },
  })
  return { bridge, push, isCapturing: () => state.local }
}

const pages: EffectScope[] = []

/** The page of a voice channel, which the user has entered. */
function openChannel() {
  const roomInfo = shallowRef<{ room_id: number } | null>(null)
  const activeRoomId = ref(900)
  const scope = effectScope()
  pages.push(scope)
  const share = scope.run(() =>
    useChannelScreenShare({
      roomInfo,
      activeRoomId,
      isVoiceChannel: ref(true),
      clubId: ref(12),
      canManageChannel: ref(true),
      getImGroupId: () => 'group-900',
    }),
  )
  if (!share) throw new Error('The page is closed')
  setCurrentVoiceRoomSession(voiceRoom())
  roomInfo.value = { room_id: 900 }
  const signal = (event: string, data: object = {}) =>
    share.handleSignal({ event: `screen_share_${event}`, data: { ...me, ...data } })

  async function switchRoom(): Promise<void> {
    roomInfo.value = null
    activeRoomId.value = 901
    await leaveVoiceRoom()
    roomInfo.value = { room_id: 901 }
  }
  return {
    ...share,
    signal,
    switchRoom,
    leave: () => leaveVoiceRoom(),
    floatRoom() {
      roomInfo.value = null
      scope.stop()
    },
  }
}

async function shareInChannel() {
  const engine = startEngine()
  const channel = openChannel()
  await settle()
  await channel.submitFromPicker(choice)
  heard = []
  return { ...engine, ...channel }
}
type Sharing = Awaited<ReturnType<typeof shareInChannel>>

const cardOf = ({ activeSessions }: Pick<Sharing, 'activeSessions'>) =>
  activeSessions.value.map(({ is_streaming }) => (is_streaming ? 'runs' : 'stopped'))[0] ?? 'gone'

test.each<[string, (share: Sharing) => unknown, string[], boolean, string]>([
  ['the stop button', (share) => share.screenShare.stopShare(), ['pause paused'], true, 'stopped'],
  ['its window, which closes', ({ push }) => push({}), ['pause paused'], true, 'stopped'],
  [
    'an error of the engine',
    ({ push }) => push({ phase: 'error', error: '坏了' }),
    ['pause capture_failed'],
    true,
    'stopped',
  ],
  ['the server', ({ signal }) => signal('stop'), ['pause capture_ended'], true, 'stopped'],
  [
    'the server by force',
    ({ signal }) => signal('stop', { reason: 'force_stopped' }),
    [],
    true,
    'stopped',
  ],
  ['its closing', ({ closeRoom }) => closeRoom(), ['stop'], false, 'gone'],
  [
    'two closings and a manager',
    (share) => {
      const manager = { target_im_user_id: me.im_user_id }
      const forced = { event: 'screen_share_force_offline', data: manager, sender: 'administrator' }
      return Promise.all([share.closeRoom(), share.closeRoom(), share.handleSignal(forced)])
    },
    ['stop'],
    false,
    'gone',
  ],
  [
    'a closing that fails',
    ({ closeRoom }) => {
      refusals = ['stop']
      return closeRoom()
    },
    ['stop'],
    false,
    'gone',
  ],
  ['the end of its room', ({ signal }) => signal('close'), [], false, 'gone'],
  ['a leave', ({ leave }) => leave(), ['stop'], false, 'gone'],
  ['another room', ({ switchRoom }) => switchRoom(), ['stop'], false, 'gone'],
])('a share ended by %s', async (_, end, calls, isRenewed, card) => {
  const share = await shareInChannel()
  expect([cardOf(share), share.isCapturing()]).toEqual(['runs', true])
  await end(share)
  await settle()
  expect(heard).toEqual(calls)
  expect([cardOf(share), share.isCapturing()]).toEqual([card, false])
  await vi.advanceTimersByTimeAsync(600_000)
  expect(heard.includes('heartbeat')).toBe(isRenewed)
})

test.each<[string, (share: Sharing) => unknown]>([
  [
    'whose pause got lost',
    ({ screenShare }) => {
      vi.mocked(api.pauseScreenShare).mockRejectedValueOnce(offline)
      return screenShare.stopShare()
    },
  ],
  [
    'whose start the server dealt with too late',
    async ({ screenShare, signal }) => {
      await screenShare.stopShare()
      rooms.set('share-1', 'streaming')
      await signal('start')
      await vi.advanceTimersByTimeAsync(1200)
    },
  ],
  [
    'whose window closes while the user is on another page',
    ({ floatRoom, push }) => {
      floatRoom()
      push({})
    },
  ],
])('nobody waits for the picture of a share %s', async (_, end) => {
  const share = await shareInChannel()
  await end(share)
  await vi.advanceTimersByTimeAsync(3000)
  expect([...rooms.values()]).toEqual(['paused'])
})

/** Answers how to let the named call or capture go on. */
function hold(name: string): () => void {
  let goOn = () => {}
  holds[name] = new Promise((resolve) => {
    goOn = resolve
  })
  return goOn
}

const givingUp: Record<string, (share: Sharing) => unknown> = {
  stopped: (share) => share.screenShare.stopShare(),
  closed: (share) => share.closeRoom(),
  'left behind': (share) => share.switchRoom(),
  'ended with its room': (share) => share.leave(),
}

test.each(
  ['prepare', 'capture', 'confirm', 'resume'].flatMap((step) =>
    Object.keys(givingUp).map((way) => [way, step] as const),
  ),
)('a share %s during its %s never comes back', async (way, step) => {
  const share = { ...startEngine(), ...openChannel() }
  await settle()
  if (step === 'resume') {
    await share.submitFromPicker(choice)
    await share.screenShare.stopShare()
  }
  const goOn = hold(step)
  void share.submitFromPicker(choice)
  await settle()
  // Before there is a capture, nothing can be stopped.
  if (step === 'prepare' && way === 'stopped') way = 'closed'
  void givingUp[way]?.(share)
  await settle()
  expect(share.isCapturing()).toBe(false)
  goOn()
  await vi.advanceTimersByTimeAsync(5000)
  expect(share.isCapturing()).toBe(false)
  expect([...rooms.values()]).not.toContain('streaming')
  expect(share.submitPending.value).toBe(false)
  expect(vi.mocked(showToast).mock.calls.filter(([, kind]) => kind === 'error')).toEqual([])
})

test('a second press does nothing', async () => {
  const { bridge, ...share } = { ...startEngine(), ...openChannel() }
  await settle()
  await Promise.all([share.entryClick(), share.entryClick()])
  expect(bridge.trtc.getScreenCaptureSources).toHaveBeenCalledTimes(1)
  await Promise.all([share.submitFromPicker(choice), share.submitFromPicker(choice)])
  expect(heard).toEqual(['prepare', 'confirm'])
  expect(cardOf(share)).toBe('runs')
})

test('who has stopped goes on in the same room', async () => {
  const share = await shareInChannel()
  await share.screenShare.stopShare()
  await share.submitFromPicker(choice)
  expect(heard).toEqual(['pause paused', 'resume'])
  // The server deals with the pause only now.
  rooms.set('share-1', 'paused')
  await share.signal('stop', { session_id: 'share-1', reason: 'paused' })
  expect([...rooms.values(), share.isCapturing()]).toEqual(['streaming', true])
})

test('a source that has gone locks nobody out', async () => {
  const share = await shareInChannel()
  await share.screenShare.stopShare()
  await share.submitFromPicker({ ...choice, sourceId: 'gone' })
  expect(showToast).toHaveBeenLastCalledWith('屏幕共享源已失效', 'error')
  await share.submitFromPicker(choice)
  expect(share.isCapturing()).toBe(true)
  expect(running()).toEqual([[share.localSessionId.value, 'streaming']])
  // What the server says of the room before comes late.
  await share.signal('close', { session_id: 'share-1' })
  await share.signal('stop', { session_id: 'share-1' })
  expect([cardOf(share), share.isCapturing()]).toEqual(['runs', true])
})

test('a capture that ends before the server confirms it leaves no running share there', async () => {
  const share = { ...startEngine(), ...openChannel() }
  await settle()
  const goOn = hold('confirm')
  void share.submitFromPicker(choice)
  await settle()
  share.push({ phase: 'error', error: '坏了' })
  goOn()
  await settle()
  expect([...rooms.values()]).toEqual(['paused'])
})

test.each(['stop', 'close', 'expire_warn'])(
  'nobody else can write "%s" about the share of the user',
  async (event) => {
    const share = await shareInChannel()
    const room = { session_id: 'share-1', expire_in: 150 }
    for (const named of [{ uid: me.uid }, room, { ...room, uid: me.uid }]) {
      const data = { im_user_id: 't_9', ...named }
      await share.handleSignal({ event: `screen_share_${event}`, data, sender: 't_9' })
      await share.handleSignal({ event: `screen_${event}`, data, sender: 't_9' })
    }
    expect([cardOf(share), share.isCapturing(), heard]).toEqual(['runs', true, []])
  },
)

test('a closed share is forgotten, even if the list told of it meanwhile', async () => {
  const share = { ...startEngine(), ...openChannel() }
  rooms.set('kept', 'paused')
  await settle()
  const goOn = hold('stop')
  void share.closeRoom()
  await share.signal('start')
  await vi.advanceTimersByTimeAsync(1200)
  expect(getPendingScreenShare()).toBeDefined()
  goOn()
  await settle()
  expect([cardOf(share), getPendingScreenShare()]).toEqual(['gone', undefined])
})

test.each<[string, (share: Sharing) => unknown, string[]]>([
  ['stop', (share) => share.closeRoom(), ['ended', 'streaming']],
  ['pause', (share) => share.screenShare.stopShare(), ['streaming']],
])('a share begins after the last one, however late the server hears its %s', async (...how) => {
  const [call, end, states] = how
  const share = await shareInChannel()
  const goOn = hold(call)
  void end(share)
  await settle()
  void share.submitFromPicker(choice)
  await settle()
  goOn()
  await settle()
  expect([...rooms.values()]).toEqual(states)
  expect([cardOf(share), share.isCapturing()]).toEqual(['runs', true])
})

test('whoever has closed a share without a line shares again, and what is late ends nothing', async () => {
  const share = await shareInChannel()
  refusals = ['stop']
  await share.closeRoom()
  expect(vi.mocked(showToast).mock.lastCall?.[1]).toBe('warning')
  refusals = []
  await share.submitFromPicker(choice)
  expect([...rooms.values()]).toEqual(['ended', 'streaming'])

  // Only one of two calls gets through.
  refusals = ['pause']
  await share.screenShare.stopShare()
  await share.submitFromPicker(choice)
  refusals = []
  await vi.advanceTimersByTimeAsync(3000)
  expect([...rooms.values()]).toEqual(['ended', 'streaming'])
})

test.each([
  ['the list is read', (share: Sharing) => share.signal('start')],
  [
    'the user comes back to the page',
    (share: Sharing) => {
      share.floatRoom()
      openChannel()
    },
  ],
])('a closed share is over, though %s before the server has heard', async (_, readList) => {
  const share = await shareInChannel()
  const goOn = hold('stop')
  refusals = ['stop']
  void share.closeRoom()
  await readList(share)
  await vi.advanceTimersByTimeAsync(1200)
  goOn()
  await settle()
  refusals = []
  await vi.advanceTimersByTimeAsync(3000)
  expect([...rooms.values()]).toEqual(['ended'])
})

test('a share that the server still keeps is gone on with', async () => {
  const share = { ...startEngine(), ...openChannel() }
  await settle()
  rooms.set('kept', 'paused')
  await share.submitFromPicker(choice)
  expect(heard).toEqual(['resume'])
})

test('a share is renewed while its room floats, and the next page takes it over', async () => {
  const { isCapturing, floatRoom } = await shareInChannel()
  floatRoom()
  await vi.advanceTimersByTimeAsync(600_000)
  expect([heard, isCapturing()]).toEqual([['heartbeat'], true])

  const next = openChannel()
  await vi.advanceTimersByTimeAsync(2000)
  expect(next.localSessionId.value).toBe('share-1')
  await vi.advanceTimersByTimeAsync(600_000)
  expect(heard).toEqual(['heartbeat', 'heartbeat'])
})

test('whoever comes back sees the own share, though its list fails at first', async () => {
  const { floatRoom } = await shareInChannel()
  floatRoom()
  vi.mocked(api.getActiveScreenShares).mockRejectedValueOnce(new Error('offline'))
  const next = openChannel()
  await vi.advanceTimersByTimeAsync(6000)
  expect(cardOf(next)).toBe('runs')
})

test('a share that ended while messaging was away is gone once it is back', async () => {
  useUserStore().profile = { uid: 8 }
  useImStore().setCredential({ im_user_id: 't_8' } as ImCredential)
  rooms.set('share-1', 'streaming')
  const { bridge } = startEngine()
  const channel = openChannel()
  await settle()
  expect(cardOf(channel)).toBe('runs')

  const tell = (status: string) =>
    bridge.emit('im', 'onEvent', { type: 'connection', data: { status } })
  tell('offline')
  rooms.set('share-1', 'ended')
  tell('online')
  await settle()
  expect(cardOf(channel)).toBe('gone')
})

test('a lease is renewed at the third try, or the user is told', async () => {
  await shareInChannel()
  refusals = ['heartbeat']
  await vi.advanceTimersByTimeAsync(606_999)
  expect(heard).toEqual(['heartbeat', 'heartbeat'])
  await vi.advanceTimersByTimeAsync(1)
  expect(showToast).toHaveBeenLastCalledWith('屏享续租失败，分享可能到期自动结束', 'warning')
})

test('a room that the list told of too late is found once the server refuses another', async () => {
  const share = { ...startEngine(), ...openChannel() }
  await settle()
  rooms.set('kept', 'streaming')
  vi.mocked(api.getActiveScreenShares).mockRejectedValueOnce(new Error())
  await share.submitFromPicker(choice)
  expect(heard).toEqual(['prepare', 'resume'])
  expect(vi.mocked(showToast).mock.calls.map(([, kind]) => kind)).toEqual(['success'])
})

test.each([
  [{ expire_in: 150 }, '屏幕共享本次共享时长即将用尽，约 3 分钟后自动结束', 150],
  [
    { remain_seconds: 20, reason: 'heartbeat' },
    '屏幕共享共享租约即将到期，约 1 分钟后自动结束',
    20,
  ],
  [{}, '屏幕共享即将自动结束', undefined],
])('the sharer of a free package is warned of %o', async (data, text, seconds) => {
  vi.mocked(api.getScreenPackageInfo).mockResolvedValue(toScreenPackageInfo(null))
  const share = await shareInChannel()
  const warning = { ...me, session_id: 'share-1', ...data }
  await share.handleSignal({ event: 'screen_expire_warn', data: warning })
  expect(showToast).toHaveBeenLastCalledWith(text, 'warning')
  expect(share.expireWarning.value?.remainSeconds).toBe(seconds)
  await vi.advanceTimersByTimeAsync(200_000)
  expect(share.expireWarning.value?.remainSeconds).toBe(seconds && 0)
})

test('with a paid package the lease is renewed without a word', async () => {
  const share = await shareInChannel()
  vi.mocked(showToast).mockClear()
  await share.handleSignal({ event: 'screen_expire_warn', data: { ...me, expire_in: 150 } })
  expect([heard, vi.mocked(showToast).mock.calls]).toEqual([['heartbeat'], []])
})
