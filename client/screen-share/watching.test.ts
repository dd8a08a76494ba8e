/*
 * Tests useChannelScreenShare against fakes of the server, the engine and the small window. The
 * fakes share the variables at the top of the module: the API mocks read shares and change joined,
 * the bridge changes target and popup, and push tells the page what the engine does. The tests
 * overwrite these freely, so beforeEach resets them all. A test opens the channel, holds or
 * refuses a call or sends a signal, and then compares what the user, the server and the engine
 * hold to be watched. Time is faked, so a timer fires only when a test advances it.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { showToast } from '@/client/core/http/toast'
import { useImStore } from '@/client/core/im/store'
import type { ImCredential } from '@/client/core/im/vocabulary'
import type { ScreenShareState } from '@/shared/ipc/TrtcIpc'
import type { ScreenSharePopupPayload } from '@/shared/ipc/WindowIpc'
import { idleScreenShareState as idle } from '@/shared/trtc/idleState'
import {
  toActiveScreenShare,
  toScreenPackageInfo,
  toScreenRoomAudiences,
  toScreenShareJoinResult,
} from './api/records'
import * as api from './api/screenShareApi'
import { useChannelScreenShare } from './useChannelScreenShare'

// Vitest hoists these calls above the imports, so api and showToast are already the mocks that
// beforeEach sets up.
vi.mock('./api/screenShareApi')
vi.mock('@/client/core/http/toast')

/**
 * The list of shares cuts off the t_ to get the uid, so anna is uid 1 wherever a signal names her
 * by number.
 */
const [me, anna, ben, guest] = ['t_7', 't_1', 't_2', 't_9']

/** Who shares in which voice room; a share room is named by its sharer. */
let shares: Record<number, { im_user_id: string; room_id: string; is_streaming?: boolean }[]>
/** What the server counts: who watches is the user alone. */
let joined: string[]
/** A call about that room waits for this. */
let holds: Record<string, Promise<void>>
/**
 * A room id such as ben-1 makes the server refuse the join; a user id such as t_2 makes the engine
 * refuse to show that sharer.
 */
let refusals: string[]
/** The share that the engine shows; null after a leave. */
let target: string | null
let state: ScreenShareState
let popup: ScreenSharePopupPayload | null
let bridge: ReturnType<typeof installFakeAppBridge>

/**
 * The promise runs its executor at once, so goOn is the real resolver by the time it is returned.
 * The name is a share room for a join, or the voice room's number as text, such as 900, for the
 * list.
 */
function hold(name: string): () => void {
  let goOn = () => {}
  holds[name] = new Promise((resolve) => {
    goOn = resolve
  })
  return goOn
}

function push(next: Partial<ScreenShareState>): void {
  // Starts from idle, not from the last state: what next leaves out, such as local, falls back.
  state = { ...idle, ...next }
  bridge.emit('trtc', 'onScreenShareState', state)
}

/** Whom the user watches besides, the engine shows again. */
function endOwnShare(error?: string): void {
  if (error) push({ phase: 'error', error })
  // With target null no share matches, and the engine goes idle.
  const watched = shares[900]?.find(({ room_id }) => room_id === target)
  push(watched ? { phase: 'sharing', ownerUserId: watched.im_user_id } : idle)
}

