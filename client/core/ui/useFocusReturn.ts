/**
 * For the listeners of an overlay that gives the focus back when it closes. Whoever had clicked on
 * that control sees no ring and no tooltip there, even if Escape has closed the overlay.
 * A dialog that comes unasked gives none of its buttons the focus, or a key would press it.
 */
export function useFocusReturn(isUnasked = () => false) {
  let clicked: HTMLElement | undefined

  return {
    onOpenAutoFocus(event: Event) {
      const before = document.activeElement
      const byMouse = before instanceof HTMLElement && !before.matches(':focus-visible')
      clicked = byMouse ? before : undefined
      if (!isUnasked()) return
      event.preventDefault()
      const dialog = event.target as HTMLElement
      dialog.focus()
    },
    onCloseAutoFocus(event: Event) {
      const now = document.activeElement
      const hasMovedOn = now !== document.body && !(event.target as Element).contains(now)
      if (!clicked || hasMovedOn) return
      event.preventDefault()
      clicked.focus({ focusVisible: false })
    },
  }
}
