import { defineStore } from 'pinia'
import { ref } from 'vue'
import { pendingQuestion } from './pendingQuestion'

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

/** For the dialog that shows the question. */
export const useAppConfirmDialogHost = defineStore('appConfirm', () => {
  const checked = ref(false)
  const { answer, ...question } = pendingQuestion<AppConfirmRequest, AppConfirmAnswer>({
    declined: () => ({ confirmed: false, checked: checked.value }),
  })

  const close = (confirmed: boolean) => answer({ confirmed, checked: checked.value })

  function setChecked(next: boolean): void {
    checked.value = next
  }

  return { ...question, checked, close, setChecked }
})

/** Asks in this window; a newer question cancels the older one. */
export function showAppConfirmWithChoice(request: AppConfirmRequest): Promise<AppConfirmAnswer> {
  const { ask, setChecked } = useAppConfirmDialogHost()
  // Nothing that was ticked beside an overtaken question counts.
  setChecked(false)
  const answered = ask({ ...request })
  setChecked(request.checkbox?.checked ?? false)
  return answered
}

export const showAppConfirm = async (request: AppConfirmRequest): Promise<boolean> =>
  (await showAppConfirmWithChoice(request)).confirmed
