import { EventEmitter } from 'node:events'
import { type } from 'node:os'

/**
 * Stands before the global keyboard hook. Where nobody sees the windows, nobody presses keys in
 * other programs either, and the hook itself would end the process for want of a display.
 */
const { env } = process
const isLinux = type() === 'Linux'
const hasKeyboard = env.LUMORA_HEADLESS !== '1' && (!isLinux || Boolean(env.DISPLAY))

// The process may go by another system's name, and the hook's files are chosen by it.
if (isLinux) env.npm_config_platform = 'linux'

const silent = {
  uIOhook: Object.assign(new EventEmitter(), { start() {}, stop() {} }),
  UiohookKey: {},
}

export const { uIOhook, UiohookKey } = hasKeyboard ? await import('uiohook-napi') : silent
