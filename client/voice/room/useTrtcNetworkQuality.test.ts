import { expect, test } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { useTrtcNetworkQuality } from './useTrtcNetworkQuality'

test('the quality of the connection shows until the connection is lost', () => {
  const bridge = installFakeAppBridge()
  const network = useTrtcNetworkQuality()
  const shown = () => [
    network.qualityLabel.value,
    network.activeBarCount.value,
    network.latencyLine.value,
  ]
  network.start()
  expect(shown()).toEqual(['', 0, ''])

  bridge.emit('trtc', 'onNetworkQuality', { rtt: 38.6 })
  const qualities = Array.from({ length: 7 }, (_, quality) => {
    bridge.emit('trtc', 'onNetworkQuality', { quality })
    return shown().slice(0, 2).join(' ')
  })
  expect(qualities).toEqual([
    '网络良好 4',
    '网络良好 4',
    '网络良好 3',
    '网络一般 2',
    '网络一般 2',
    '网络较差 1',
    '网络较差 0',
  ])
  expect(shown()[2]).toBe('当前延迟 39 ms')

  bridge.emit('trtc', 'onEvent', { type: 'connectionLost' })
  expect(shown()).toEqual(['', 0, ''])
})
