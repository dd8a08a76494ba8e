import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createDefaultToolboxConfig } from '@/shared/settings/toolboxConfig'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'
import { useToolboxConfig } from './useToolboxConfig'

const snapshotWith = (screenshotDir: string) => ({
  config: { ...createDefaultToolboxConfig(), screenshotDir },
  effectiveDirs: { screenRecordDir: '/v', voiceRecordDir: '/v', screenshotDir },
})

test('what the desktop process answers and tells is shown, failures change nothing', async () => {
  setActivePinia(createPinia())
  const toolbox = useToolboxConfig()
  const pickDirectory = vi.fn()
  const patch = vi.fn()
  const bridge = installFakeAppBridge({
    toolbox: { get: () => Promise.reject(new Error('gone')), patch, pickDirectory },
  })
  const shown = () => toolbox.snapshot.effectiveDirs.screenshotDir

  await toolbox.hydrate()
  expect([toolbox.hydrated, shown()]).toEqual([true, ''])

  const answer = { snapshot: snapshotWith('/a'), shortcutError: '快捷键被占用' }
  patch.mockResolvedValueOnce(answer).mockRejectedValueOnce(new Error('disk full'))
  expect(await toolbox.patch({ screenshotShortcut: 'F1' })).toEqual(answer)
  expect(await toolbox.patch({ screenshotShortcut: 'F3' })).toBeNull()
  expect(shown()).toBe('/a')

  pickDirectory.mockResolvedValueOnce({ canceled: true, snapshot: snapshotWith('/b') })
  await toolbox.pickDirectory('screenshot')
  expect(shown()).toBe('/a')

  toolbox.ensureSubscription()
  bridge.emit('toolbox', 'onChanged', snapshotWith('/c'))
  expect(shown()).toBe('/c')
})
