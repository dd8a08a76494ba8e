/** What a dialog is about to cover keeps no focus. */
export function blurFocused(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}
