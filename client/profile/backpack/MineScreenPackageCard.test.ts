// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { toScreenPackageInfo } from '@/client/screen-share/api/records'
import { getScreenPackageInfo } from '@/client/screen-share/api/screenShareApi'
import MineScreenPackageCard from './MineScreenPackageCard.vue'

vi.mock('@/client/screen-share/api/screenShareApi')

test('the package is read anew a second after the last purchase page has closed', async () => {
  vi.useFakeTimers()
  const bridge = installFakeAppBridge()
  const closeWebWindow = () => bridge.emit('window', 'onWebWindowClosed', undefined)
  const answer = vi.mocked(getScreenPackageInfo)
  const bought = { package_type: 2, package_name: '标准版', expire_time: '2027-03-01 08:00' }

  answer.mockResolvedValueOnce(toScreenPackageInfo({ package_type: 1, is_free: 1 }))
  const card = mount(MineScreenPackageCard)
  await flushPromises()
  expect(card.text()).toContain('免费版')

  answer.mockResolvedValueOnce(toScreenPackageInfo(bought))
  closeWebWindow()
  await vi.advanceTimersByTimeAsync(900)
  closeWebWindow()
  await vi.advanceTimersByTimeAsync(999)
  expect(answer).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  expect(card.text()).toContain('标准版 生效中持续至 2027-03-01')

  answer.mockRejectedValueOnce(new Error('offline'))
  closeWebWindow()
  await vi.advanceTimersByTimeAsync(1000)
  expect(card.text()).toContain('标准版')
  closeWebWindow()
  card.unmount()
  await vi.advanceTimersByTimeAsync(2000)
  expect(answer).toHaveBeenCalledTimes(3)
})
