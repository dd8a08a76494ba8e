import {
  numberOf,
  numbersOf,
  type RawRecord,
  readObject,
  readPlainText,
  readText,
  rowsOf,
  textsOf,
  trimmedText,
} from '@/client/core/api/readers'
import { isTrueFlag, toCount } from '@/client/core/trtc/screenShareSignals'
import type { ScreenShareSettings } from '@/shared/ipc/TrtcIpc'

/** What the user picked to share. */
export interface ScreenSharePickerChoice extends ScreenShareSettings {
  sourceId: string
  /** Both only where recording is offered. */
  recordEnabled?: boolean
  recordDir?: string
}

export interface ScreenShareRecordConfig {
  enabled: boolean
  /** Empty: the default folder. */
  dir: string
}

export interface ViewersPreview {
  /** With the sharer. */
  total: number
  /** The first five. */
  list: { name: string; avatar: string }[]
}

/** One share in a club's voice room. */
export interface ScreenShareSession {
  /** The share room, once the server has leased one. */
  session_id: string
  /** The voice room. */
  room_id: number | string
  uid: number | string
  im_user_id?: string
  /** Only active ones are shown. */
  status: 'prepared' | 'active'
  started_at?: string
  viewers_count: number
  thumbnail_url: string | null
  sub_room_id?: string
  /** False while the sharer pauses. */
  is_streaming: boolean
  package_type?: number
  viewers_preview?: ViewersPreview
}

/** A share as its card on the stage shows it. */
export interface ShareCard {
  sessionId: string
  ownerIm: string
  ownerName: string
  ownerAvatar: string
  viewersCount: number
  thumbnailUrl: string | null
  isSelf: boolean
  isStreaming: boolean
  viewersPreview?: ViewersPreview
}

/** A share room that the server keeps for the user, and what their package allows there. */
export type ScreenSharePrepareResult = ReturnType<typeof toScreenSharePrepareResult>
export const toScreenSharePrepareResult = (record: RawRecord) => ({
  ...textsOf(record, 'room_id', 'user_sig', 'max_resolution'),
  ...numbersOf(record, 'sdk_app_id', 'max_duration', 'max_audience', 'max_fps'),
  ...numbersOf(record, 'allow_kick', 'allow_cover'),
  package_type: numberOf(record.package_type, 1),
})

export const toScreenShareJoinResult = (record: RawRecord) => ({
  ...textsOf(record, 'room_id', 'user_sig'),
  ...numbersOf(record, 'sdk_app_id', 'online_count', 'is_manager'),
})

/** Null: the server doesn't say, and what was known before holds. */
export function readStreamingFlag(value: unknown): boolean | null {
  if (value === true || value === 1 || value === '1') return true
  return value === false || value === 0 || value === '0' ? false : null
}

/** A share as the list of a voice room's shares tells it. */
export type ActiveScreenShare = NonNullable<ReturnType<typeof toActiveScreenShare>>
export function toActiveScreenShare(record: RawRecord) {
  const share = {
    ...textsOf(record, 'room_id', 'im_user_id', 'nickname', 'avatar', 'cover_url', 'start_time'),
    /** Without the sharer. */
    ...numbersOf(record, 'uid', 'online_count', 'package_type'),
    is_streaming: readStreamingFlag(record.is_streaming),
  }
  return share.room_id && share.im_user_id ? share : undefined
}

function toScreenRoomAudience(record: RawRecord) {
  const audience = {
    ...numbersOf(record, 'uid', 'is_manager'),
    ...textsOf(record, 'nickname', 'avatar', 'join_time'),
  }
  return audience.uid ? audience : undefined
}

export function toScreenRoomAudiences(answer: unknown) {
  const record = readObject(answer) ?? {}
  return { ...numbersOf(record, 'online_count'), list: rowsOf(record.list, toScreenRoomAudience) }
}

const toViewer = ({ name, avatar }: RawRecord) =>
  readText(name) ? { name: trimmedText(name), avatar: trimmedText(avatar) } : undefined

export function normalizeViewersPreview(value: unknown): ViewersPreview | undefined {
  const record = readObject(value)
  if (!record) return
  const first = Array.isArray(record.list) ? record.list.slice(0, 5) : []
  return { total: toCount(record.total), list: rowsOf(first, toViewer) }
}

const readId = (value: unknown) => (typeof value === 'number' ? value : trimmedText(value))

/** The share that a signal tells of. */
export function normalizeScreenShareSession(value: unknown): ScreenShareSession | null {
  const record = readObject(value) ?? {}
  const { status, started_at, thumbnail_url } = record
  const session_id = readPlainText(record.session_id)
  const uid = readId(record.uid)
  if (!session_id || uid === '' || (status !== 'prepared' && status !== 'active')) return null
  return {
    session_id,
    room_id: readId(record.room_id),
    uid,
    im_user_id: readText(record.im_user_id),
    status,
    started_at: typeof started_at === 'string' ? started_at : undefined,
    sub_room_id: readText(record.sub_room_id),
    viewers_count: toCount(record.viewers_count),
    thumbnail_url: readText(thumbnail_url) ? String(thumbnail_url) : null,
    is_streaming: record.is_streaming !== false,
    viewers_preview: normalizeViewersPreview(record.viewers_preview),
  }
}

const toScreenPackageSku = (record: RawRecord) => {
  const sku = {
    ...numbersOf(record, 'sku_id', 'days', 'price_zs', 'price_rmb'),
    ...textsOf(record, 'name'),
  }
  return sku.sku_id > 0 ? sku : undefined
}

/** 0 and an empty resolution mean no limit. */
const toScreenPackagePlan = (record: RawRecord) => {
  const plan = {
    /** 1 free, 2 standard, 3 premium. */
    ...numbersOf(record, 'package_type', 'monthly_init_times', 'max_single_duration'),
    ...numbersOf(record, 'max_audience', 'max_fps', 'allow_kick_audience', 'convert_base_price'),
    ...textsOf(record, 'package_name', 'description', 'badge_text', 'max_resolution'),
    allow_window_share: numberOf(record.allow_window_share, 1),
    skus: rowsOf(record.skus, toScreenPackageSku),
  }
  return plan.package_type > 0 ? plan : undefined
}

export type ScreenPackageInfo = ReturnType<typeof toScreenPackageInfo>
/** What the user's package lets them share; without an answer it is the free one. */
export function toScreenPackageInfo(answer: unknown) {
  const record: RawRecord = readObject(answer) ?? { is_free: true }
  const quota = readObject(record.quota)
  const capability = readObject(record.capability)
  return {
    package_type: numberOf(record.package_type, 1),
    ...textsOf(record, 'package_name', 'expire_time', 'buy_url'),
    is_free: isTrueFlag(record.is_free),
    quota: quota
      ? {
          ...textsOf(quota, 'quota_month'),
          ...numbersOf(quota, 'total_times', 'used_times', 'remain_times'),
        }
      : null,
    capability: capability
      ? {
          ...textsOf(capability, 'max_resolution'),
          ...numbersOf(capability, 'monthly_init_times', 'max_single_duration'),
          ...numbersOf(capability, 'max_audience', 'max_fps', 'allow_cover'),
        }
      : null,
    packages: rowsOf(record.packages, toScreenPackagePlan),
  }
}
