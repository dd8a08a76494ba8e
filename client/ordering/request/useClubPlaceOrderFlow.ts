import { computed, type MaybeRefOrGetter, ref } from 'vue'
import type { PayParams } from '@/client/core/api/currency'
import type { RawRecord } from '@/client/core/api/readers'
import type { Teammate } from '@/client/core/api/talent'
import type { AcceptOrderHallOwner } from '@/client/core/hall/state'
import { pending } from '@/client/core/pending'
import type { CompanionOption } from '../domain/companionTypes'
import type { OrderParticipant } from '../domain/participants'
import type { CreateRequestResult, SelectTalentsPayload } from '../orderingApi'

/** What the customer wishes for. */
export interface PlaceOrderForm {
  serviceId: number
  companionTypeId: number
  /** 0 any, 1 male, 2 female. */
  genderId: number
  quantity: number
  remark: string
  /** They want to hear the talents first. */
  needAudio: boolean
}

/** A talent who took the request. */
export interface AcceptedTalent {
  talentUid: number
  /** 0: unknown, and so are the teammates. */
  talentId: number
  customId: string
  imUserId: string
  nickname: string
  avatar: string
  /** 0 unknown, 1 male, 2 female. */
  gender: number
  goodRate: string
  orderCount: number
  addPrice?: number
  price?: number
  priceType?: number
  /** Milliseconds since the epoch. */
  acceptedAt?: number
}

/** The fixed teammates of a chosen talent. */
export interface TeammatePickState {
  list: Teammate[]
  loading: boolean
  loaded: boolean
  selectedUids: Set<number>
}

/** Somebody who gets a part of a fixed price. */
export interface AllocationTarget {
  uid: number
  name: string
  avatar?: string
  weight: number
}

interface SelectResult {
  order_no?: string
  pay_price?: number
  total_price?: number
}

export interface PlaceOrderFlowOptions {
  clubId: MaybeRefOrGetter<number>
  /** Reactive. */
  form: PlaceOrderForm
  companionOptions?: MaybeRefOrGetter<readonly CompanionOption[]>
  paymentParams?: MaybeRefOrGetter<PayParams>
  /** As whom the flow joins the club's hall; a customer when absent. */
  imOwner?: AcceptOrderHallOwner
  /** Also in the hall while the form shows; so unless false. */
  joinHallWhileIdle?: boolean
  /** The form outlives the client; so unless false. */
  persistDraft?: boolean

  // In place of what the flow does for a customer who orders for themselves:
  /** A request to go on with; 0 for none. */
  pendingRequestId?: () => number
  loadPendingRequest?: () => Promise<RawRecord | null>
  createRequest?: () => Promise<Partial<CreateRequestResult>>
  selectTalents?: (choice: SelectTalentsPayload) => Promise<SelectResult>
  onSelectSuccess?: (result: SelectResult) => Promise<void>
}

const no = computed(() => false)
const none = computed(() => 0)

/** A talent request from its form to the order, for one screen. Failures are told by toasts. */
export const useClubPlaceOrderFlow = pending((_options: PlaceOrderFlowOptions) => ({
  pageMode: ref<'form' | 'waiting' | 'success' | 'wrong_club'>('form'),
  submitting: ref(false),
  cancelling: ref(false),
  addingPrice: ref(false),
  hallJoining: no,
  /** 0 without a request. */
  currentRequestId: ref(0),
  requestDetail: ref<RawRecord | null>(null),
  requestRemainingSeconds: none,

  acceptedTalents: ref<AcceptedTalent[]>([]),
  selectedTalentUids: ref(new Set<number>()),
  /** By the uid of the chosen talent. */
  teammatePickMap: ref(new Map<number, TeammatePickState>()),
  /** How many the request needs. */
  companionCount: none,
  selectedCount: none,
  /** With the teammates. */
  selectedParticipantCount: none,
  canPickTeammate: (_talentUid: number, _teammateUid: number): boolean => false,
  canConfirmSelect: no,
  selectedParticipants: computed((): OrderParticipant[] => []),
  allocationTargets: computed((): AllocationTarget[] => []),
  perTalentAddPrice: none,
  orderTotalPrice: none,
  /** What was paid for the order before it was transferred. */
  isFixedPriceRequest: no,

  /** Form or waiting: by what the customer has open. */
  async bootstrapForClub(): Promise<void> {},
  async submitRequest(): Promise<void> {},
  async cancelRequest(): Promise<void> {},
  async addPrice(_amount: number): Promise<void> {},
  toggleSelectTalent(_talentUid: number): void {},
  selectTeammate(_talentUid: number, _teammateUid: number): void {},
  async confirmSelectTalents(
    _talentPrices?: SelectTalentsPayload['talent_prices'],
    _unitPrices?: SelectTalentsPayload['unit_prices'],
    _couponId?: number,
  ): Promise<void> {},
  resetToForm(_options?: { restoreDraft?: boolean }): void {},
  /** When the screen goes. */
  async teardown(): Promise<void> {},
}))
