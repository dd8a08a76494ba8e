import { shortcutIpc } from '@/shared/ipc/ShortcutIpc'
import { globalHotkeyService } from '../shortcut/GlobalHotkeyService'
import { serve } from './serve'

export function registerShortcutIpc(): void {
  serve(shortcutIpc.registerPtt, ({ accelerator }) => globalHotkeyService.registerPtt(accelerator))
  serve(shortcutIpc.unregisterPtt, () => {
    globalHotkeyService.unregisterPtt()
    return { success: true }
  })
}