function closePopup(): void {
  // Cleared before the event, so that whoever asks for the popup's state on hearing it is told
  // that it is closed.
  popup = null
  bridge.emit('window', 'onScreenSharePopupClosed', undefined as never)
}

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  useImStore().setCredential({ im_user_id: me } as ImCredential)
  shares = {
    900: [
      { im_user_id: anna, room_id: 'anna-1' },
      { im_user_id: ben, room_id: 'ben-1' },
    ],
  }
  joined = []
  holds = {}
  refusals = []
  target = null
  state = idle
  popup = null
  vi.mocked(showToast).mockClear()
  vi.mocked(api.getScreenPackageInfo).mockResolvedValue(toScreenPackageInfo({}))
  vi.mocked(api.getActiveScreenShares).mockClear()
  vi.mocked(api.getActiveScreenShares).mockImplementation(async (room) => {
    // Built before the wait: a held call answers with the shares as they were when it was asked,
    // which is how a test gets an outdated answer.
    const listed = (shares[room] ?? []).flatMap((row) => {
      const uid = row.im_user_id.slice('t_'.length)
      return toActiveScreenShare({ uid, ...row }) ?? []
    })
    await holds[room]
    return listed
  })
  vi.mocked(api.joinScreenRoom).mockImplementation(async (room) => {
    // The wait comes before the refusal and the entry in joined, so a held join counts on the
    // server only once it goes on, even if the page has chosen another share by then.
    await holds[room]
    if (refusals.includes(room)) throw new Error('该屏享观看人数已满')
    joined = [...joined.filter((one) => one !== room), room]
    return toScreenShareJoinResult({ room_id: room, user_sig: 'sig', sdk_app_id: 1 })
  })
  // Leaving a room that was not joined does no harm and is not reported.
  vi.mocked(api.leaveScreenRoom).mockImplementation(async (room) => {
    joined = joined.filter((one) => one !== room)
    return true
  })
  vi.mocked(api.getScreenRoomAudiences).mockClear()
  vi.mocked(api.getScreenRoomAudiences).mockImplementation(async () =>
    toScreenRoomAudiences({ online_count: 3, list: [{ uid: 9, nickname: '小满' }] }),
  )
  bridge = installFakeAppBridge({
    trtc: {
      getScreenShareState: async () => state,
      setScreenShareViewTarget: async (wanted) => {
        // A refusal leaves target and state as they were. The join has already happened by then,
        // and it is for the page to undo it.
        if (wanted && refusals.includes(wanted.trtcUserId)) {
          return { success: false, error: '网络不通' }
        }
        target = wanted?.subRoomId ?? null
        // While the user's own share runs, the target changes without a new state, so the engine
        // goes on reporting the own share.
        if (!state.local) push(wanted ? { phase: 'sharing', ownerUserId: wanted.trtcUserId } : idle)
        return { success: true }
      },
      stopScreenShare: async () => {
        endOwnShare()
        return { success: true, state }
      },
      releaseScreenShareRoom: async () => {
        // Releasing ends only a share of the user's own; a watched one stays.
        if (state.local) endOwnShare()
        return { success: true }
      },
    },
    window: {
      getScreenSharePopupState: async () => ({ open: popup !== null, payload: popup }),
      openScreenSharePopup: async (payload) => {
        // An open window keeps its share: opening it for another one has no effect until it is
        // closed.
        popup ??= payload
        return { success: true }
      },
      closeScreenSharePopup: async () => {
        // The window takes a moment.
        setTimeout(closePopup, 10)
        return { success: true }
      },
    },
  })
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * Long enough for the window's 10 ms to close, and far short of the 1200 ms after which a signal
 * makes the page read the shares again.
 */
const settle = () => vi.advanceTimersByTimeAsync(50)

async function openChannel() {
  const activeRoomId = ref(900)
  // Stands in for the component that would own the composable; stopping it runs the clean-up of a
  // page that is left.
  const scope = effectScope()
  const share = scope.run(() =>
    useChannelScreenShare({
      roomInfo: ref(null),
      activeRoomId,
      isVoiceChannel: ref(true),
      clubId: ref(12),
      canManageChannel: ref(false),
      getImGroupId: () => 'group-900',
    }),
  )
  if (!share) throw new Error('The page is closed')
  await settle()
  // The sender defaults to administrator, so a test about who may say something has to name one. A
  // room_id in data would replace 900.
  const signal = (event: string, data: object, sender = 'administrator') =>
    share.handleSignal({ event, data: { room_id: 900, ...data }, sender })
  return { ...share, activeRoomId, signal, leavePage: () => scope.stop() }
}
type Channel = Awaited<ReturnType<typeof openChannel>>

async function watchAnna(): Promise<Channel> {
  const channel = await openChannel()
  await channel.startViewing('anna-1')
  // Checks the starting point, so that a test which ends with nothing watched can't pass just
  // because nothing ever was.
  expect(watched(channel)).toEqual({ shown: 'anna-1', joined: ['anna-1'], target: 'anna-1' })
  return channel
}

/** For the user, the server and the engine. */
const watched = ({ viewing, viewSession }: Channel) => ({
  shown: viewing.value ? viewSession.value?.session_id : undefined,
  joined,
  target,
})
const nothing = { shown: undefined, joined: [], target: null }
const sharers = ({ activeSessions }: Channel) =>
  activeSessions.value.map(({ im_user_id }) => im_user_id)

// The second choice is awaited while the first join still hangs, so it must not queue behind it.
// Once goOn lets that join through, the server counts the user in anna-1 as well, and the page has
// to leave it again.
test('of two quick choices the last one wins, however slow the first is', async () => {
  const channel = await openChannel()
  const goOn = hold('anna-1')
  void channel.startViewing('anna-1')
  await settle()
  await channel.startViewing('ben-1')
  goOn()
  await settle()
  expect(watched(channel)).toEqual({ shown: 'ben-1', joined: ['ben-1'], target: 'ben-1' })
})

