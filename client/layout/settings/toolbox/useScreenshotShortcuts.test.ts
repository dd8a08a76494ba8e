// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type EffectScope, effectScope } from 'vue'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { createDefaultToolboxConfig } from '@/shared/settings/toolboxConfig'
import { useScreenshotShortcuts } from './useScreenshotShortcuts'

const showToast = vi.hoisted(() => vi.fn())
vi.mock('@/client/core/http/toast', () => ({ showToast }))

const snapshot = {
  config: createDefaultToolboxConfig(),
  effectiveDirs: { screenRecordDir: '', voiceRecordDir: '', screenshotDir: '' },
}
const patch = vi.fn()
const heardElsewhere = vi.fn()

beforeEach(() => {
  setActivePinia(createPinia())
  showToast.mockClear()
  heardElsewhere.mockClear()
  patch.mockReset().mockResolvedValue({ snapshot })
  installFakeAppBridge({ toolbox: { patch } })
})

let panelScope: EffectScope | undefined
afterEach(() => panelScope?.stop())

function openPanel() {
  panelScope = effectScope()
  const panel = panelScope.run(useScreenshotShortcuts)
  if (!panel) throw new Error('The scope has ended')
  window.addEventListener('keydown', heardElsewhere)
  return panel
}

function press(key: string, options: KeyboardEventInit = {}, event = 'keydown') {
  const code = key.length === 1 ? `Key${key.toUpperCase()}` : key
  document.body.dispatchEvent(
    new KeyboardEvent(event, { key, code, bubbles: true, cancelable: true, ...options }),
  )
}

test('keys belong to the choice until it ends, a held one until it is released', () => {
  const { capturing, pending, start } = openPanel()
  press('a')
  expect(heardElsewhere).toHaveBeenCalledTimes(1)

  start('screenshotShortcut')
  press('a', { repeat: true })
  press('Control', { ctrlKey: true })
  expect(pending.value).toBe('')
  press('a', { ctrlKey: true })
  expect(pending.value).toBe('Ctrl+A')

  press('a', {}, 'keyup')
  press('PrintScreen', { altKey: true }, 'keyup')
  expect(pending.value).toBe('Alt+PrintScreen')

  start('fullscreenScreenshotShortcut')
  expect([capturing.value, pending.value]).toEqual(['fullscreenScreenshotShortcut', ''])
  press('Escape')
  press('Escape', { repeat: true })
  expect(capturing.value).toBeUndefined()
  expect(heardElsewhere).toHaveBeenCalledTimes(1)
  press('Escape')
  expect(heardElsewhere).toHaveBeenCalledTimes(2)
})

const taken = '截图快捷键 Ctrl+A 注册失败，可能已被其他应用占用'
test.each([
  ['saved', { snapshot }, '快捷键已生效', 'success', undefined, 'Ctrl+A'],
  ['refused', { snapshot, shortcutError: taken }, taken, 'error', 'screenshotShortcut', ''],
  ['not stored', null, '快捷键保存失败', 'error', 'screenshotShortcut', 'Ctrl+A'],
])('a combination that is %s', async (_outcome, answer, toast, kind, choosing, left) => {
  patch.mockResolvedValue(answer)
  const { capturing, pending, start, save } = openPanel()
  start('screenshotShortcut')
  press('a', { ctrlKey: true })
  await save()
  expect(patch).toHaveBeenCalledWith({ screenshotShortcut: 'Ctrl+A' })
  expect(showToast.mock.calls).toEqual([[toast, kind]])
  expect([capturing.value, pending.value]).toEqual([choosing, left])
})

test('what would be taken from all typing isn’t sent', async () => {
  const { start, save } = openPanel()
  start('screenshotShortcut')
  await save()
  press('a', { shiftKey: true })
  press('Enter')
  expect(showToast).toHaveBeenCalledTimes(2)
  expect(showToast).toHaveBeenLastCalledWith('组合键无效：需同时按下修饰键与主键', 'warning')
  expect(patch).not.toHaveBeenCalled()
})

test('an answer that comes late leaves the choice of the other shortcut alone', async () => {
  const { capturing, pending, start, save } = openPanel()
  start('screenshotShortcut')
  press('a', { ctrlKey: true })
  const saved = save()
  start('fullscreenScreenshotShortcut')
  press('b', { ctrlKey: true })
  await saved
  expect([capturing.value, pending.value]).toEqual(['fullscreenScreenshotShortcut', 'Ctrl+B'])
})
