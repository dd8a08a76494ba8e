import { dirname } from 'node:path'
import { pathToFileURL } from 'node:url'
import { resourcePath } from '../utils/appPaths'

export type RegionCapture =
  | { canceled: true; reason?: string }
  | { canceled: false; action: string; dataURL: string; filePath?: string }

/** Lets the user choose and annotate a region of the screen. */
export interface ScreenshotComponent {
  start(options: { defaultSaveDir: string }): Promise<RegionCapture>
  cancel(): void
}

export interface ScreenshotModule {
  createScreenshot(): ScreenshotComponent
}

/** The native module ships beside the client, not with it. */
export async function loadScreenshotModule(): Promise<ScreenshotModule & { folder: string }> {
  const path = resourcePath('screenshot/index.mjs')
  const { createScreenshot }: ScreenshotModule = await import(
    /* @vite-ignore */ pathToFileURL(path).href
  )
  return { createScreenshot, folder: dirname(path) }
}
