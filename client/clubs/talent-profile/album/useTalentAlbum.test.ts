import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { getUserPhotos } from '@/client/core/api/user'
import { useTalentAlbum } from './useTalentAlbum'

vi.mock('@/client/core/api/user')

const photos = (from: number, count: number) =>
  Array.from({ length: count }, (_, place) => ({ id: from + place, url: `${from + place}.webp` }))

beforeEach(() => {
  vi.resetAllMocks()
})

test('the next page comes ahead, and again when it has failed', async () => {
  vi.mocked(getUserPhotos)
    .mockResolvedValueOnce({ total: 12, list: photos(0, 10) })
    .mockRejectedValueOnce(new Error('offline'))
    // A photo was added meanwhile.
    .mockResolvedValueOnce({ total: 13, list: photos(9, 3) })
  const { photos: loaded, total, current, canGoOn, loading, select, goOn } = useTalentAlbum(7)
  await flushPromises()
  select(4)
  expect(loading.value).toBe(false)
  select(9)
  expect([loading.value, canGoOn.value]).toEqual([true, false])
  await flushPromises()
  expect([loaded.value.length, canGoOn.value]).toEqual([10, true])

  await goOn()
  expect(loaded.value.map(({ id }) => id)).toEqual([...photos(0, 12).keys()])
  expect([current.value, total.value]).toEqual([10, 13])
  await goOn()
  expect([current.value, canGoOn.value]).toEqual([11, false])
  expect(vi.mocked(getUserPhotos).mock.calls.map(([{ page }]) => page)).toEqual([1, 2, 2])
})

test('whoever looks back while the next page loads is left there', async () => {
  vi.mocked(getUserPhotos)
    .mockResolvedValueOnce({ total: 20, list: photos(0, 10) })
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValueOnce({ total: 20, list: photos(10, 10) })
  const { current, select, goOn } = useTalentAlbum(7)
  await flushPromises()
  select(9)
  await flushPromises()
  const next = goOn()
  select(3)
  await next
  expect(current.value).toBe(3)
})
