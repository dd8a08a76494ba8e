import { h, render } from 'vue'
import { latestOnly } from '../http/latestOnly'
import { createLogger, logError } from '../log/logger'
import { markViewerClosed, markViewerOpened } from './imageViewerOutsideGuard'
import type { ImageViewerOptions } from './viewerOptions'

const logger = createLogger('图片查看器')
const latest = latestOnly()

/** Shows one or more pictures over the whole window, above every dialog. */
export function openImageViewer(images: string | string[], options: ImageViewerOptions = {}): void {
  const addresses = [images].flat().filter((address) => address?.trim())
  if (addresses.length) {
    mountViewer(addresses, options).catch((failure) => logError(logger, failure))
  }
}

async function mountViewer(images: string[], options: ImageViewerOptions) {
  // Most windows never show a picture, so the viewer comes with the first one. Until it's there, a
  // double click asks twice.
  const layer = await latest(import('./ImageViewerLayer.vue'))
  if (!layer) return
  const host = document.createElement('div')
  markViewerOpened()
  render(
    h(layer.default, {
      images,
      ...options,
      onClose() {
        markViewerClosed()
        options.onClose?.()
      },
      onClosed: () => render(null, host),
    }),
    host,
  )
}
