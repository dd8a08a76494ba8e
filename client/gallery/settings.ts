/** What a build would decide, before anything reads it. */
Object.assign(globalThis, {
  __BUILD_SETTINGS__: { imageBase: '/images', emojiContentBase: `${location.origin}/emoji` },
})
