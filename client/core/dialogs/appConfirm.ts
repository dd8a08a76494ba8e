import { computed, readonly, ref } from 'vue'

export interface AppConfirmRequest {
  title: string
  /** A list of parts lets some of them stand out. */
  description?: string | { text: string; bold?: boolean }[]
  confirmLabel?: string
  cancelLabel?: string
  destructive?: boolean
  checkbox?: { label: string; checked?: boolean } | null
}

export interface AppConfirmAnswer {
  confirmed: boolean
  checked: boolean
}

interface PendingConfirm extends AppConfirmRequest {
  checked: boolean
  answer: (answer: AppConfirmAnswer) => void
}

const pendingConfirm = ref<PendingConfirm | null>(null)
const open = computed(() => pendingConfirm.value !== null)

/** Asks in this window; a newer question cancels the older one. */
export function showAppConfirmWithChoice(request: AppConfirmRequest): Promise<AppConfirmAnswer> {
  pendingConfirm.value?.answer({ confirmed: false, checked: false })
  return new Promise((answer) => {
    pendingConfirm.value = { ...request, checked: request.checkbox?.checked ?? false, answer }
  })
}

export const showAppConfirm = async (request: AppConfirmRequest): Promise<boolean> =>
  (await showAppConfirmWithChoice(request)).confirmed

function close(confirmed: boolean): void {
  const asked = pendingConfirm.value
  pendingConfirm.value = null
  asked?.answer({ confirmed, checked: asked.checked })
}

/**
 * The dialog tells of its closing for Escape and for its own buttons alike, so it is judged on the
 * next turn: by then a button has answered, or a newer question stands in the old one's place.
 */
function onOpenChange(next: boolean): void {
  const asked = pendingConfirm.value
  if (next || !asked) return
  setTimeout(() => {
    if (pendingConfirm.value === asked) close(false)
  })
}

function setChecked(checked: boolean): void {
  if (pendingConfirm.value) pendingConfirm.value.checked = checked
}

export const useAppConfirmDialogHost = () => ({
  open,
  pendingConfirm: readonly(pendingConfirm),
  close,
  setChecked,
  onOpenChange,
})
