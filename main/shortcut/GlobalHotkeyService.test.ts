/*
 * Drives GlobalHotkeyService with a make-believe keyboard in place of the native hook, and checks
 * what it answers and tells the windows. `Keyboard.type` turns strokes into hook events, the
 * service's listeners work out whether the combination is held, and the replaced `broadcast`
 * writes 'down' or 'up' into `told`. The tests share `told`, `app` and `keyboard`, which are
 * emptied or renewed before each one. The service attaches its listeners only in `registerPtt`, so
 * a test has to await that before it types.
 */
import { UiohookKey } from 'uiohook-napi'
import { beforeEach, expect, test, vi } from 'vitest'
import { eventually } from '@/standins/eventually'
import { GlobalHotkeyService } from './GlobalHotkeyService'
import type { HookKeyEvent, KeyHook } from './keyHook'

/**
 * The `vi.mock` factories are moved above the imports, so what they use has to exist that early
 * too. For the same reason EventEmitter is imported inside.
 */
const { told, app, systemPreferences } = await vi.hoisted(async () => {
  const { EventEmitter } = await import('node:events')
  return {
    told: [] as string[],
    app: Object.assign(new EventEmitter(), { isPackaged: true, getName: () => '鹿陪' }),
    systemPreferences: { isTrustedAccessibilityClient: vi.fn() },
  }
})
vi.mock('../ipc/broadcast', () => ({
  broadcast: ({ name }: { name: string }) => told.push(name.replace('shortcut:ptt-', '')),
}))
vi.mock('electron', () => ({ app, systemPreferences }))

/** A keyboard as the hook reports it: the flags already count the key that goes down or up. */
class Keyboard implements KeyHook {
  keyCodes = UiohookKey
  isRunning = false
  #held = new Set<string>()
  #onDown = (_event: HookKeyEvent) => {}
  #onUp = (_event: HookKeyEvent) => {}

  start(onDown: (event: HookKeyEvent) => void, onUp: (event: HookKeyEvent) => void) {
    Object.assign(this, { isRunning: true })
    this.#onDown = onDown
    this.#onUp = onUp
  }

  stop() {
    this.isRunning = false
  }

  /** `type('+Ctrl +A -A -Ctrl')` */
  type(strokes: string) {
    // Taking a string apart yields its characters: '+Ctrl' gives the sign '+' and 'C', 't', 'r',
    // 'l', which are joined to 'Ctrl' again.
    for (const [sign, ...name] of strokes.split(' ')) {
      const key = name.join('')
      if (sign === '+') this.#held.add(key)
      else this.#held.delete(key)
      const isHeld = (modifier: string) =>
        this.#held.has(modifier) || this.#held.has(`${modifier}Right`)
      // A stroke that names no key counts as a bare code: '3653' is sent as keycode 3653, and the
      // service then calls the key '3653'.
      const event = {
        keycode: UiohookKey[key as keyof typeof UiohookKey] ?? Number(key),
        ctrlKey: isHeld('Ctrl'),
        shiftKey: isHeld('Shift'),
        altKey: isHeld('Alt'),
        metaKey: isHeld('Meta'),
      }
      if (sign === '+') this.#onDown(event)
      else this.#onUp(event)
    }
  }
}

const fail = () => {
  throw new Error('no')
}

let keyboard: Keyboard
const serviceOn = (platform: NodeJS.Platform) =>
  new GlobalHotkeyService(platform, async () => keyboard)

beforeEach(() => {
  keyboard = new Keyboard()
  // Emptied in place, because the replaced `broadcast` keeps pushing to this same array.
  told.length = 0
  // A registration refused on macOS leaves a 'did-become-active' listener behind, which would
  // otherwise answer in a later test.
  app.removeAllListeners()
})

// With the right-hand keys, the flags put 'Ctrl' and 'Shift' among the held keys, so '+A'
// completes the combination. '-CtrlRight' is named 'Ctrl' and ends it, and the two releases after
// that tell nothing new.
test.each([
  ['F2', '+F2 +F2 +F2 -F2', 'down up'],
  ['F2', '+Ctrl +F2 -Ctrl -F2', 'down up'],
  ['Ctrl+F2', '+F2 +Ctrl -Ctrl -F2', 'down up'],
  ['Ctrl+F2', '+Ctrl +F2 -F2 -Ctrl', 'down up'],
  ['Ctrl+Shift+A', '+CtrlRight +ShiftRight +A -CtrlRight -A -ShiftRight', 'down up'],
  ['Ctrl+Space', '+Ctrl -Ctrl', ''],
  ['Ctrl+Space', '+Ctrl +Space -Ctrl -Space', 'down up'],
  ['Ctrl+Shift+Plus', '+Ctrl +Shift +Equal -Equal', 'down up'],
  ['Alt+,', '+Alt +Comma -Alt', 'down up'],
  ['1', '+Numpad1 -Numpad1', 'down up'],
  ['2', '+F2 -F2 +F12', ''],
  ['Enter', '+A -A +NumpadEnter', 'down'],
  ['Pause', '+3653 -3653', 'down up'],
  ['Ctrl+a', '+Ctrl +A', ''],
])('%s while typing %s tells "%s"', async (combination, strokes, expected) => {
  expect(await serviceOn('win32').registerPtt(combination)).toEqual({ success: true })
  keyboard.type(strokes)
  expect(told.join(' ')).toBe(expected)
})

