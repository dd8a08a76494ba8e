import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import {
  type FakeAppBridge,
  installFakeAppBridge,
} from '@/client/core/bridge/testing/fakeAppBridge'
import { usePreferences } from '@/client/core/preferences/preferences'
import { onFloatAway } from '@/client/voice/handoff/floatAway'
import { useFloatingWindowStore } from '@/client/voice/handoff/floatingWindow'
import { setCurrentVoiceRoomSession, type VoiceRoomSession } from '@/client/voice/session/state'
import { auditionRoom, textChannel, voiceRoom } from '@/client/voice/session/testing/voiceRoom'
import { createDefaultPreferences } from '@/shared/settings/preferencesSchema'
import { useMainWindowClose } from './closeDecision'

const clubRoom = voiceRoom()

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
  [clubRoom, 'alwaysAsk', 'quit', 'quits', undefined],
  [textChannel, 'floatWindow', 'quit', 'quits', undefined],
  [auditionRoom, 'floatWindow', 'quit', 'quits', undefined],
  [clubRoom, 'floatWindow', 'quit', 'hides', undefined],
  [clubRoom, 'floatWindow', 'quit', 'quits', refused],
  [clubRoom, 'floatWindow', 'ask', 'asks', broken],
] as const)('closing (%#): %o, %s, %s: it %s', async (room, exit, close, expected, floats) => {
  start(room, exit, close, floats)
  await usePreferences().hydrate()
  await question.closeMainWindow()
  expect(outcome()).toBe(expected)
  const floated = room === clubRoom && exit === 'floatWindow' && !floats
  expect(useFloatingWindowStore().isFloatingWindowOpen).toBe(floated)
})

test('a room whose own screen is open floats as that screen does', async () => {
  start(clubRoom, 'floatWindow', 'quit')
  await usePreferences().hydrate()
  const byScreen = vi.fn(async () => true)
  const screen = effectScope()
  screen.run(() => onFloatAway(byScreen))
  await question.closeMainWindow()
  screen.stop()
  expect(byScreen).toHaveBeenCalledOnce()
  expect(bridge.window.openFloating).not.toHaveBeenCalled()
  await question.closeMainWindow()
  expect(bridge.window.openFloating).toHaveBeenCalledOnce()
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
