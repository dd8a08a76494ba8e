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
type ToolboxDirField = (typeof toolboxDirFields)[ToolboxDirKind]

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

/** Lays a patch, or what is stored, over whole settings; only texts count as values. */
export function mergeToolboxConfig(base: ToolboxConfig, patch?: ToolboxConfigPatch): ToolboxConfig {
  const merged = { ...base }
  for (const field of Object.keys(base) as (keyof ToolboxConfig)[]) {
    const value = patch?.[field]
    if (typeof value === 'string') merged[field] = value
  }
  return merged
}
