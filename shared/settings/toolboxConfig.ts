import { z } from 'zod'

export const toolboxConfigPatchSchema = z.strictObject({
  screenRecordDir: z.string().optional(),
  voiceRecordDir: z.string().optional(),
  screenshotDir: z.string().optional(),
  screenshotShortcut: z.string().optional(),
  fullscreenScreenshotShortcut: z.string().optional(),
})

export type ToolboxConfigPatch = z.infer<typeof toolboxConfigPatchSchema>
export type ToolboxConfig = Required<ToolboxConfigPatch>

/** The three folders that the user can choose, and the setting that holds each. */
export const toolboxDirFields = {
  screenRecord: 'screenRecordDir',
  voiceRecord: 'voiceRecordDir',
  screenshot: 'screenshotDir',
} as const

export type ToolboxDirKind = keyof typeof toolboxDirFields
export type ToolboxDirField = (typeof toolboxDirFields)[ToolboxDirKind]

export interface ToolboxSnapshot {
  config: ToolboxConfig
  effectiveDirs: Record<ToolboxDirField, string>
}

export const createDefaultToolboxConfig = (): ToolboxConfig => ({
  screenRecordDir: '',
  voiceRecordDir: '',
  screenshotDir: '',
  screenshotShortcut: '',
  fullscreenScreenshotShortcut: '',
})

export function mergeToolboxConfig(
  base: ToolboxConfig,
  patch?: { [Field in keyof ToolboxConfig]?: string | null } | null,
): ToolboxConfig {
  const merged = { ...base }
  for (const field of Object.keys(base) as (keyof ToolboxConfig)[]) {
    merged[field] = patch?.[field] ?? base[field]
  }
  return merged
}
