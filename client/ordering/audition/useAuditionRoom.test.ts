// @vitest-environment happy-dom
import { setTimeout as delay } from 'node:timers/promises'
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { checkCalls, openPlatform, people } from '@/client/core/api/testing/localPlatform'
import { quitVoiceRoom } from '@/client/core/api/voice'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { showToast } from '@/client/core/http/toast'
import { ImEventType } from '@/client/core/im/vocabulary'
import { useUserStore } from '@/client/core/stores/user'
import type { RoomFeed } from '@/client/im/model/chatTypes'
import { useRoomFeed } from '@/client/im/room/useRoomFeed'
import { getCurrentVoiceRoomSession } from '@/client/voice/session/state'
import { enterVoiceRoom, leaveVoiceRoom } from '@/client/voice/session/voiceRoomSession'
import { idleTrtcState } from '@/shared/trtc/idleState'
import { eventually } from '@/standins/eventually'
import { addRequest } from '@/standins/platform/requests/rules'
import { useAuditionRoom } from './useAuditionRoom'

vi.mock('@/client/core/http/toast')
vi.mock('@/client/im/room/useRoomFeed')

const platform = await openPlatform()
const { as } = checkCalls(platform)
const channel = { id: '103', roomId: 103, clubId: 1 }

let bridge: FakeAppBridge
let audioRoomId: number
/** Groups of the chat that are joined. */
let chats: string[]

enableAutoUnmount(afterEach)
afterEach(async () => {
  // Also gives performance.now back to the tests that follow.
  vi.restoreAllMocks()
  await leaveVoiceRoom()
})

beforeEach(() => {
  setActivePinia(createPinia())
  // The platform is opened once for the file, so rules and calls of an earlier test have to go.
  platform.control.reset()
  sessionStorage.clear()
  vi.mocked(showToast).mockClear()
  as(people.customer)
  useUserStore().profile = { uid: people.customer }
  const request = { uid: people.customer, service_id: 1101, need_audio: 1 }
  // A new request for each test brings the audio room that the panel is to enter.
  audioRoomId = addRequest(platform.world, request).audio_room_id
  chats = []
  vi.mocked(useRoomFeed).mockReturnValue({
    feed: ref([]),
    imReady: ref(true),
    // Setup adds a group and teardown takes one away, so an empty list means that each joined chat
    // was left.
    setup: async ({ imGroupId }) => void chats.push(imGroupId),
    teardown: async () => void chats.pop(),
  } as Partial<RoomFeed> as RoomFeed)
  bridge = installFakeAppBridge({
    trtc: {
      // The audio calls succeed at once, which leaves the server's answers to decide how an entry
      // goes.
      enterRoom: async () => ({ ok: true, state: idleTrtcState }),
      exitRoom: async () => ({ ok: true, state: idleTrtcState }),
      switchRole: async () => ({ success: true }),
    },
  })
})

function openPanel() {
  // Keeps the events in the order they came. isTold compares the whole list, so a surplus or
  // repeated event fails as well.
  const told: string[] = []
  const tell = (event: string) => () => void told.push(event)
  let room = {} as ReturnType<typeof useAuditionRoom>
  const panel = mount({
    setup() {
      room = useAuditionRoom({
        audioRoomId: () => audioRoomId,
        clubId: () => 1,
        // The customer is the buyer, which is why their role reads 老板 below.
        buyerUid: () => people.customer,
        onEntered: tell('entered'),
        onEnterFailed: tell('enterFailed'),
        onSessionLost: tell('sessionLost'),
        onRoomDestroyed: tell('roomDestroyed'),
      })
      // Nothing is drawn; the component only supplies the setup and unmount that the composable
      // hangs on.
      return () => null
    },
  })
  const isTold = (...events: string[]) => eventually(() => expect(told).toEqual(events))
  return { room, close: () => panel.unmount(), told, isTold }
}

const calls = (path: string) => platform.control.received({ path }).length
/**
 * Refuses the next calls of a path, as many as times says; later ones get through again.
 */
const refuse = (path: string, times: number) =>
  platform.control.break({ path, times, code: 1, msg: '服务器繁忙' })

/** Where the user is, for the page and for the server. */
const whereabouts = () => [
  getCurrentVoiceRoomSession()?.target.roomId,
  ...[...platform.world.rooms.values()]
    .filter(({ members }) => members.has(people.customer))
    .map(({ room_id }) => room_id),
]

test('the customer sits in the room, and is out of it with the panel', async () => {
  const { room, close, isTold } = openPanel()
  await isTold('entered')
  // The first number is the page's session, the second the room in which the server lists the
  // customer.
  expect(whereabouts()).toEqual([audioRoomId, audioRoomId])
  expect(room.shownMembers.value).toMatchObject([{ role: '老板', onMic: true }])
  close()
  // The single undefined is the missing session; any room or chat still held would add an entry.
  await eventually(() => expect([...whereabouts(), ...chats]).toEqual([undefined]))
})

