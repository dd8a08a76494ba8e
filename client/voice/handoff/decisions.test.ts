import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { usePreferences } from '@/client/core/preferences/preferences'
import { eventually } from '@/standins/eventually'
import { decideSwitchClub } from './decisions'
import { isScreenShareActive } from './screenShareExit'
import { useVoiceLeaveConfirm } from './useVoiceLeaveConfirm'

vi.mock('./screenShareExit')

test.each([
  ['leave-context', 'alwaysAsk', true, 'auto-float'],
  ['switch-club', 'floatWindow', false, 'auto-leave'],
  ['switch-club', 'neverAsk', false, 'auto-leave'],
  ['switch-club', 'neverAsk', true, 'leave'],
  ['switch-club', 'alwaysAsk', false, 'leave'],
] as const)(
  'a way of kind %s under "%s", sharing: %s, means %s',
  async (kind, exitRoomBehavior, isSharing, decision) => {
    setActivePinia(createPinia())
    usePreferences().preferences.interaction.exitRoomBehavior = exitRoomBehavior
    vi.mocked(isScreenShareActive).mockResolvedValue(isSharing)
    const question = useVoiceLeaveConfirm()
    const decided = decideSwitchClub(kind)
    if (decision === 'leave') {
      await eventually(() => expect(question.shown?.allowFloat).toBe(false))
      expect(question.shown?.description.includes('屏幕分享')).toBe(isSharing)
      question.resolve('leave')
    }
    expect(await decided).toBe(decision)
  },
)
