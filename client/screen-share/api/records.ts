import {
  numberOf,
  numbersOf,
  type RawRecord,
  readObject,
  rowsOf,
  textsOf,
} from '@/client/core/api/readers'
import { isTrueFlag } from '@/client/core/trtc/screenShareSignals'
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

const toSku = (record: RawRecord) => {
  const sku = {
    ...numbersOf(record, 'sku_id', 'days', 'price_zs', 'price_rmb'),
    ...textsOf(record, 'name'),
  }
  return sku.sku_id > 0 ? sku : undefined
}

/** 0 and an empty resolution mean no limit. */
const toPlan = (record: RawRecord) => {
  const plan = {
    /** 1 free, 2 standard, 3 premium. */
    ...numbersOf(record, 'package_type', 'monthly_init_times', 'max_single_duration'),
    ...numbersOf(record, 'max_audience', 'max_fps', 'allow_kick_audience', 'convert_base_price'),
    ...textsOf(record, 'package_name', 'description', 'badge_text', 'max_resolution'),
    allow_window_share: numberOf(record.allow_window_share, 1),
    skus: rowsOf(record.skus, toSku),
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
    packages: rowsOf(record.packages, toPlan),
  }
}
