import { imageViewerOutsideGuard } from '../image-viewer/imageViewerOutsideGuard'

/**
 * Toasts, and whatever else says of itself that it lies over every dialog. A fading question gets
 * the second click of a double click on its button.
 */
const overEverything =
  '[data-sonner-toaster], [data-over-dialogs], .overlay-backdrop[data-state="closed"]'

/**
 * What lies over every dialog, as the image viewer does, belongs to none: using it must not close
 * what is below. Escape while an input method composes only ends the composition.
 */
export function keepOpenUnderOverlays(event: Event): void {
  imageViewerOutsideGuard(event)
  if (event instanceof KeyboardEvent && event.isComposing) event.preventDefault()
  const started = (event as CustomEvent<{ originalEvent?: Event }>).detail?.originalEvent?.target
  if (started instanceof Element && started.closest(overEverything)) event.preventDefault()
}
