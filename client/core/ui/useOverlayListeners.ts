import { markFocusReturned } from './pressOnce'

export const isFading = (overlay: Element | null) => Boolean(overlay?.getAnimations().length)

/**
 * Gives the focus back before the overlay has faded: what was pressed to open it may be gone by then, and
 * with it the place from which the keyboard goes on.
 */
export function returnFocus(pressed: Element | null): void {
  markFocusReturned()
  if (pressed instanceof HTMLElement) pressed.focus({ preventScroll: true })
}

/** What had the focus before each overlay. */
const openers = new WeakMap<EventTarget, Element | null>()

/** Where an overlay is left to; one that gave way to it has gone, and leaves it to its own opener. */
function openerOf(overlay: EventTarget): Element | null {
  const opener = openers.get(overlay) ?? null
  const gone = opener?.isConnected ? null : opener?.closest('[role$=dialog]')
  return gone ? openerOf(gone) : opener
}

/**
 * For an overlay that gives the focus back when it closes. Whoever had clicked on that control sees
 * no ring and no tooltip there, even if Escape has closed the overlay.
 * A dialog that comes unasked gives none of its buttons the focus, or a key would press it.
 */
export function useOverlayListeners(isUnasked = () => false) {
  let wasClicked = false

  return {
    /**
     * Keys click, too. While the overlay comes or goes, that was meant for what was there before: the
     * second Enter of two would pay once more, or for what nobody has seen yet.
     */
    onClickCapture(event: Event) {
      if (!isFading(event.currentTarget as Element)) return
      event.preventDefault()
      event.stopPropagation()
    },
    onOpenAutoFocus(event: Event) {
      const before = document.activeElement
      wasClicked = before !== document.body && !before?.matches(':focus-visible')
      openers.set(event.target as Element, before)
      if (!isUnasked()) return
      event.preventDefault()
      const dialog = event.target as HTMLElement
      dialog.focus()
    },
    onCloseAutoFocus(event: Event) {
      markFocusReturned()
      const now = document.activeElement
      // A question that was asked in it may go with it.
      const isGoing =
        (event.target as Element).contains(now) ||
        now?.closest('.overlay-dialog[data-state=closed]')
      const hasMovedOn = now !== document.body && !isGoing
      event.preventDefault()
      const opener = openerOf(event.target as Element)
      if (hasMovedOn || !(opener instanceof HTMLElement)) return
      opener.focus({ focusVisible: wasClicked ? false : undefined })
    },
  }
}
