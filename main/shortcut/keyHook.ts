import type { UiohookKeyboardEvent } from 'uiohook-napi'

export type HookKeyEvent = Pick<
  UiohookKeyboardEvent,
  'keycode' | 'ctrlKey' | 'shiftKey' | 'altKey' | 'metaKey'
>
type Listener = (event: HookKeyEvent) => void

/** Hears every key of the system, whichever program is in front. */
export interface KeyHook {
  /** The hook's own names of the keys, with their codes. */
  keyCodes: Readonly<Record<string, number>>
  start(onDown: Listener, onUp: Listener): void
  stop(): void
}

/** Fails where the native module can't be loaded. */
export async function loadKeyHook(): Promise<KeyHook> {
  const { uIOhook, UiohookKey } = await import('uiohook-napi')
  return {
    keyCodes: UiohookKey,
    start(onDown, onUp) {
      uIOhook.removeAllListeners().on('keydown', onDown).on('keyup', onUp)
      uIOhook.start()
    },
    stop() {
      uIOhook.removeAllListeners()
      uIOhook.stop()
    },
  }
}