test.each(['/voice/roomInfo', '/voice/joinRoom', '/voice/mic/apply', '/voice/memberList'])(
  'a panel that closes while the entry waits for %s leaves nothing behind',
  async (path) => {
    // Counted before the panel opens, so that the wait below ends with the panel's own request.
    const before = calls(path)
    platform.control.break({ path, times: 1, delay: 200 })
    const { close, isTold } = openPanel()
    await eventually(() => expect(calls(path)).toBeGreaterThan(before))
    close()
    // Longer than the 200 ms delay, so the late answer has arrived before anything is checked.
    await delay(500)
    await eventually(() => expect([...whereabouts(), ...chats]).toEqual([undefined]))
    // Without arguments this expects no event at all: a closed panel hears neither of success nor
    // of failure.
    await isTold()
  },
)

test('an entry that fails is tried once more, and then by the user', async () => {
  // One refusal for each of the two tries, so that the user's own entry afterwards succeeds.
  refuse('/voice/mic/apply', 2)
  const { room, isTold } = openPanel()
  await isTold('enterFailed')
  expect([room.phase.value, room.errorText.value]).toEqual(['error', '服务器繁忙'])
  // A failed entry also leaves the room it had already joined.
  await eventually(() => expect(whereabouts()).toEqual([undefined]))
  void room.enter()
  await isTold('enterFailed', 'entered')
})

test('a room that is lost before the second entry is done is left to the user', async () => {
  refuse('/voice/mic/apply', 1)
  const { room, isTold } = openPanel()
  // The phase is idle only in the gap before the second try; at the start it goes to entering
  // within setup.
  await eventually(() => expect(room.phase.value).toBe('idle'))
  // Holding the seat request keeps the second entry at 'ready', before it is told as entered.
  platform.control.break({ path: '/voice/mic/apply', held: true })
  await eventually(() => expect(room.phase.value).toBe('ready'))
  // The loss is early, but the one automatic retry is spent, and only a finished entry would renew
  // it.
  await leaveVoiceRoom()
  platform.control.mend()
  await isTold('enterFailed')
  // No request failed this time, so the fixed sentence stands in for a server message.
  expect([room.phase.value, room.errorText.value]).toEqual(['error', '试音房进入失败'])
})

// The first entry was completed, which makes the automatic retry available again for the early
// loss.
test('a room that is lost at once is entered again, and later on given up', async () => {
  const { isTold } = openPanel()
  await isTold('entered')
  await leaveVoiceRoom()
  await isTold('entered', 'entered')
  // Puts the clock 10,000 ms ahead, past the 6000 ms within which a lost room is entered again.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 10_000)
  await leaveVoiceRoom()
  await isTold('entered', 'entered', 'sessionLost')
})

test.each([
  ['is put out of the room', { is_kick: 1 }],
  ['leaves it on another device', { reason: 'leave' }],
])('whoever %s no longer listens, and is told', async (_, details) => {
  const { isTold } = openPanel()
  await isTold('entered')
  // Past the early limit, as otherwise the loss would lead to another entry instead of
  // sessionLost.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 10_000)
  // Read while the session still exists, since the message has to name its group.
  const { imGroupId: groupID } = getCurrentVoiceRoomSession() ?? {}
  // The server lets the user go first, so that its record agrees with the message that follows.
  await quitVoiceRoom({ room_id: audioRoomId })
  const leave = { event: 'member_leave', data: { uid: people.customer, ...details } }
  const data = JSON.stringify({ type: 'voice_room_update', ...leave })
  const message = { type: 'TIMCustomElem', payload: { data }, from: 'administrator', groupID }
  bridge.emit('im', 'onEvent', { type: ImEventType.MESSAGE_RECEIVED, data: [message] })
  await isTold('entered', 'sessionLost')
  // Exactly one toast, whichever of the two ways the user was put out.
  expect(vi.mocked(showToast).mock.calls).toEqual([['已离开试音房', 'warning']])
})

test('the next room keeps the microphone', async () => {
  const { told, isTold } = openPanel()
  await isTold('entered')
  await enterVoiceRoom(channel, { trtc: true })
  // This loss is early too, but another room is being entered, so the audition room isn't tried
  // again. The event has come by the time the new entry is done, without any wait.
  expect(told).toEqual(['entered', 'sessionLost'])
  expect(whereabouts()).toEqual([channel.roomId, channel.roomId])
})

test('the second try takes nobody back who is on the way to another room', async () => {
  // Fails the first try, which starts the 800 ms wait for the second.
  refuse('/voice/joinRoom', 1)
  const { room, isTold } = openPanel()
  await eventually(() => expect(room.phase.value).toBe('idle'))
  // At 1200 ms the other entry outlasts that wait, so the retry comes due while the user is still
  // on the way.
  platform.control.break({ path: '/voice/roomInfo', times: 1, delay: 1200 })
  await enterVoiceRoom(channel, { trtc: true })
  await isTold('sessionLost')
  expect(whereabouts()).toEqual([channel.roomId, channel.roomId])
})
