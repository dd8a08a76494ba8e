/** No page of the client is throttled in the tray, so it counts as visible there. */
Object.defineProperties(document, {
  hidden: { value: false },
  visibilityState: { value: 'visible' },
})
