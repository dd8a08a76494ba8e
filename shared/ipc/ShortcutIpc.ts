import { z } from 'zod'
import type { CommandResult } from './AppIpc'
import { event, request } from './channel'

const notAnAccelerator = 'invalid shortcut accelerator'

export const shortcutIpc = {
  registerPtt: request<CommandResult>()('shortcut:register-ptt', {
    payload: z.object(
      { accelerator: z.string(notAnAccelerator).trim().min(1, notAnAccelerator) },
      'invalid shortcut register payload',
    ),
  }),
  unregisterPtt: request<{ success: true }>()('shortcut:unregister-ptt'),
  pttDown: event('shortcut:ptt-down'),
  pttUp: event('shortcut:ptt-up'),
}
