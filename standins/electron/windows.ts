interface OpenWindow {
  close(): void
}

/** Every window that is open, in the order of opening. */
export const openWindows = new Set<OpenWindow>()
