import { app, systemPreferences } from 'electron'
import type { CommandResult } from '@/shared/ipc/AppIpc'
import { shortcutIpc } from '@/shared/ipc/ShortcutIpc'
import { delay } from '@/shared/utils/delay'
import { parseShortcut, toHookKeyName } from '@/shared/utils/shortcutKeys'
import { broadcast } from '../ipc/broadcast'
import { listedAppName } from '../permission/listedAppName'
import { createMainLogger } from '../utils/mainLogger'
import { type HookKeyEvent, type KeyHook, loadKeyHook } from './keyHook'

const logger = createMainLogger('全局快捷键')

const modifierFlags = {
  Ctrl: 'ctrlKey',
  Shift: 'shiftKey',
  Alt: 'altKey',
  Meta: 'metaKey',
} as const

const modifierNames = Object.keys(modifierFlags) as (keyof typeof modifierFlags)[]

/** Watches the keyboard for the push-to-talk combination, also while the client is behind. */
export class GlobalHotkeyService {
  #targetCombo: string[] = []
  #heldKeys = new Set<string>()
  #pttActive = false
  #hook: KeyHook | undefined
  #isHookRunning = false

  constructor(
    private readonly platform: NodeJS.Platform = process.platform,
    private readonly loadHook = loadKeyHook,
  ) {}

  async registerPtt(combination: string): Promise<CommandResult> {
    this.unregisterPtt()
    const combo = parseShortcut(combination).map(toHookKeyName)
    this.#targetCombo = combo
    if (combo.length === 0) return { success: false, error: '快捷键无效' }
    if (this.platform === 'darwin' && !isTrustedOnMac()) {
      this.#registerOnceTrusted(combination)
      const error = `请在「系统设置 → 隐私与安全性 → 辅助功能」中允许「${listedAppName()}」`
      return { success: false, error }
    }

    try {
      this.#hook ??= await this.loadHook()
    } catch (error) {
      logger.warn('全局快捷键模块加载失败', { error })
      return { success: false, error: '全局快捷键模块不可用' }
    }
    // While the module was loading, another call has decided about the keyboard.
    if (this.#targetCombo !== combo) return { success: true }
    try {
      this.#hook.start(
        (event) => this.#onKeyDown(event),
        (event) => this.#onKeyUp(event),
      )
    } catch (error) {
      logger.error('启动全局快捷键失败', { error })
      return { success: false, error: '启动全局快捷键失败' }
    }
    this.#isHookRunning = true
    return { success: true }
  }

  /** The user gives the permission in the system's settings, and comes back from there. */
  #registerOnceTrusted(combination: string): void {
    const combo = this.#targetCombo
    app.once('did-become-active', () => {
      if (this.#targetCombo !== combo) return
      if (systemPreferences.isTrustedAccessibilityClient(false)) void this.registerPtt(combination)
      else this.#registerOnceTrusted(combination)
    })
  }

  /** Whether a running hook was stopped. */
  unregisterPtt(): boolean {
    this.#targetCombo = []
    this.letGo()
    if (!this.#isHookRunning) return false

    this.#isHookRunning = false
    try {
      this.#hook?.stop()
    } catch {
      // It is left behind either way.
    }
    return true
  }

  /** As if no key were held any more. */
  letGo(): void {
    this.#heldKeys.clear()
    this.#follow()
  }

  /** The system needs a moment to let go of the hook. */
  async shutdownForQuit(): Promise<void> {
    if (this.unregisterPtt()) await delay(80)
  }

  #onKeyDown(event: HookKeyEvent): void {
    for (const name of modifierNames) {
      if (event[modifierFlags[name]]) this.#heldKeys.add(name)
    }
    this.#heldKeys.add(this.#nameOf(event))
    this.#follow()
  }

  #onKeyUp(event: HookKeyEvent): void {
    this.#heldKeys.delete(this.#nameOf(event))
    for (const name of modifierNames) {
      if (!event[modifierFlags[name]]) this.#heldKeys.delete(name)
    }
    this.#follow()
  }

  #nameOf({ keycode }: HookKeyEvent): string {
    const keys = Object.entries(this.#hook?.keyCodes ?? {})
    const name = keys.find(([, code]) => code === keycode)?.[0] ?? String(keycode)
    // The other modifiers are known from the event's flags, whichever side is pressed.
    return name === 'CtrlRight' ? 'Ctrl' : name
  }

  /** Tells every window when the combination has gone down or up. */
  #follow(): void {
    const isHeld =
      this.#targetCombo.length > 0 && this.#targetCombo.every((key) => this.#holds(key))
    if (isHeld === this.#pttActive) return
    this.#pttActive = isHeld
    broadcast(isHeld ? shortcutIpc.pttDown : shortcutIpc.pttUp)
  }

  #holds(key: string): boolean {
    // A key of the number pad counts for the one with the same name.
    return this.#heldKeys.has(key) || this.#heldKeys.has(`Numpad${key}`)
  }
}

function isTrustedOnMac(): boolean {
  try {
    return (
      systemPreferences.isTrustedAccessibilityClient(false) ||
      systemPreferences.isTrustedAccessibilityClient(true)
    )
  } catch (error) {
    logger.warn('辅助功能权限检查失败', { error })
    return true
  }
}

export const globalHotkeyService = new GlobalHotkeyService()
