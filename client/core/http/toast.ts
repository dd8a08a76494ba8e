import { toast } from 'vue-sonner'

const durations = { success: 1500, info: 2000, warning: 2500, error: 3000 }

export type ToastKind = keyof typeof durations

export function showToast(text: string, kind: ToastKind): void {
  const shown = text.trim()
  if (shown) toast[kind](shown, { duration: durations[kind], closeButton: false })
}
