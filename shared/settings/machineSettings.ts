/*
 * Checks a partial change of the machine's settings, where theme may be missing.
 */
import { z } from 'zod'
import { themeModes } from './themeMode'

export const machineSettingsPatchSchema = z.strictObject({
  theme: z.enum(themeModes).optional(),
})

export type MachineSettings = z.infer<typeof machineSettingsPatchSchema>
