import { hasDisplay, onMessage, tell } from './socket'

let focused = false

/**
 * The desktop process knows which window has the focus. Chromium itself tells every page that it has
 * it when there's no display, or when somebody drives the pages over the DevTools protocol.
 */
document.hasFocus = () => focused

onMessage((message) => {
  if (message.kind !== 'focus' || message.focused === focused) return
  focused = message.focused
  if (!hasDisplay) dispatchEvent(new Event(focused ? 'focus' : 'blur'))
})

if (hasDisplay) {
  const report = (focused: boolean) => () => tell({ kind: 'window', focused })
  const reportAsIs = () => tell({ kind: 'window', focused })
  addEventListener('focus', report(true))
  addEventListener('blur', report(false))
  addEventListener('resize', reportAsIs)
  document.addEventListener('visibilitychange', reportAsIs)
  // Nothing tells of a window that was moved, but the pointer comes back into it afterwards.
  document.addEventListener('mouseenter', reportAsIs)
}
