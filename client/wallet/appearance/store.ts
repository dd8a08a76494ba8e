import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'
import type { RequestOptions } from '@/client/core/http/request'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import {
  equipAppearanceItem,
  getEquippedAppearance,
  getPublishedCatalog,
  unequipAppearanceItem,
} from './appearanceApi'
import type { AppearanceKind } from './kinds'
import type { EquippedAppearance, PublishedCatalogItem } from './records'
import { catalogItemPreviewUrls, type PreviewUrls } from './resolve'

export interface EquippedAvatarFrame extends PreviewUrls {
  catalogId: string
  name?: string
}

const quiet = { silent: true, skipErrorToast: true }
const freshMs = 600_000

/** What the user wears, and the catalogue in which everybody's frames and bubbles are looked up. */
export const useAppearanceStore = defineStore('appearance', () => {
  const appearance = shallowRef<{ equipped: EquippedAppearance } | null>(null)
  const publishedItems = shallowRef<PublishedCatalogItem[]>([])
  const publishedItemMap = computed(
    () => new Map(publishedItems.value.map((item) => [item.catalogId, item])),
  )
  const catalogUpdatedAt = ref('')
  /** Milliseconds since the epoch; 0 before the first time. */
  const lastPublishedCatalogFetchedAt = ref(0)

  const equippedAvatarFrame = computed((): EquippedAvatarFrame | null => {
    const catalogId = appearance.value?.equipped.avatarFrameId
    if (!catalogId) return null
    const item = publishedItemMap.value.get(catalogId)
    if (!item) return { catalogId, hasConfiguredAsset: false }
    return { catalogId, name: item.name || undefined, ...catalogItemPreviewUrls(item) }
  })

  const latestAppearance = latestOnly()
  const latestCatalog = latestOnly()
  const inTurn = createSerialQueue()
  let freshening: Promise<void> | undefined

  async function refreshAppearance(options?: RequestOptions): Promise<void> {
    const fresh = await latestAppearance(getEquippedAppearance(options))
    if (fresh) appearance.value = fresh
  }

  /** A change knows better than any read that is still under way. */
  function keepChange(changed: { equipped: EquippedAppearance } | null): void {
    latestAppearance.drop()
    appearance.value = changed
  }

  // In turn, or the late answer to an earlier change would hide the one just made.
  const equipAppearance = (
    kind: AppearanceKind,
    catalogId: string,
    options?: RequestOptions,
  ): Promise<void> =>
    inTurn(async () => takeChange(await equipAppearanceItem({ kind, catalogId }, options)))

  const unequipAppearance = (kind: AppearanceKind, options?: RequestOptions): Promise<void> =>
    inTurn(async () => takeChange(await unequipAppearanceItem({ kind }, options)))

  /** Without what the change has answered, it's read. */
  async function takeChange(changed?: { equipped: EquippedAppearance }): Promise<void> {
    getAppBridge()?.ownRecord.tellChanged('appearance')
    if (changed) keepChange(changed)
    else await refreshAppearance(quiet).catch(() => undefined)
  }

  onFailedChange(['/user/appearance/'], () => appearance.value && takeChange())
  getAppBridge()?.ownRecord.onChanged((record) => {
    if (record !== 'appearance' || !appearance.value) return
    refreshAppearance(quiet).catch(() => undefined)
  })

  async function readCatalog(options?: RequestOptions, heldVersion?: string): Promise<void> {
    const answer = await latestCatalog(getPublishedCatalog(options))
    if (!answer) return
    lastPublishedCatalogFetchedAt.value = Date.now()
    // The held list stays, or all that is made from it would be made again.
    if (answer.updatedAt && answer.updatedAt === heldVersion) return
    catalogUpdatedAt.value = answer.updatedAt
    publishedItems.value = answer.items
  }

  const refreshPublishedCatalog = (options?: RequestOptions) => readCatalog(options)

  /** For whoever shows members. Never fails; all who ask while it reads share one answer. */
  function ensurePublishedCatalogFresh({
    force,
    ...options
  }: RequestOptions & { force?: boolean } = quiet): Promise<void> {
    if (freshening) return freshening
    const age = Date.now() - lastPublishedCatalogFetchedAt.value
    if (!force && age < freshMs) return Promise.resolve()
    const reading: Promise<void> = readCatalog(options, catalogUpdatedAt.value)
      .catch(() => undefined)
      .finally(() => {
        if (freshening === reading) freshening = undefined
      })
    freshening = reading
    return reading
  }

  async function refresh(options?: RequestOptions): Promise<void> {
    await Promise.all([refreshAppearance(options), refreshPublishedCatalog(options)])
  }

  function reset(): void {
    keepChange(null)
    latestCatalog.drop()
    freshening = undefined
    publishedItems.value = []
    catalogUpdatedAt.value = ''
    lastPublishedCatalogFetchedAt.value = 0
  }

  return {
    appearance,
    publishedItems,
    publishedItemMap,
    catalogUpdatedAt,
    lastPublishedCatalogFetchedAt,
    equippedAvatarFrame,
    refreshAppearance,
    takeChange,
    refreshPublishedCatalog,
    ensurePublishedCatalogFresh,
    refresh,
    equipAppearance,
    unequipAppearance,
    equipAvatarFrame: (catalogId: string, options?: RequestOptions) =>
      equipAppearance('avatarFrame', catalogId, options),
    unequipAvatarFrame: (options?: RequestOptions) => unequipAppearance('avatarFrame', options),
    reset,
  }
})
