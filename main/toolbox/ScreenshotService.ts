import type { ToolboxConfig } from '../../shared/settings/toolboxConfig'

/** Region captures by the native component, whole-screen captures by the desktop process. */
export class ScreenshotService {
  applyShortcuts(_config: ToolboxConfig): { error?: string; rejected: (keyof ToolboxConfig)[] } {
    return { rejected: [] }
  }

  dispose(): void {}
}

export const screenshotService = new ScreenshotService()
