import { z } from 'zod'
import { digits, words } from '@/client/core/api/checkedRows'

/** The rows in lists of the customer-service desk. */

const number = digits.optional()
const text = words.optional()
const customId = z.union([z.string(), z.number()]).optional()

export const csOrder = z.looseObject({
  order_no: text,
  /** The buyer. */
  uid: number,
  user: z
    .looseObject({ uid: number, mobile: text, nickname: text, avatar: text, level: number })
    .optional(),
  talent: z
    .array(
      z.looseObject({
        uid: number,
        talent_id: number,
        mobile: text,
        nickname: text,
        avatar: text,
        level: number,
        price: number,
        level_name: text,
      }),
    )
    .optional(),
  club_id: number,
  cs_uid: number,
  cs_nickname: text,
  title: text,
  body: text,
  quantity: number,
  order_price: number,
  pay_price: number,
  pay_type: number,
  pay_type_name: text,
  /** A value of `CsOrderStatus`. */
  status: number,
  status_name: text,
  order_time: text,
  pay_time: text,
  remark: text,
  talent_uid: number,
  talent_uids: z.array(digits).optional(),
  companion_type: number,
  service_id: number,
  transfer_from: text,
  transfer_count: number,
  transfer_to: text,
  pending_renewal: z.unknown().optional(),
})

export const csRequest = z.looseObject({
  id: number,
  uid: number,
  club_id: number,
  game_id: number,
  level_id: number,
  service_id: number,
  club_service_id: number,
  companion_type: number,
  companion_count: number,
  talent_gender: number,
  quantity: number,
  add_price: number,
  remark: text,
  /** A value of `CsRequestStatus`. */
  status: number,
  status_name: text,
  expire_at: text,
  cs_uid: number,
  unit_price: number,
  coupon_id: number,
  transfer_from_order_no: text,
  created_at: text,
  updated_at: text,
  talents: z
    .array(z.looseObject({ talent_uid: number, custom_id: customId, nickname: text, avatar: text }))
    .optional(),
  buyer: z
    .looseObject({ uid: number, custom_id: customId, nickname: text, avatar: text })
    .optional(),
})

export const csBuyer = z.looseObject({
  uid: number,
  nickname: text,
  custom_id: customId,
  avatar: text,
  mobile: text,
  level: number,
})

export type CsOrder = z.infer<typeof csOrder>
export type CsOrderUser = NonNullable<CsOrder['user']>
export type CsOrderTalent = NonNullable<CsOrder['talent']>[number]
export type CsRequest = z.infer<typeof csRequest>
export type CsRequestTalent = NonNullable<CsRequest['talents']>[number]
export type CsRequestBuyer = NonNullable<CsRequest['buyer']>
export type CsBuyer = z.infer<typeof csBuyer> & { uid: number }
