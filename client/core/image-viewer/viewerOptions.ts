export interface ImageViewerOptions {
  /** The picture to start at. */
  curIndex?: number
  zIndex?: number
  /** The strip of small pictures; by default only with more than one. */
  showThumbnail?: boolean
  showDownload?: boolean
  closeOnClickMask?: boolean
  maskBgColor?: string
  /** By how much one step enlarges; above 1. */
  zoomRate?: number
  minScale?: number
  maxScale?: number
  onClose?: () => void
  /** Called with the picture's address before it is saved. */
  onDownload?: (address: string) => void
}
