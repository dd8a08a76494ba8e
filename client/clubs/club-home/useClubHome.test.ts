// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { getClubDetail } from '@/client/core/api/club'
import { ApiError } from '@/client/core/http/request'
import { useClubHome } from './useClubHome'

vi.mock('@/client/core/api/club')
vi.mock('@/client/core/http/untilServerAnswers', () => ({ untilServerAnswers: async () => {} }))
vi.mock('../shared/useRouteClubId', () => ({ useRouteClubId: () => ref(3) }))

const club = { id: 3, name: '云屿电竞' }

test('a club that can’t be read for want of a line shows once the line is back', async () => {
  vi.useFakeTimers()
  vi.mocked(getClubDetail).mockRejectedValueOnce(new ApiError(-1, '网络异常'))
  vi.mocked(getClubDetail).mockResolvedValueOnce(club)
  let home = {} as ReturnType<typeof useClubHome>
  mount({
    setup() {
      home = useClubHome(() => undefined)
      return () => null
    },
  })
  await flushPromises()
  expect([home.loading.value, home.detail.value]).toEqual([false, undefined])
  await vi.runAllTimersAsync()
  expect(home.detail.value).toEqual(club)
})