test('a new combination ends the one that is held', async () => {
  const service = serviceOn('win32')
  await service.registerPtt('F2')
  keyboard.type('+F2')
  // Registering begins with unregistering, which empties the target and so tells 'up' before F3 is
  // watched.
  await service.registerPtt('F3')
  expect(told).toEqual(['down', 'up'])
  keyboard.type('-F2 +F3')
  expect(told).toEqual(['down', 'up', 'down'])
})

test('quitting waits for a hook that ran, and only for that', async () => {
  vi.useFakeTimers()
  const service = serviceOn('win32')
  // No hook has run yet, so this returns without a delay; with the clock standing still, a delay
  // would never end.
  await service.shutdownForQuit()
  await service.registerPtt('F2')
  const settled = vi.fn()
  const quit = service.shutdownForQuit().then(settled)
  // The hook stops at once; only the promise waits out the 80 ms, so it is still open after 79 and
  // settles with the next one.
  expect(keyboard.isRunning).toBe(false)
  await vi.advanceTimersByTimeAsync(79)
  expect(settled).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  await quit
  expect(service.unregisterPtt()).toBe(false)
  vi.useRealTimers()
})

test('a sign-out while the module loads leaves the keyboard alone', async () => {
  const service = serviceOn('win32')
  const registration = service.registerPtt('F2')
  // This puts a new array in place of the target while the loader is awaited. `registerPtt` then
  // finds that its own array is no longer the target, and doesn't start the hook.
  service.unregisterPtt()
  await registration
  expect(keyboard.isRunning).toBe(false)
})

test.each([
  [' + ', '快捷键无效', async () => keyboard],
  ['F2', '全局快捷键模块不可用', async () => Promise.reject(new Error('no'))],
  ['F2', '启动全局快捷键失败', async () => ({ ...keyboard, start: fail })],
])('registering %o answers %s', async (combination, error, loadHook) => {
  // The spread keyboard has only its own fields and no `stop` from the class, hence the cast.
  // `stop` isn't called here, since a hook that failed to start doesn't count as running.
  const service = new GlobalHotkeyService('win32', loadHook as () => Promise<KeyHook>)
  expect(await service.registerPtt(combination)).toEqual({ success: false, error })
})

test('macOS asks twice, the second time with its own prompt', async () => {
  const isTrusted = systemPreferences.isTrustedAccessibilityClient
  isTrusted.mockReturnValue(false)
  expect(await serviceOn('darwin').registerPtt('F2')).toEqual({
    success: false,
    error: '请在「系统设置 → 隐私与安全性 → 辅助功能」中允许「鹿陪」',
  })
  expect(isTrusted.mock.calls).toEqual([[false], [true]])
  expect(keyboard.isRunning).toBe(false)

  // A check that throws counts as permission, so the hook is started.
  isTrusted.mockImplementation(fail)
  expect(await serviceOn('darwin').registerPtt('F2')).toEqual({ success: true })
})

test('the key works once the user comes back with the permission', async () => {
  const isTrusted = systemPreferences.isTrustedAccessibilityClient.mockReturnValue(false)
  const service = serviceOn('darwin')
  const comeBack = async (trusted: boolean) => {
    // The reset also forgets earlier calls, so what is expected below concerns this return alone.
    isTrusted.mockReset().mockReturnValue(trusted)
    app.emit('did-become-active')
    await eventually(() => expect(keyboard.isRunning).toBe(trusted))
  }
  await service.registerPtt('F2')
  await comeBack(false)
  // Nobody is asked again just for looking at the client.
  expect(isTrusted.mock.calls).toEqual([[false]])
  // The first return found no permission and set up a new one-time listener, which hears this one.
  await comeBack(true)
  keyboard.type('+F2 -F2')
  expect(told).toEqual(['down', 'up'])

  isTrusted.mockReturnValue(false)
  await service.registerPtt('F2')
  // The waiting listener finds another target than its own and gives up before it checks the
  // permission.
  service.unregisterPtt()
  await comeBack(false)
  expect(isTrusted).not.toHaveBeenCalled()
})