// Here the late join is the one given up: ben-1 enters joined only after anna-1 was chosen again,
// and must be gone at the end without taking anna-1 along.
test('who goes back before the next share is there still watches the first', async () => {
  const channel = await watchAnna()
  const goOn = hold('ben-1')
  void channel.startViewing('ben-1')
  await settle()
  await channel.startViewing('anna-1')
  goOn()
  await settle()
  expect(watched(channel)).toEqual({ shown: 'anna-1', joined: ['anna-1'], target: 'anna-1' })
})

// The second call arrives while the first still waits for its join, and must not cancel it. The
// fake lists a room once however often it is joined, so this checks the outcome and not the number
// of calls.
test('a share chosen twice is watched once', async () => {
  const channel = await openChannel()
  const goOn = hold('anna-1')
  void channel.startViewing('anna-1')
  void channel.startViewing('anna-1')
  await settle()
  goOn()
  await settle()
  expect(watched(channel)).toEqual({ shown: 'anna-1', joined: ['anna-1'], target: 'anna-1' })
})

// The full room fails before ben-1 is in joined, the engine after it, so the second row also needs
// the new room to be left. In both, the choice has already given up anna-1, and it isn't taken up
// again.
test.each([
  ['a full room', 'ben-1', '该屏享观看人数已满'],
  ['an engine that fails', ben, '网络不通'],
])('%s leaves nothing joined, not even the share before', async (_, refused, told) => {
  const channel = await watchAnna()
  refusals = [refused]
  await channel.startViewing('ben-1')
  await settle()
  expect(showToast).toHaveBeenLastCalledWith(told, 'error')
  expect(watched(channel)).toEqual(nothing)
})

test('nobody takes up a viewer’s place whom the server let in without an answer', async () => {
  const channel = await openChannel()
  vi.mocked(api.joinScreenRoom).mockImplementationOnce(async (room) => {
    // The server has counted the viewer although the call fails, so a failed join has to be
    // followed by a leave.
    joined = [room]
    throw new Error('网络异常')
  })
  await channel.startViewing('anna-1')
  await settle()
  expect(joined).toEqual([])
  // Or long after the user was told that it failed.
  joined = ['anna-1']
  // The signal names the user as a viewer of a share that this page does not watch, and the page
  // answers it by leaving that room.
  const late = { session_id: 'anna-1', viewer_im_user_id: me, action: 'enter' }
  await channel.signal('screen_share_view', late)
  await settle()
  expect(joined).toEqual([])
})

test('a share that pauses cannot be watched', async () => {
  shares[900] = [{ im_user_id: anna, room_id: 'anna-1', is_streaming: false }]
  const channel = await openChannel()
  await channel.startViewing('anna-1')
  expect(showToast).toHaveBeenLastCalledWith('分享者已暂停推流，稍后再试', 'info')
  expect(watched(channel)).toEqual(nothing)
})

// Each row ends the share from another side, and what counts is that the server is told: joined
// must be empty. The rows that need more than a moment wait for it themselves, and end is awaited
// for that.
test.each<[string, (channel: Channel) => unknown]>([
  ['the engine loses the picture', () => push(idle)],
  ['the sharer leaves the room', ({ notifyMemberLeft }) => notifyMemberLeft({ uid: 1 })],
  ['the sharer pauses', ({ signal }) => signal('screen_share_stop', { im_user_id: anna }, anna)],
  ['the share ends', ({ signal }) => signal('screen_share_close', { im_user_id: anna })],
  [
    'too many watch',
    ({ signal }) => {
      const rejected = { screen_room_id: 'anna-1', target_im_user_id: me }
      return signal('screen_share_view_reject', rejected)
    },
  ],
  [
    'the list no longer has it',
    ({ signal }) => {
      shares[900] = []
      // The signal carries no sharer and only prompts a new reading of the list, 1200 ms later,
      // which then comes back empty.
      void signal('screen_share_start', {})
      return vi.advanceTimersByTimeAsync(1200)
    },
  ],
  ['the page is left', ({ leavePage }) => leavePage()],
])('watching ends when %s', async (_, end) => {
  const channel = await watchAnna()
  await end(channel)
  await settle()
  expect(joined).toEqual([])
})

