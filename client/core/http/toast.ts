import { toast } from 'vue-sonner'

const durations = { success: 1500, info: 2000, warning: 2500, error: 3000 }

export type ToastKind = keyof typeof durations

let newest = { text: '', id: 0, until: 0 }

/** Calls that fail together say the same, so a text that still stands is only shown for longer. */
export function showToast(text: string, kind: ToastKind): void {
  const shown = text.trim()
  if (!shown) return
  const duration = durations[kind]
  const now = performance.now()
  const stands = shown === newest.text && now < newest.until
  newest = { text: shown, id: stands ? newest.id : newest.id + 1, until: now + duration }
  toast[kind](shown, { id: newest.id, duration, closeButton: false })
}
