import { imageViewerOutsideGuard } from '../image-viewer/imageViewerOutsideGuard'

/**
 * Toasts and the image viewer lie over every dialog and belong to none: using them must not close
 * what is below. Escape while an input method composes only ends the composition.
 */
export function keepOpenUnderOverlays(event: Event): void {
  imageViewerOutsideGuard(event)
  if (event instanceof KeyboardEvent && event.isComposing) event.preventDefault()
  const started = (event as CustomEvent<{ originalEvent?: Event }>).detail?.originalEvent?.target
  if (started instanceof Element && started.closest('[data-sonner-toaster]')) event.preventDefault()
}
