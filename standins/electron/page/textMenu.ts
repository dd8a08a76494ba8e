/** Chromium has a menu for every place, and the framework for none: the client gives text its own. */
addEventListener('contextmenu', (event) => {
  const isText = (event.target as Element).matches(':read-write') || String(getSelection()).trim()
  if (!isText) event.preventDefault()
})
