import { defineStore } from 'pinia'
import { ref } from 'vue'
import { customSignalOf } from '../im/customMessage'
import { isMessageInGroup } from '../im/messages'
import type { NormalizedImMessage } from '../im/vocabulary'

/**
 * Every club has an accept-order hall: a messaging group into which the server writes the life of
 * each talent request. A page is in one hall at most, for as long as anybody holds it.
 */
export const AcceptOrderHallOwner = {
  /** A customer's ordering flow while its request is open. */
  PLACE_ORDER: 'place-order',
  /** The customer-service dispatch centre. */
  CS_DISPATCH: 'cs-dispatch-order',
  /** The talent's grab-order centre. */
  TALENT_HALL: 'talent-hall',
} as const
export type AcceptOrderHallOwner = (typeof AcceptOrderHallOwner)[keyof typeof AcceptOrderHallOwner]

/** Milliseconds between leaving one hall and joining the next, and between attempts to join. */
export const joinRetryGap = 320
/** For so many milliseconds a successful renewal makes the next one unnecessary. */
export const renewalThrottle = 60_000

export interface TalentOrderSignal {
  type: 'voice_room_update'
  event: 'talent_order'
  data?: { event?: string; data?: Record<string, unknown> }
}

/** What an owner does about each event of the hall. */
export interface AcceptOrderHallHandlers {
  onAcceptEvent?: (requestId?: number) => void
  onAccept?: (talent: HallAcceptedTalent) => void
  onCancel?: (requestId: number) => void
  onCancelAccept?: (acceptance: { request_id: number; talent_uid: number }) => void
  onAddPrice?: (change: { request_id: number; add_price: number }) => void
  onRequest?: (request: Record<string, unknown>) => void
}

export interface HallAcceptedTalent {
  request_id?: number
  talent_uid: number
  talent_id?: number
  custom_id?: string
  im_user_id?: string
  nickname: string
  avatar: string
  gender: number
  order_count: number
  good_rate: string
  price?: number
  price_type?: number
}

/** The membership as screens see it. */
export const useHallStore = defineStore('acceptOrderHall', () => ({
  activeGroupId: ref(''),
  activeClubId: ref(0),
  joining: ref(false),
  joinError: ref<string | null>(null),
  hallConnectionState: ref<'idle' | 'online' | 'degraded'>('idle'),
}))

/** What keeps the membership alive; nothing on a screen follows it. */
export const membership = {
  /** Each with its club: another owner may have taken the page to another hall meanwhile. */
  owners: new Map<AcceptOrderHallOwner, { clubId: number; handlers: AcceptOrderHallHandlers }>(),
  recoveryListeners: new Set<() => void>(),
  /** What ends listening to the joined hall; empty while none is heard. */
  subscriptions: [] as (() => void)[],
  /** The one that runs. */
  join: null as { clubId: number; done: Promise<void> } | null,
  /** Milliseconds since the epoch; 0 for never. */
  lastRenewedAt: 0,
}

export function markHallRenewed(): void {
  membership.lastRenewedAt = Date.now()
}

export const isHallGroupMessage = (message: NormalizedImMessage, groupId: string): boolean =>
  isMessageInGroup(message, groupId)

/** The hall event that a message carries, if it is one. */
export function parseTalentOrderSignal(message: NormalizedImMessage): TalentOrderSignal | null {
  const signal = customSignalOf(message, 'voice_room_update')
  return signal?.event === 'talent_order' ? (signal as unknown as TalentOrderSignal) : null
}