// The signals fail for different reasons: the sender speaks for somebody else, the share is only
// prepared, or the rejection is meant for another viewer. In the last two rows anna speaks for
// herself, but about session anna-0, while her present one is anna-1.
test.each<[string, object, string]>([
  ['screen_share_start', { session_id: 'x', uid: 1, status: 'active', im_user_id: anna }, guest],
  ['screen_share_start', { session_id: 'x', uid: 9, status: 'prepared', im_user_id: guest }, guest],
  ['screen_share_stop', { im_user_id: anna }, guest],
  ['screen_share_close', { im_user_id: anna }, ben],
  ['screen_share_view_reject', { session_id: 'anna-1', target_im_user_id: me }, guest],
  ['screen_share_view_reject', { session_id: 'anna-1', target_im_user_id: ben }, anna],
  ['screen_expire_warn', { session_id: 'anna-1', im_user_id: guest, expire_in: 9 }, guest],
  // Missed for a while: she shares in another room by now.
  ['screen_share_stop', { session_id: 'anna-0', im_user_id: anna }, anna],
  ['screen_share_close', { session_id: 'anna-0', im_user_id: anna }, anna],
])('%s %o of %s changes nothing', async (event, data, sender) => {
  const channel = await watchAnna()
  // Compared within settle, before a signal could bring a new list from the server, so a
  // difference could only come from the signal itself.
  const before = channel.activeSessions.value
  await channel.signal(event, data, sender)
  await settle()
  expect(channel.activeSessions.value).toEqual(before)
  expect(watched(channel)).toEqual({ shown: 'anna-1', joined: ['anna-1'], target: 'anna-1' })
  expect(channel.expireWarning.value).toBeNull()
})

test('whether a sharer has left is for the server to say when another member does', async () => {
  const channel = await watchAnna()
  const tell = () => {
    // The uid is anna's, but the user id and the sender are guest's. On such mixed word the page
    // must not end her share, only ask for the list again.
    channel.notifyMemberLeft({ im_user_id: guest, uid: 1 }, guest)
    return vi.advanceTimersByTimeAsync(1200)
  }
  await tell()
  expect(watched(channel)).toEqual({ shown: 'anna-1', joined: ['anna-1'], target: 'anna-1' })
  // The same message now ends the view, because this time the server's list no longer has her.
  shares[900] = []
  await tell()
  expect(watched(channel)).toEqual(nothing)
})

// The engine drops the own share and returns to the watched one, as target still says anna-1. The
// page has to take that as the same view going on, not as an end and a new start.
test.each<[string, (channel: Channel) => unknown]>([
  ['stopped', ({ screenShare }) => screenShare.stopShare()],
  ['closed', ({ closeRoom }) => closeRoom()],
  ['broken off', () => endOwnShare('坏了')],
])('a watched share stays where it is shown when the own one is %s', async (_, end) => {
  const channel = await watchAnna()
  channel.viewAsCard()
  await channel.enterPopup('安娜')
  push({ phase: 'sharing', ownerUserId: me, local: true })
  await settle()
  // Forgets the join made by watchAnna, so that a second one would show up below.
  vi.mocked(api.joinScreenRoom).mockClear()
  // Not awaited, to look at the page one tick into the ending: the view must not flicker off in
  // between.
  void end(channel)
  await nextTick()
  expect(channel.viewing.value).toBe(true)
  await settle()
  expect(watched(channel)).toEqual({ shown: 'anna-1', joined: ['anna-1'], target: 'anna-1' })
  expect([popup?.subRoomId, channel.viewMode.value]).toEqual(['anna-1', 'card'])
  expect(api.joinScreenRoom).not.toHaveBeenCalled()
  // Without an own share to explain it, the same idle state does end the view.
  push(idle)
  await settle()
  expect(watched(channel)).toEqual(nothing)
})

// With 900 the newer answer is about the same room, so comparing rooms is not enough to drop the
// older one; with 901 the user has moved to another room meanwhile.
test.each([900, 901])(
  'an older answer about the shares never replaces a newer one of %i',
  async (room) => {
    const goOn = hold('900')
    const channel = await openChannel()
    // Only later calls go unheld. The first one already waits on its promise, which goOn still
    // resolves.
    holds = {}
    shares = { [room]: [{ im_user_id: guest, room_id: 'guest-1' }] }
    channel.activeRoomId.value = room
    await channel.signal('screen_share_start', {})
    await vi.advanceTimersByTimeAsync(1200)
    expect(sharers(channel)).toEqual([guest])
    goOn()
    await settle()
    expect(sharers(channel)).toEqual([guest])
  },
)

