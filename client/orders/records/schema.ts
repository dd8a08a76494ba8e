import { z } from 'zod'
import { digits, words } from '@/client/core/api/checkedRows'

/** Orders as lists send them. */

const fields =
  <Type extends z.ZodType>(type: Type) =>
  <Name extends string>(...names: Name[]) =>
    Object.fromEntries(names.map((name) => [name, type])) as Record<Name, Type>

const numbers = fields(digits.optional())
const texts = fields(words.optional())
const amounts = fields(z.union([z.number(), z.string()]).optional())

export type OrderTalentRecord = z.infer<typeof orderTalentRecord>
const orderTalentRecord = z.looseObject({
  ...numbers('talent_uid', 'talent_id', 'price', 'gender', 'source_type', 'source_talent_uid'),
  ...texts('im_user_id', 'nickname', 'avatar', 'source_type_name', 'source_talent_nickname'),
})

export type OrderDetailRecord = z.infer<typeof orderDetailRecord>
const orderDetailRecord = z.looseObject({
  ...texts('order_no', 'status_name', 'refuse_reason'),
  ...numbers('talent_id', 'talent_uid', 'status', 'price', 'price_type', 'add_price', 'quantity'),
  ...numbers('companion_type', 'companion_count'),
  ...texts('accept_time', 'remark'),
  talents: z.array(orderTalentRecord).optional(),
  // Exams
  ...numbers('exam_price', 'examiner_pass', 'club_pass'),
  ...texts('examiner_remark', 'exam_level', 'level_name', 'pass_level', 'club_name', 'guild_name'),
  ...texts('end_time'),
  // The shop
  ...texts('sku_id', 'catalog_id', 'catalog_name', 'kind', 'kind_name', 'name', 'instance_id'),
  ...texts('expire_at_after', 'preview_url', 'preview_anim_url'),
  ...numbers('duration_days', 'pay_type', 'user_card_id'),
  ...amounts('amount'),
})

export type OrderRecord = z.infer<typeof orderRecord>
export const orderRecord = z.looseObject({
  ...texts('order_no', 'title', 'body', 'pay_type_name', 'status_name', 'order_type_name'),
  ...texts('order_time', 'pay_time', 'cover', 'game_logo', 'game_name', 'club_name'),
  /** The one whom the user talks to about the order. */
  ...texts('chat_nickname', 'chat_avatar', 'im_uid', 'im_user_id'),
  ...amounts('chat_uid'),
  ...numbers('order_type', 'quantity', 'companion_type', 'companion_count', 'pay_type', 'status'),
  /** `uid` is the buyer's; `room_id` is positive once the order has its voice room. */
  ...numbers('uid', 'accept_uid', 'is_reviewed', 'club_id', 'room_id', 'im_room_id'),
  ...amounts('order_price', 'pay_price', 'settle_price'),
  ...texts('finish_time', 'remark'),
  detail: z.union([z.array(orderDetailRecord), orderDetailRecord]).optional(),
})
