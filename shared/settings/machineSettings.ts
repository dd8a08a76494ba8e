import { z } from 'zod'

export const themeModes = ['light', 'dark', 'system'] as const

export const machineSettingsPatchSchema = z.strictObject({
  theme: z.enum(themeModes).optional(),
})

export type ThemeMode = (typeof themeModes)[number]
export type MachineSettings = z.infer<typeof machineSettingsPatchSchema>
