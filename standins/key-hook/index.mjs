import { EventEmitter } from 'node:events'

/**
 * Stands before the global keyboard hook. Where nobody sees the windows, nobody presses keys in
 * other programs either, and the hook itself would end the process for want of a display.
 */
const { platform, env } = process
const hasKeyboard = env.LUMORA_HEADLESS !== '1' && (platform !== 'linux' || Boolean(env.DISPLAY))

const silent = {
  uIOhook: Object.assign(new EventEmitter(), { start() {}, stop() {} }),
  UiohookKey: {},
}

export const { uIOhook, UiohookKey } = hasKeyboard ? await import('uiohook-napi') : silent
