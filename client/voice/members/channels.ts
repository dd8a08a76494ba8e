import { rowsIn } from '@/client/core/api/lists'
import {
  numberOf,
  type RawRecord,
  readNumber,
  rowsOf,
  trimmedText,
} from '@/client/core/api/readers'
import { idOrNone, isHostMicMode, MicMode } from '@/client/core/api/voiceRecords'
import { type RequestOptions, request } from '@/client/core/http/request'
import type { VoiceRoomTarget } from '../session/state'

/** Text channels receive a club's guests. */
type ChannelKind = 'reception' | 'voice'

/** What club channels call the modes of their rooms. */
export type ChannelMicMode = 'free' | 'chairman'

export const toChannelMicMode = (roomMode: unknown): ChannelMicMode =>
  isHostMicMode(roomMode) ? 'chairman' : 'free'
export const toRoomMicMode = (mode: ChannelMicMode): MicMode =>
  mode === 'chairman' ? MicMode.HOST : MicMode.FREE

const ofKind = (kind: ChannelKind) => ({
  kind,
  /** By which the server knows the kind. */
  apiType: kind === 'reception' ? 1 : 2,
  mode: 'free' as ChannelMicMode,
})

export type ChannelEntry = NonNullable<ReturnType<typeof toChannel>>
function toChannel(record: RawRecord) {
  const rawId = idOrNone(record.id)
  if (rawId === undefined) return
  const isReception = numberOf(record.type) === 1
  const locked = numberOf(record.is_private) === 1
  const voiceDescription = locked ? '加密语音频道' : '语音频道'
  return {
    id: String(rawId),
    rawId,
    name: trimmedText(record.name),
    ...ofKind(isReception ? 'reception' : 'voice'),
    description: isReception ? '接待频道、公屏同步' : voiceDescription,
    locked,
    isDefault: numberOf(record.is_default) === 1,
    online: numberOf(record.room_online_count ?? record.online_count),
    /** Absent: as many as want to. */
    maxOnline: numberOf(record.max_count ?? record.room_max_count) || undefined,
    /** 0 until the channel has a room. */
    roomId: numberOf(record.room_id),
    imGroupId: trimmedText(record.im_group_id),
    /** 0: the room is closed. */
    roomStatus: readNumber(record.room_status),
  }
}

export type ChannelGroup = NonNullable<ReturnType<typeof toChannelGroup>>
function toChannelGroup(record: RawRecord) {
  const rawId = idOrNone(record.id)
  if (rawId === undefined) return
  const channels = rowsOf(record.list, toChannel)
  return { id: String(rawId), rawId, name: trimmedText(record.name), channels }
}

export const mapChannelGroups = (answer: unknown): ChannelGroup[] =>
  rowsOf(rowsIn(answer), toChannelGroup)

export const getClubChannels = (club_id: number, options?: RequestOptions) =>
  request.get('/club/channels', { ...options, params: { club_id } }).then(mapChannelGroups)

export type ChannelTarget = Omit<VoiceRoomTarget, 'clubId'> & { kind?: ChannelKind }

/** Stands for a channel that isn't listed, or not any more. */
export const placeholderChannel = (
  { id, roomId, imGroupId = '', kind = 'voice' }: ChannelTarget,
  { roomName }: { roomName?: string } = {},
): ChannelEntry => ({
  id,
  rawId: id,
  name: roomName?.trim() || `房间 ${roomId}`,
  ...ofKind(kind),
  description: '',
  locked: false,
  isDefault: false,
  online: 0,
  maxOnline: undefined,
  roomId,
  imGroupId,
  roomStatus: undefined,
})

/** The channel of a room, listed or not; without one, where a visitor of the club arrives. */
export function resolveChannel(
  groups: readonly ChannelGroup[],
  target?: ChannelTarget,
  options?: { roomName?: string },
): ChannelEntry | undefined {
  const channels = groups.flatMap((group) => group.channels)
  if (!target) {
    const isOpen = ({ roomId, roomStatus }: ChannelEntry) => roomId > 0 && roomStatus !== 0
    return channels.find(({ isDefault }) => isDefault) ?? channels.find(isOpen)
  }
  return (
    channels.find(({ id }) => id === target.id) ??
    channels.find(({ roomId }) => roomId > 0 && roomId === target.roomId) ??
    placeholderChannel(target, options)
  )
}
