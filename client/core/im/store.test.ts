import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '../bridge/testing/fakeAppBridge'
import { imStatusMeta, onImBackOnline, useImStore } from './store'

test.each([
  ['frozen', 'frozen'],
  [{ type: 'frozen' }, 'frozen'],
  [{ type: ' ' }, 'kicked'],
  [undefined, 'kicked'],
])('a kick with %o is kept as "%s"', (data, reason) => {
  const bridge = installFakeAppBridge()
  setActivePinia(createPinia())
  const im = useImStore()
  im.bindBridgeEvents()
  im.bindBridgeEvents()
  expect(bridge.im.onEvent).toHaveBeenCalledTimes(2)

  bridge.emit('im', 'onEvent', { type: 'connection', data: { status: 'online' } })
  expect(im.isOnline).toBe(true)
  expect(imStatusMeta()).toEqual({ imStatus: 'online' })
  bridge.emit('im', 'onEvent', { type: 'kickedOut', data })
  expect(im).toMatchObject({ connectionStatus: 'kicked', kickReason: reason })
  expect(imStatusMeta()).toEqual({ imStatus: 'kicked', imReason: reason })

  im.dispose()
  bridge.emit('im', 'onEvent', { type: 'connection', data: { status: 'online' } })
  expect(im).toMatchObject({ connectionStatus: 'idle', kickReason: null })
})

test('a line that is back is told of once, though each window logs in again', () => {
  const bridge = installFakeAppBridge()
  setActivePinia(createPinia())
  const catchUp = vi.fn()
  onImBackOnline(catchUp)
  for (const status of ['offline', 'online', 'online'])
    bridge.emit('im', 'onEvent', { type: 'connection', data: { status } })
  expect(catchUp).toHaveBeenCalledOnce()
})
