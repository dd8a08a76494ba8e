import { imageViewerOutsideGuard } from '../image-viewer/imageViewerOutsideGuard'

/**
 * Toasts and the image viewer lie over every dialog and belong to none: using them must not close
 * what is below.
 */
export function keepOpenUnderOverlays(event: Event): void {
  imageViewerOutsideGuard(event)
  const started = (event as CustomEvent<{ originalEvent?: Event }>).detail?.originalEvent?.target
  if (started instanceof Element && started.closest('[data-sonner-toaster]')) event.preventDefault()
}
