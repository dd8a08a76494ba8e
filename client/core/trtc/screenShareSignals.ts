import { readPositiveInteger } from '../api/readers'

/** The `event` of the room signals that tell of screen shares. */
export const ScreenShareEventType = {
  START: 'screen_share_start',
  STOP: 'screen_share_stop',
  PERMISSION_UPDATE: 'screen_share_permission_update',
  THUMBNAIL_UPDATE: 'screen_share_thumbnail_update',
  VIEW: 'screen_share_view',
  CLOSE: 'screen_share_close',
  FORCE_OFFLINE: 'screen_share_force_offline',
  VIEW_REJECT: 'screen_share_view_reject',
  EXPIRE_WARN: 'screen_expire_warn',
} as const
export type ScreenShareEventType = (typeof ScreenShareEventType)[keyof typeof ScreenShareEventType]

/** The realtime room beside the voice room in which its owner publishes a share. */
export const screenShareSubRoomId = (roomId: number | string, ownerImUserId: string): string =>
  `ss_${String(roomId).trim()}_${ownerImUserId.trim()}`

export const toCount = (value: unknown): number => readPositiveInteger(value) ?? 0

export const isTrueFlag = (value: unknown): boolean =>
  value === true ||
  value === 1 ||
  (typeof value === 'string' && ['1', 'true'].includes(value.trim().toLowerCase()))

/** A permission that the server leaves out is given. */
export const isAllowedFlag = (value: unknown): boolean =>
  value === undefined || value === null || value === '' || isTrueFlag(value)

/** The text of a signal to everyone in a room, sent as a custom message into its group. */
export const buildVoiceRoomSignal = (event: string, data: unknown): string =>
  JSON.stringify({ type: 'voice_room_update', event, data, ts: Date.now() })
