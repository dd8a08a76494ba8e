/** Chromium opens files and links that are dropped where the page doesn't take them. */
addEventListener('dragover', (event) => {
  const { defaultPrevented, dataTransfer, target } = event
  const isText = dataTransfer?.types.includes('text/plain')
  if (defaultPrevented || (isText && (target as Element).matches(':read-write'))) return
  event.preventDefault()
  if (dataTransfer) dataTransfer.dropEffect = 'none'
})
