import { toast } from 'vue-sonner'

const durations = { success: 1500, info: 2000, warning: 2500, error: 3000 }

export type ToastKind = keyof typeof durations

/** By its text. */
const shownLast = new Map<string, { id: number; until: number }>()
let toasts = 0

/** Calls that fail together say the same, so a text that still stands is only shown for longer. */
export function showToast(text: string, kind: ToastKind): void {
  const shown = text.trim()
  if (!shown) return
  const duration = durations[kind]
  const now = performance.now()
  const last = shownLast.get(shown)
  const id = last && now < last.until ? last.id : ++toasts
  shownLast.set(shown, { id, until: now + duration })
  toast[kind](shown, { id, duration, closeButton: false })
}
