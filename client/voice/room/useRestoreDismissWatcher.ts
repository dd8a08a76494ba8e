import { pending } from '@/client/core/pending'

interface RestoreDismissOptions {
  /** The screen can take the room back now; otherwise the next return of the window asks again. */
  canDismiss: () => boolean
  onDismiss: () => void
}

/** Tells the screen of a floated room when the user brings the main window back. */
export const useRestoreDismissWatcher = pending((_options: RestoreDismissOptions) => ({
  /** Once the main window has been put away; one return is told. */
  async armAfterMinimize(): Promise<void> {},
  disarm(): void {},
}))
