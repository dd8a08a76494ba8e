import type { CommandResult } from '../../shared/ipc/AppIpc'

/** Watches the keyboard for the push-to-talk combination, also while the client is behind. */
export class GlobalHotkeyService {
  registerPtt(_combination: string): CommandResult {
    return { success: false, error: '全局快捷键模块不可用' }
  }

  unregisterPtt(): boolean {
    return false
  }

  async shutdownForQuit(): Promise<void> {}
}

export const globalHotkeyService = new GlobalHotkeyService()
