import { beforeEach, expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'
import { appRouter } from './appRouter'
import { followMainNavigate, navigateToPath } from './navigate'

const push = vi.spyOn(appRouter, 'push').mockResolvedValue(undefined)
beforeEach(() => push.mockClear())

test.each(['#/wallet', '/wallet', 'wallet'])(
  '%s leads to the wallet from any window',
  async (path) => {
    installFakeAppBridge({ role: 'main' })
    await navigateToPath(path)
    expect(push).toHaveBeenCalledExactlyOnceWith('/wallet')

    const bridge = installFakeAppBridge({ role: 'message' })
    await navigateToPath(path)
    expect(bridge.window.navigateMain).toHaveBeenCalledExactlyOnceWith('#/wallet')
    expect(push).toHaveBeenCalledOnce()
  },
)

test.each([
  ['#/orders?id=1', '/orders?id=1'],
  ['#', '/'],
  ['', '/'],
])('asked for "%s", the main window shows %s', (hash, path) => {
  const bridge = installFakeAppBridge({ role: 'main' })
  followMainNavigate()
  bridge.emit('window', 'onMainNavigate', hash)
  expect(push).toHaveBeenCalledExactlyOnceWith(path)
})