test('a burst of signals asks for the shares once', async () => {
  const { signal } = await openChannel()
  // The mock's own array, which grows with each call; before therefore keeps its length as a
  // number.
  const reads = vi.mocked(api.getActiveScreenShares).mock.calls
  const before = reads.length
  for (const event of ['start', 'stop', 'close']) {
    await signal(`screen_share_${event}`, {})
    await vi.advanceTimersByTimeAsync(400)
  }
  // The signals come at 0, 400 and 800 ms, and the loop ends at 1200, which is 400 after the last.
  // Another 799 makes 1199, and one more reaches the 1200 ms of quiet that set off the single
  // reading.
  await vi.advanceTimersByTimeAsync(799)
  expect(reads).toHaveLength(before)
  await vi.advanceTimersByTimeAsync(1)
  expect(reads).toHaveLength(before + 1)
})

test('a share moves into the small window and back', async () => {
  const channel = await watchAnna()
  await channel.enterPopup('一位名字特别长的朋友正在分享的屏幕，还有更多')
  expect(popup).toEqual({
    subRoomId: 'anna-1',
    userId: anna,
    title: '一位名字特别长的朋友正在分享的屏幕，还有更多'.slice(0, 24),
    withCamera: true,
    local: false,
  })
  // The small window still shows the share, so leaving the page must not leave the room.
  channel.leavePage()
  await settle()
  expect(joined).toEqual(['anna-1'])

  const next = await openChannel()
  // A new page learns of the window from the bridge's popup state, as it shares nothing with the
  // scope that was stopped.
  expect(next.popupSessionId.value).toBe('anna-1')
  await next.exitPopup()
  await settle()
  expect(popup).toBeNull()
  expect(watched(next)).toEqual({ shown: 'anna-1', joined: ['anna-1'], target: 'anna-1' })
})

test('the small window shows the share that was moved there last', async () => {
  const channel = await watchAnna()
  await channel.enterPopup('安娜')
  // Puts another share into the window behind the page's back. As the fake won't replace the
  // content of an open window, anna-1 gets in only if the page closes it and waits for that before
  // it opens it again.
  popup = { subRoomId: 'ben-1', userId: ben }
  channel.popupSessionId.value = 'ben-1'
  // Not awaited, since the window closes on a timer that only settle advances.
  void channel.enterPopup('安娜')
  await settle()
  expect([popup?.subRoomId, channel.popupSessionId.value]).toEqual(['anna-1', 'anna-1'])
})

test.each([
  ['in the page too', true, 'anna-1'],
  ['only there', false, null],
])('a share that shows %s when its small window is closed', async (_, isInPage, left) => {
  let channel = await watchAnna()
  await channel.enterPopup('安娜')
  // The second page finds the share in the window and doesn't show it itself, so nobody is left to
  // watch once that closes.
  if (!isInPage) {
    channel.leavePage()
    channel = await openChannel()
  }
  // Closed from the window's side, without a call from the page, which hears of it by the event
  // alone.
  closePopup()
  await settle()
  expect([target, channel.popupSessionId.value]).toEqual([left, ''])
})

test('the sharer sees at once who comes and goes, and soon how many the server counts', async () => {
  push({ phase: 'sharing', ownerUserId: me, local: true })
  shares[900] = [{ im_user_id: me, room_id: 'mine' }]
  const channel = await openChannel()
  // Lets the readings made at the start pass, so that the times below count from the signals.
  await vi.advanceTimersByTimeAsync(2000)
  const viewers = () => {
    const { viewers_count, viewers_preview } = channel.activeSessions.value[0] ?? {}
    return [viewers_count, viewers_preview?.list.map(({ name }) => name)]
  }
  const comes = (viewer: string, viewer_name: string, sender?: string) => {
    const named = { viewer_im_user_id: viewer, viewer_uid: viewer.slice(2), viewer_name }
    const data = { session_id: 'mine', ...named, action: 'enter' }
    return channel.signal('screen_share_view', data, sender)
  }
  // Guest speaks for himself and the administrator for anna, so both are listed. Guest can't
  // announce ben, and the sharer isn't listed as a viewer of their own share. The count stands one
  // above the names: 3 for two.
  await comes(guest, '小满', guest)
  await comes(anna, '安娜')
  await comes(ben, '冒名', guest)
  await comes(me, '自己')
  expect(viewers()).toEqual([3, ['小满', '安娜']])
  // Only the uid is given, and it has to be matched to t_1, who goes from both the list and the
  // count.
  channel.notifyMemberLeft({ uid: 1 })
  expect(viewers()).toEqual([2, ['小满']])
  // No time has passed since the signals, so the server is asked 1500 ms after them. Its
  // online_count of 3 then shows as 4, again one more.
  await vi.advanceTimersByTimeAsync(1499)
  expect(api.getScreenRoomAudiences).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(viewers()).toEqual([4, ['小满']])
})
