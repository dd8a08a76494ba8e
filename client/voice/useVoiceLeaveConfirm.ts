import { computed, shallowReadonly, shallowRef } from 'vue'

export type VoiceLeaveChoice = 'cancel' | 'leave' | 'float'

export interface VoiceLeaveQuestion {
  description?: string
  /** Offers to keep the room in the floating window; so unless false. */
  allowFloat?: boolean
}

interface PendingConfirm extends Required<VoiceLeaveQuestion> {
  resolve: (choice: VoiceLeaveChoice) => void
}

const pendingConfirm = shallowRef<PendingConfirm | null>(null)
const open = computed(() => pendingConfirm.value !== null)

/** Asks whether to leave the voice room; a newer question cancels the older one. */
export function requestVoiceLeaveChoice({
  allowFloat = true,
  description = allowFloat
    ? '离开此页面将退出当前语音房。您可以托管到浮窗，保持语音连接在后台上。'
    : '离开当前语音频道后将无法保持连接，需重新进入新俱乐部频道。',
}: VoiceLeaveQuestion = {}): Promise<VoiceLeaveChoice> {
  resolve('cancel')
  return new Promise((answer) => {
    pendingConfirm.value = { description, allowFloat, resolve: answer }
  })
}

/** For the dialog that shows the question. */
export const useVoiceLeaveConfirm = () => ({
  open,
  pendingConfirm: shallowReadonly(pendingConfirm),
  resolve,
  onOpenChange,
})

function resolve(choice: VoiceLeaveChoice): void {
  const asked = pendingConfirm.value
  pendingConfirm.value = null
  asked?.resolve(choice)
}

/** The dialog tells of its closing for its own buttons too; their answer comes first. */
function onOpenChange(next: boolean): void {
  const asked = pendingConfirm.value
  if (next || !asked) return
  setTimeout(() => {
    if (pendingConfirm.value === asked) resolve('cancel')
  })
}
