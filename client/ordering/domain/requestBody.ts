import type { PlaceOrderForm } from '@/shared/settings/accountMemorySchema'
import { clampQuantity } from './quantities'

/** What is left of the order's form once all is sent: with a new field the type check objects. */
export type NothingLeft = Record<string, never>

export function createRequestBody(form: PlaceOrderForm) {
  const { serviceId, companionTypeId, genderId, quantity, remark, needAudio, ...others } = form
  return {
    service_id: serviceId,
    companion_type: companionTypeId,
    talent_gender: `${genderId}`,
    quantity: clampQuantity(quantity),
    remark: remark || undefined,
    need_audio: needAudio ? 1 : undefined,
    ...(others satisfies NothingLeft),
  }
}
