import { h, render } from 'vue'
import { createLogger, logError } from '../log/logger'
import { markViewerClosed, markViewerOpened } from './imageViewerOutsideGuard'
import type { ImageViewerOptions } from './viewerOptions'

const logger = createLogger('图片查看器')

/** Shows one or more pictures over the whole window, above every dialog. */
export function openImageViewer(images: string | string[], options: ImageViewerOptions = {}): void {
  const addresses = [images].flat().filter((address) => address?.trim())
  if (addresses.length) {
    mountViewer(addresses, options).catch((failure) => logError(logger, failure))
  }
}

async function mountViewer(images: string[], options: ImageViewerOptions) {
  // Most windows never show a picture, so the viewer comes with the first one.
  const { default: ImageViewerLayer } = await import('./ImageViewerLayer.vue')
  const host = document.createElement('div')
  markViewerOpened()
  render(
    h(ImageViewerLayer, {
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
