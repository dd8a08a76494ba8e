/** Chromium has a menu for every place, and the framework for none: the client gives text its own. */
addEventListener('contextmenu', (event) => {
  // The client opens its own menus by an event that no native one follows.
  if (!event.isTrusted) return
  const isText = (event.target as Element).matches(':read-write') || String(getSelection()).trim()
  if (!isText) event.preventDefault()
})
