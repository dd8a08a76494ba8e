/**
 * For the listeners of an overlay that gives the focus back when it closes. Whoever had clicked on
 * that control sees no ring and no tooltip there, even if Escape has closed the overlay.
 */
export function useFocusReturn() {
  let clicked: HTMLElement | undefined

  return {
    onOpenAutoFocus() {
      const before = document.activeElement
      const byMouse = before instanceof HTMLElement && !before.matches(':focus-visible')
      clicked = byMouse ? before : undefined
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
