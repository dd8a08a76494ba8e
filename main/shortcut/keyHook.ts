import { once } from 'node:events'
import { connect } from 'node:net'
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

/** Loads the native module; fails where it can't run. */
export async function loadKeyHook(): Promise<KeyHook> {
  if (process.platform === 'linux') await assertDisplay()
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

/** Where it can't reach the display, the module would end the whole process. */
async function assertDisplay(): Promise<void> {
  const [, host, number] = /^(.*):(\d+)/.exec(process.env.DISPLAY ?? '') ?? []
  const isRemote = host && host !== 'unix'
  const socket = isRemote
    ? connect(6000 + Number(number), host)
    : connect(`/tmp/.X11-unix/X${number}`)
  await once(socket, 'connect')
  socket.destroy()
}
