import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { usePreferences } from '@/client/core/preferences/preferences'
import { useFloatingWindowStore } from '@/client/voice/handoff/floatingWindow'
import { setCurrentVoiceRoomSession, type VoiceRoomSession } from '@/client/voice/session/state'
import { createDefaultPreferences } from '@/shared/settings/preferencesSchema'
import { useMainWindowClose } from './closeDecision'

const voiceRoom: VoiceRoomSession = {
  kind: 'voice',
  target: { id: '31', roomId: 900, clubId: 12 },
  roomInfo: { room_name: '开黑一队' },
  joinResult: {},
  imGroupId: 'g',
  micState: null,
  floatingMembers: [{ id: '7', name: '小满', role: 'host' }],
}
const textChannel: VoiceRoomSession = { ...voiceRoom, kind: 'im-only' }

let question: ReturnType<typeof useMainWindowClose>
let bridge: FakeAppBridge

/** The user signs in with these stored preferences; they are read at the first need. */
function start(
  room: VoiceRoomSession | null,
  exitRoomBehavior: 'alwaysAsk' | 'floatWindow' | 'neverAsk',
  closeBehavior: 'ask' | 'minimizeToTray' | 'quit',
  floats: () => Promise<{ success: boolean }> = async () => ({ success: true }),
) {
  const stored = createDefaultPreferences()
  stored.interaction.exitRoomBehavior = exitRoomBehavior
  stored.window.closeBehavior = closeBehavior
  bridge = installFakeAppBridge({
    preferences: { get: async () => stored },
    window: { openFloating: floats },
  })
  setCurrentVoiceRoomSession(room)
}

function outcome(): string {
  if (question.asking) return 'asks'
  if (bridge.window.close.mock.calls.length > 0) return 'quits'
  return bridge.window.minimizeToTray.mock.calls.length > 0 ? 'hides' : 'stays'
}

beforeEach(() => {
  setActivePinia(createPinia())
  question = useMainWindowClose()
})

const refused = async () => ({ success: false })
const broken = async () => {
  throw new Error('no window')
}

test.each([
  [null, 'floatWindow', 'quit', 'quits', undefined],
  [null, 'alwaysAsk', 'minimizeToTray', 'hides', undefined],
  [null, 'alwaysAsk', 'ask', 'asks', undefined],
  [voiceRoom, 'alwaysAsk', 'quit', 'quits', undefined],
  [textChannel, 'floatWindow', 'quit', 'quits', undefined],
  [voiceRoom, 'floatWindow', 'quit', 'hides', undefined],
  [voiceRoom, 'floatWindow', 'quit', 'quits', refused],
  [voiceRoom, 'floatWindow', 'ask', 'asks', broken],
] as const)('closing (%#): %o, %s, %s: it %s', async (room, exit, close, expected, floats) => {
  start(room, exit, close, floats)
  await usePreferences().hydrate()
  await question.closeMainWindow()
  expect(outcome()).toBe(expected)
  const floated = room === voiceRoom && exit === 'floatWindow' && !floats
  expect(useFloatingWindowStore().isFloatingWindowOpen).toBe(floated)
})

test('the floated room is handed over with as many members as the window takes', async () => {
  const crowd = Array.from({ length: 201 }, (_, id) => ({
    id: `${id}`,
    name: '小满',
    role: 'host',
  }))
  start({ ...voiceRoom, floatingMembers: crowd }, 'floatWindow', 'ask')
  await usePreferences().hydrate()
  await question.closeMainWindow()
  expect(bridge.window.openFloating).toHaveBeenCalledExactlyOnceWith({
    kind: 'voice',
    title: '开黑一队',
    subtitle: '语音房托管中',
    roomId: 900,
    roomName: '开黑一队',
    clubId: 12,
    members: crowd.slice(0, 200),
    display: { title: '开黑一队', coverImageUrl: '' },
    returnTarget: { kind: 'club-channel', clubId: 12 },
  })
})

test('a close before the preferences are there waits for them', async () => {
  start(null, 'alwaysAsk', 'quit')
  await question.closeMainWindow()
  expect(outcome()).toBe('quits')
})

test.each([
  [true, 'quit'],
  [false, undefined],
])('with "don’t ask again" %s, what is stored before quitting is %s', async (tick, stored) => {
  start(null, 'alwaysAsk', 'ask')
  await question.closeMainWindow()
  expect([question.choice, question.remember]).toEqual(['minimizeToTray', false])
  question.choice = 'quit'
  question.remember = tick
  let storedAtQuit: string | undefined
  bridge.window.close.mockImplementation(async () => {
    storedAtQuit = bridge.preferences.patch.mock.calls.at(-1)?.[0].window?.closeBehavior
  })
  await question.confirmClose()
  expect(outcome()).toBe('quits')
  expect(storedAtQuit).toBe(stored)
})
