/** For a button with a context menu that a plain click opens too, be it by the pointer or a key. */
export function openMenuByClick(event: MouseEvent): void {
  const button = event.currentTarget
  if (!(button instanceof HTMLElement)) return
  const { left, bottom } = button.getBoundingClientRect()
  const { clientX, clientY } = event.detail ? event : { clientX: left, clientY: bottom }
  const options = { bubbles: true, cancelable: true, clientX, clientY }
  button.dispatchEvent(new MouseEvent('contextmenu', options))
}
