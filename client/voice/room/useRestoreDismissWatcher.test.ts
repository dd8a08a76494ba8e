import { expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { useRestoreDismissWatcher } from './useRestoreDismissWatcher'

const shown = { visible: true, minimized: false, active: true }
const minimized = { ...shown, minimized: true }
const hidden = { ...shown, visible: false }

test('a floated room is taken back once, when the window that was put away returns', async () => {
  const bridge = installFakeAppBridge({ window: { getState: async () => minimized } })
  const change = (state: typeof shown) => bridge.emit('window', 'onStateChanged', state)
  const canDismiss = vi.fn(() => true)
  const onDismiss = vi.fn()
  const { armAfterMinimize, disarm } = useRestoreDismissWatcher({ canDismiss, onDismiss })
  const backAndForth = () => {
    change(hidden)
    change(shown)
    return onDismiss.mock.calls.length
  }

  expect(backAndForth()).toBe(0)
  await armAfterMinimize()
  canDismiss.mockReturnValueOnce(false)
  change(shown)
  change({ ...shown, active: false })
  expect(onDismiss).not.toHaveBeenCalled()
  expect(backAndForth()).toBe(1)
  expect(backAndForth()).toBe(1)

  const armed = armAfterMinimize()
  disarm()
  await armed
  expect(backAndForth()).toBe(1)
})
