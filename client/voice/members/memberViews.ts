import {
  numberOf,
  type RawRecord,
  readObject,
  readText,
  toFiniteNumber,
} from '@/client/core/api/readers'
import type { MicSeatEntry, MicState, RoomMemberRecord } from '@/client/core/api/voiceRecords'
import { resolveAvatarUrl } from '@/client/core/identity/pictures'
import { finderIn, identityKeysOf } from '@/client/core/im/roomIdentity'
import type { FeedItem, RoomMemberView } from '@/client/im/model/chatTypes'
import {
  type Catalog,
  resolveAvatarFrame,
  withCompactAvatarFrame,
} from '@/client/wallet/appearance/resolve'
import { withoutAbsent } from '@/shared/utils/withoutAbsent'
import { roleLabelOf } from './memberRoles'

type EffectIds = Pick<RoomMemberView, 'entranceEffectId' | 'vehicleId'>

/** The effects that play when somebody enters, from an appearance or from a record that has one. */
export function readEffectIds(record: unknown): EffectIds {
  const outer = readObject(record)
  const worn: RawRecord = readObject(outer?.appearance) ?? outer ?? {}
  return withoutAbsent({
    entranceEffectId: readText(worn.entrance_effect_id) ?? readText(worn.entranceEffectId),
    vehicleId: readText(worn.vehicle_id) ?? readText(worn.vehicleId),
  })
}

export const mergeEffectIds = (ids: EffectIds, fallback: EffectIds): EffectIds => ({
  entranceEffectId: ids.entranceEffectId ?? fallback.entranceEffectId,
  vehicleId: ids.vehicleId ?? fallback.vehicleId,
})

/** What a member wears, as a record of the room says; what it leaves out is as known before. */
function looksOf(
  record: RoomMemberRecord | MicSeatEntry,
  catalog: Catalog,
  known: Partial<RoomMemberView> = {},
) {
  const { appearance } = record
  const frame = resolveAvatarFrame(
    {
      avatarFrameStatic: record.avatar_frame_static ?? known.avatarFrameStatic,
      avatarFrameAnimated: record.avatar_frame_animated ?? known.avatarFrameAnimated,
      avatarFrameId: record.avatar_frame_id,
      appearance,
    },
    catalog,
  )
  return {
    isDev: record.is_dev,
    memberLevel: numberOf(record.member_level) || known.memberLevel,
    avatarFrameStatic: frame.staticUrl,
    avatarFrameAnimated: frame.animatedUrl,
    chatBubbleId: readText(appearance?.chat_bubble_id) ?? known.chatBubbleId,
    ...mergeEffectIds(readEffectIds(appearance), known),
  }
}

export function toRoomMemberView(record: RoomMemberRecord, catalog: Catalog): RoomMemberView {
  const { uid, im_user_id } = record
  const label = roleLabelOf(record.role, record.staffTags)
  const speaking = Number(record.is_speaking) === 1
  return {
    id: String(uid),
    uid,
    imUserId: im_user_id,
    userId: im_user_id,
    name: record.nickname?.trim() || `用户 ${uid}`,
    role: label,
    permissionLabel: label,
    roleLevel: toFiniteNumber(record.role, 3),
    avatar: resolveAvatarUrl(record.avatar),
    speaking,
    presence: speaking ? 'speaking' : 'online',
    onMic: Number(record.is_on_mic) === 1,
    micPosition: toFiniteNumber(record.mic_position, 999),
    ...looksOf(record, catalog),
  }
}

/** The member list is older than the seats: who sits, where, and how they look there wins. */
export function overlayMicState(
  members: readonly RoomMemberView[],
  state: MicState | null | undefined,
  catalog: Catalog,
): RoomMemberView[] {
  if (!state) return [...members]
  const seatOf = finderIn(state.on_mic)
  return members.map((member) => {
    const seat = seatOf(member)
    if (!seat) return { ...member, onMic: false, micPosition: undefined }
    return {
      ...member,
      onMic: true,
      micPosition: toFiniteNumber(seat.position, member.micPosition ?? 999),
      roleLevel:
        seat.role === null ? member.roleLevel : toFiniteNumber(seat.role, member.roleLevel ?? 3),
      ...looksOf(seat, catalog, member),
    }
  })
}

/** By member list: kept until there's another, so that a new message changes none of the others. */
const itemEnrichers = new WeakMap<readonly RoomMemberView[], (item: FeedItem) => FeedItem>()

/** Chat rows know little of their senders; the room's member list knows the rest. */
export function enrichFeedMembers(
  feed: readonly FeedItem[],
  members: readonly RoomMemberView[],
): FeedItem[] {
  const enrich = itemEnrichers.get(members) ?? itemEnricher(members)
  itemEnrichers.set(members, enrich)
  return feed.map(enrich)
}

function itemEnricher(members: readonly RoomMemberView[]) {
  /** A long feed asks for many senders. */
  const byKey = new Map<string, RoomMemberView[]>()
  for (const member of members) {
    for (const key of identityKeysOf(member)) {
      byKey.set(key, [...(byKey.get(key) ?? []), member])
    }
  }
  const enriched = new WeakMap<FeedItem, FeedItem>()

  function enrich(sender: RoomMemberView): RoomMemberView {
    const records = [...identityKeysOf(sender)].flatMap((key) => byKey.get(key) ?? [])
    return enrichChatMember(sender, new Set(records))
  }

  function enrichItem(item: FeedItem): FeedItem {
    if (item.type === 'message') {
      return { ...item, message: { ...item.message, member: enrich(item.message.member) } }
    }
    if (item.type === 'notice' && item.member) return { ...item, member: enrich(item.member) }
    return item
  }

  return (item: FeedItem): FeedItem => {
    const shown = enriched.get(item) ?? enrichItem(item)
    enriched.set(item, shown)
    return shown
  }
}

/** `records`: what the member list has of the sender. */
function enrichChatMember(
  sender: RoomMemberView,
  records: Iterable<RoomMemberView>,
): RoomMemberView {
  const enriched = withCompactAvatarFrame(sender)
  const hasFrame = Boolean(enriched.avatarFrameStatic || enriched.avatarFrameAnimated)
  for (const member of records) {
    enriched.isDev ||= member.isDev
    enriched.memberLevel ??= member.memberLevel
    if (hasFrame) continue
    enriched.avatarFrameStatic ||= member.avatarFrameStatic
    enriched.avatarFrameAnimated ||= member.avatarFrameAnimated
  }
  return enriched
}
