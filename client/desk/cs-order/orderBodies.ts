import { clampQuantity } from '@/client/ordering/domain/quantities'
import type { NothingLeft } from '@/client/ordering/domain/requestBody'
import type { SelectTalentsPayload } from '@/client/ordering/orderingApi'
import type { PlaceOrderForm } from '@/shared/settings/accountMemorySchema'
import type {
  CreateCsRequestBody,
  PlaceCsOrderBody,
  SelectCsTalentsBody,
  TalentPrice,
  TalentUnitPrice,
  TransferCsOrderBody,
} from './csOrderApi'

/** What a customer wants, whoever will serve it. */
interface CsWish {
  buyerUid: number
  form: PlaceOrderForm
  /** In place of what the talents ask for. */
  customPrice?: number
}

function wishBody({ buyerUid, form, customPrice }: CsWish) {
  // Who talks to the talents on the customer's behalf neither hears them first nor picks a gender.
  const { serviceId, companionTypeId, quantity, remark, genderId, needAudio, ...others } = form
  return {
    uid: buyerUid,
    service_id: serviceId,
    companion_type: companionTypeId,
    quantity: clampQuantity(quantity),
    unit_price: customPrice,
    remark: remark.trim() || undefined,
    ...(others satisfies NothingLeft),
  }
}

export const csRequestBody = (wish: CsWish, couponId: number): CreateCsRequestBody => ({
  ...wishBody(wish),
  talent_gender: 0,
  coupon_id: couponId || undefined,
})

export const csOrderBody = (
  wish: CsWish,
  unit_prices: TalentUnitPrice[],
  room_id?: number,
): PlaceCsOrderBody => ({
  ...wishBody(wish),
  talent_uids: unit_prices.map(({ talent_uid }) => `${talent_uid}`),
  unit_prices,
  room_id,
})

/** The customer pays later, so how isn't said. */
export const buildCsSelectTalentsPayload = ({
  pay_type,
  user_card_id,
  coupon_id,
  ...choice
}: SelectTalentsPayload): SelectCsTalentsBody => choice

/** To chosen talents, or to whoever takes it. */
export const csTransferBody = (
  { orderNo, remark }: { orderNo: string; remark: string },
  talentUids?: number[],
  talent_prices?: TalentPrice[],
): TransferCsOrderBody => ({
  order_no: orderNo,
  talent_uids: talentUids?.map(String),
  talent_prices,
  remark: remark.trim() || undefined,
})
