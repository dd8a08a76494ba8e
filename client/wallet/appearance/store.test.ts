import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { equipAppearanceItem, getEquippedAppearance, getPublishedCatalog } from './appearanceApi'
import { mapEquipped, mapPublishedItem } from './records'
import { useAppearanceStore } from './store'

vi.mock('./appearanceApi')

const catalog = (updatedAt: string) => ({
  updatedAt,
  items: [mapPublishedItem({ catalog_id: 'f', name: '极光', preview_url: 'static' })],
})
const wearing = (avatar_frame_id: string) => ({ equipped: mapEquipped({ avatar_frame_id }) })

const late = <Answer>(answer: Answer) =>
  new Promise<Answer>((resolve) => setTimeout(resolve, 1000, answer))

let store: ReturnType<typeof useAppearanceStore>

beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers()
  setActivePinia(createPinia())
  store = useAppearanceStore()
  vi.mocked(getPublishedCatalog).mockImplementation(async () => catalog('v1'))
})

test('the catalogue is read once for all who ask, and again after ten minutes', async () => {
  await Promise.all([store.ensurePublishedCatalogFresh(), store.ensurePublishedCatalogFresh()])
  vi.advanceTimersByTime(599_000)
  await store.ensurePublishedCatalogFresh()
  expect(getPublishedCatalog).toHaveBeenCalledTimes(1)

  const held = store.publishedItems
  vi.advanceTimersByTime(1000)
  await store.ensurePublishedCatalogFresh()
  expect(getPublishedCatalog).toHaveBeenCalledTimes(2)
  expect(store.publishedItems).toBe(held)

  vi.mocked(getPublishedCatalog).mockResolvedValueOnce(catalog('v2'))
  await store.ensurePublishedCatalogFresh({ force: true })
  expect(store.publishedItems).not.toBe(held)
})

test('a failed reading changes nothing, and the next call reads again', async () => {
  vi.mocked(getPublishedCatalog).mockRejectedValueOnce(new Error('away'))
  await store.ensurePublishedCatalogFresh()
  expect(store.lastPublishedCatalogFetchedAt).toBe(0)
  await store.ensurePublishedCatalogFresh()
  expect(store.publishedItems).toHaveLength(1)
})

test('what was asked for before a logout is nobody’s', async () => {
  vi.mocked(getPublishedCatalog).mockImplementationOnce(() => late(catalog('old')))
  void store.ensurePublishedCatalogFresh()
  store.reset()
  await vi.runAllTimersAsync()
  expect(store.publishedItems).toEqual([])

  vi.mocked(getPublishedCatalog).mockImplementationOnce(() => late(catalog('old')))
  void store.ensurePublishedCatalogFresh()
  store.reset()
  await store.ensurePublishedCatalogFresh()
  expect(store.catalogUpdatedAt).toBe('v1')
})

test('the frame just put on stays on, however slow the start was', async () => {
  vi.mocked(getEquippedAppearance).mockImplementation(() => late(wearing('old')))
  vi.mocked(equipAppearanceItem).mockResolvedValue(wearing('f'))
  void store.refresh()
  await store.equipAvatarFrame('f')
  await vi.runAllTimersAsync()
  expect(store.equippedAvatarFrame).toMatchObject({ name: '极光', staticUrl: 'static' })
})

test('what was put on last stays on, however late the answer to an earlier change comes', async () => {
  vi.mocked(equipAppearanceItem)
    .mockImplementationOnce(() => late(wearing('earlier')))
    .mockResolvedValueOnce(wearing('f'))
  void store.equipAvatarFrame('earlier')
  void store.equipAvatarFrame('f')
  await vi.runAllTimersAsync()
  expect(store.appearance?.equipped.avatarFrameId).toBe('f')
})

test('a change that answers nothing takes nothing off', async () => {
  vi.mocked(getEquippedAppearance).mockResolvedValue(wearing('f'))
  vi.mocked(equipAppearanceItem).mockResolvedValue(undefined)
  await store.refresh()
  await store.equipAppearance('chatBubble', 'b')
  expect(store.equippedAvatarFrame).toMatchObject({ name: '极光' })
  expect(getEquippedAppearance).toHaveBeenCalledTimes(2)
})
