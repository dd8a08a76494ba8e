import { onActivated, onDeactivated } from 'vue'

/** Runs whenever a kept page is shown again; its first showing is no return. */
export function onReturn(callback: () => void): void {
  let away = false
  onDeactivated(() => {
    away = true
  })
  onActivated(() => {
    if (away) callback()
    away = false
  })
}
