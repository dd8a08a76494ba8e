import { z } from 'zod'
import { isRecord } from '../utils/isRecord'
import { withoutAbsent } from '../utils/withoutAbsent'

/** A further field has to be optional, or what an older client has stored can't be read any more. */
const placeOrderForm = z.object({
  serviceId: z.number(),
  companionTypeId: z.number(),
  /** 0 any, 1 male, 2 female. */
  genderId: z.number(),
  quantity: z.number(),
  remark: z.string(),
  /** They want to hear the talents first. */
  needAudio: z.boolean().optional(),
})

const clubPlaceOrderDraft = placeOrderForm.extend({
  clubId: z.number(),
  selectedGameId: z.number(),
  selectedModeId: z.string(),
  selectedLevelId: z.string(),
  selectedServiceId: z.string(),
  selectedCardId: z.number().optional(),
  payType: z.number().optional(),
})

const accountMemorySchema = z.object({
  recentEmojiIds: z.array(z.string()),
  roomFeedNoticeDismissed: z.boolean(),
  clubPlaceOrderDraft: clubPlaceOrderDraft.nullable(),
  hqDefaultsApplied: z.boolean(),
  hqAudioCompatibilityApplied: z.boolean(),
})

export const accountMemoryPatchSchema = accountMemorySchema.partial()

/** What a customer wishes for; all of it outlives the client in the draft. */
export type PlaceOrderForm = Required<z.infer<typeof placeOrderForm>>
export type ClubPlaceOrderDraft = z.infer<typeof clubPlaceOrderDraft>
export type AccountMemory = z.infer<typeof accountMemorySchema>
export type AccountMemoryPatch = z.infer<typeof accountMemoryPatchSchema>

export const createDefaultAccountMemory = (): AccountMemory => ({
  recentEmojiIds: [],
  roomFeedNoticeDismissed: false,
  clubPlaceOrderDraft: null,
  hqDefaultsApplied: false,
  hqAudioCompatibilityApplied: false,
})

/** Lays a patch, or a stored record, over a whole record; a result that fails leaves the base. */
export function mergeAccountMemory(base: AccountMemory, patch: unknown): AccountMemory {
  if (!isRecord(patch)) return base
  const checked = accountMemorySchema.safeParse({ ...base, ...withoutAbsent(patch) })
  return checked.success ? checked.data : base
}
