import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { getGiftCatalog } from '@/client/wallet/gifts/giftApi'
import { useGiftEffectPreloadProgress } from './giftEffectPreload'
import { preloadGiftEffectAssets } from './giftPreload'
import { getSvgaBytes } from './svgaResourceCache'

vi.mock('@/client/wallet/gifts/giftApi')
vi.mock('./svgaResourceCache')

let lastId = 0
const gift = (play_mode: number, anim_url: string) => ({
  gift_catalog_id: ++lastId,
  name: '',
  play_mode,
  anim_url,
})
const fileOf = (size: number) => ({ file: { size } as Blob, fromCache: false })
const fetched = () => vi.mocked(getSvgaBytes).mock.calls.flat()
const progress = () => {
  const { status, total, done } = useGiftEffectPreloadProgress()
  return [status, total, done]
}

beforeEach(() => {
  setActivePinia(createPinia())
  vi.mocked(getSvgaBytes).mockReset().mockResolvedValue(fileOf(1))
})

test('the files of large gifts are fetched once each, those for the whole window first', async () => {
  const gifts = [gift(2, 'b'), gift(1, 'x'), gift(3, ' a '), gift(3, 'a'), gift(3, ' ')]
  vi.mocked(getGiftCatalog).mockResolvedValue(gifts)
  vi.mocked(getSvgaBytes).mockRejectedValueOnce(new Error('gone'))
  await Promise.all([preloadGiftEffectAssets(), preloadGiftEffectAssets()])
  expect([fetched(), progress()]).toEqual([
    ['a', 'b'],
    ['done', 2, 2],
  ])
})

test('sixteen files are enough, and so are 40 MiB', async () => {
  const gifts = Array.from({ length: 20 }, (_, place) => gift(3, `${place}`))
  vi.mocked(getGiftCatalog).mockResolvedValue(gifts)
  await preloadGiftEffectAssets()
  expect(progress()).toEqual(['done', 16, 16])
  vi.mocked(getSvgaBytes).mockResolvedValue(fileOf(8 * 1024 * 1024))
  await preloadGiftEffectAssets()
  expect(progress()).toEqual(['done', 5, 5])
})

test('without a catalogue nothing is fetched', async () => {
  vi.mocked(getGiftCatalog).mockRejectedValue(new Error('down'))
  await preloadGiftEffectAssets()
  expect([fetched(), progress()[0]]).toEqual([[], 'failed'])
})
