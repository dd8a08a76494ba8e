import type { BrowserWindow } from 'electron'

export interface PageLoadFailure {
  code: number
  description: string
  url: string
}

/** Tells when the window's page can't be loaded; frames inside the page don't count. */
export function onPageLoadFailure(
  window: BrowserWindow,
  report: (failure: PageLoadFailure) => void,
): () => void {
  const contents = window.webContents
  const listener = (
    _event: unknown,
    code: number,
    description: string,
    url: string,
    isMainFrame: boolean,
  ) => {
    if (isMainFrame) report({ code, description, url })
  }
  contents.on('did-fail-load', listener)
  return () => {
    contents.removeListener('did-fail-load', listener)
  }
}

/** The browser's own code for a load that another one has replaced. */
export const aborted = -3
