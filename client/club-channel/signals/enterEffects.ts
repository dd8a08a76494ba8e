import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { type EntranceEffectItem, useChannelEffectQueues } from '@/client/voice/effects/effectQueue'
import { prefetchSvga } from '@/client/voice/effects/svgaResourceCache'
import { pickSvgaUrl } from '@/client/wallet/appearance/resolve'
import { useAppearanceStore } from '@/client/wallet/appearance/store'
import { logger } from '../log'

const kinds = [
  { kind: 'entrance', field: 'entranceEffectId', missing: '进场特效无可用 SVGA 资源，跳过' },
  { kind: 'vehicle', field: 'vehicleId', missing: '座驾无可用 SVGA 资源，跳过' },
] as const

const whoOf = ({ name, avatar, memberLevel, isDev }: RoomMemberView) => ({
  nickname: name,
  avatarUrl: avatar,
  memberLevel,
  isDev,
})

/** The animations for those who come into the room. */
export function useEnterEffects() {
  const { entrance, vehicle, enqueueBatch, dropWaiting, reset } = useChannelEffectQueues()
  const wardrobe = useAppearanceStore()

  function itemOf(id = '') {
    const isMeant = ({ catalogId }: { catalogId: string }) =>
      catalogId.toLowerCase() === id.trim().toLowerCase()
    return wardrobe.publishedItemMap.get(id) ?? wardrobe.publishedItems.find(isMeant)
  }

  /** `priorityTs`: when they came, in seconds. Answers whether there is something to show. */
  function enqueueEnterEffects(member: RoomMemberView, priorityTs = Date.now() / 1000): boolean {
    const uid = Number(member.uid) || undefined
    const vehicleName = itemOf(member.vehicleId)?.name
    const batch: EntranceEffectItem[] = []
    for (const { kind, field, missing } of kinds) {
      const catalogId = member[field]
      if (!catalogId) continue
      const url = pickSvgaUrl(itemOf(catalogId))
      const id = `${uid ?? 'anon'}-${Math.floor(priorityTs)}-${kind}`
      if (url) batch.push({ id, kind, url, priorityTs, uid, vehicleName, ...whoOf(member) })
      else logger.warn(missing, { catalogId })
    }
    for (const { url } of batch) prefetchSvga(url)
    enqueueBatch(batch, uid)
    return batch.length > 0
  }

  return {
    entranceQueue: entrance,
    vehicleQueue: vehicle,
    enqueueEnterEffects,
    /** The member list knows better than the signal how somebody is called and looks. */
    refreshQueuedEntrance: (member: RoomMemberView) =>
      entrance.refreshByUid(Number(member.uid), whoOf(member)),
    dropQueuedEntrance: dropWaiting,
    resetEffects: reset,
  }
}
