import { type App, inject } from 'vue'
import { openImageViewer } from './openImageViewer'

const viewer = { open: openImageViewer }
const viewerKey = Symbol('image viewer')

export const useImageViewer = () => inject(viewerKey, viewer)

export const imageViewerPlugin = {
  install(app: App) {
    app.provide(viewerKey, viewer)
    app.config.globalProperties.$imageViewer = viewer
  },
}

declare module 'vue' {
  interface ComponentCustomProperties {
    $imageViewer: typeof viewer
  }
}
