import { defineStore } from 'pinia'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { pendingQuestion } from '@/client/core/dialogs/pendingQuestion'
import { onVoiceRoomLeave } from '../session/leaveVoiceRoom'
import { onNavigated } from './turnBack'

export type VoiceLeaveChoice = 'cancel' | 'leave' | 'float'

export interface VoiceLeaveQuestion {
  title?: string
  description?: string
  /** Offers to keep the room in the floating window; so unless false. */
  allowFloat?: boolean
}

/** For the dialog that shows the question. */
export const useVoiceLeaveConfirm = defineStore('voiceLeaveConfirm', () => {
  const { answer, ...question } = pendingQuestion<Required<VoiceLeaveQuestion>, VoiceLeaveChoice>({
    declined: () => 'cancel',
  })
  return { ...question, resolve: answer }
})

/**
 * Asks whether to leave the voice room. A newer question cancels any older one; whoever is put out
 * meanwhile has left.
 */
export function requestVoiceLeaveChoice({
  title = '离开当前语音频道？',
  allowFloat = true,
  description = allowFloat
    ? '离开此页面将退出当前语音房。您可以托管到浮窗，保持语音连接在后台上。'
    : '离开当前语音频道后将无法保持连接，需重新进入新俱乐部频道。',
}: VoiceLeaveQuestion = {}): Promise<VoiceLeaveChoice> {
  const { ask, resolve } = useVoiceLeaveConfirm()
  // Such as the one about an order's room, whose way this one overtakes.
  useAppConfirmDialogHost().close(false)
  return ask({ title, description, allowFloat })
    .finally(onVoiceRoomLeave(() => resolve('leave')))
    .finally(onNavigated(() => resolve('cancel')))
}
