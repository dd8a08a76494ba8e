import { imageViewerOutsideGuard } from '../image-viewer/imageViewerOutsideGuard'
import { holdsUnsaved } from './uppermostDialog'
import { isFading } from './useOverlayListeners'

/** Toasts, and whatever else says of itself that it lies over every dialog. */
const overEverything = '[data-sonner-toaster], [data-over-dialogs]'

/**
 * What lies over every dialog, as the image viewer does, belongs to none: using it must not close
 * what is below. Nor does a click beside it close what holds something that isn't kept yet. Escape
 * while an input method composes only ends the composition.
 */
export function keepOpenUnderOverlays(event: Event): void {
  imageViewerOutsideGuard(event)
  if (event instanceof KeyboardEvent && event.isComposing) event.preventDefault()
  const started = (event as CustomEvent<{ originalEvent?: Event }>).detail?.originalEvent?.target
  if (!(started instanceof Element)) return
  // A fading backdrop gets the second click of a double click that has opened or closed something.
  const isForOthers =
    started.closest(overEverything) || isFading(started.closest('.overlay-backdrop'))
  if (isForOthers || holdsUnsaved()) event.preventDefault()
}
