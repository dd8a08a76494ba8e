import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { usePreferences } from '@/client/core/preferences/preferences'
import { decideSwitchClub } from './decisions'
import { useVoiceLeaveConfirm } from './useVoiceLeaveConfirm'

test.each([
  ['leave-context', 'alwaysAsk', 'auto-float'],
  ['switch-club', 'floatWindow', 'auto-leave'],
  ['switch-club', 'neverAsk', 'auto-leave'],
  ['switch-club', 'alwaysAsk', 'leave'],
] as const)('a way of kind %s under "%s" means %s', async (kind, exitRoomBehavior, decision) => {
  setActivePinia(createPinia())
  usePreferences().preferences.interaction.exitRoomBehavior = exitRoomBehavior
  const question = useVoiceLeaveConfirm()
  const decided = decideSwitchClub(kind)
  expect(question.shown?.allowFloat).toBe(decision === 'leave' ? false : undefined)
  question.resolve('leave')
  expect(await decided).toBe(decision)
})
