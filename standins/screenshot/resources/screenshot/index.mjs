/**
 * Stands in for the native screenshot component that ships beside the client: it asks nobody and
 * takes the whole screen as the chosen region.
 */
export function createScreenshot() {
  const { desktopCapturer, screen } = globalThis.lumoraFramework
  let isBusy = false

  return {
    async start() {
      if (isBusy) return { canceled: true, reason: 'busy' }
      isBusy = true
      try {
        const { size } = screen.getPrimaryDisplay()
        const sources = await desktopCapturer.getSources({ types: ['screen'], thumbnailSize: size })
        if (sources.length === 0) return { canceled: true }
        return { canceled: false, action: 'done', dataURL: sources[0].thumbnail.toDataURL() }
      } finally {
        isBusy = false
      }
    },
    cancel() {},
  }
}
