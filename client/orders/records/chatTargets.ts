import { type RawRecord, readText } from '@/client/core/api/readers'
import { resolveAvatarUrl } from '@/client/core/identity/pictures'
import { imUserIdOf, normalizeImUserId, numericUidOf } from '@/client/core/im/ids'
import {
  detailTalents,
  firstOrderDetail,
  pickOrderChatTalent,
} from '@/client/ordering/domain/orderRecords'
import type { OrderListKind } from '@/client/ordering/domain/orderStatus'
import type { MessageChatTarget } from '@/shared/ipc/WindowIpc'
import { normalizeMessageChatTarget } from '@/shared/utils/messageChatTarget'
import type { OrderRecord } from './schema'

/** One of the talents who serve an order. */
export type OrderCompanion = ReturnType<typeof toCompanion>
const toCompanion = (talent: RawRecord) => ({
  /** 0: unknown. */
  talentUid: numericUidOf(talent.talent_uid) ?? 0,
  name: readText(talent.nickname) ?? '达人',
  avatar: resolveAvatarUrl(readText(talent.avatar)),
  imUserId: readText(talent.im_user_id),
})

export const orderCompanions = (order: OrderRecord): OrderCompanion[] =>
  detailTalents(firstOrderDetail(order.detail)).map(toCompanion)

/** Null: nobody can be reached. */
export function companionChatTarget(companion: OrderCompanion): MessageChatTarget | null {
  const { name, avatar, imUserId } = companion
  const uid = numericUidOf(companion.talentUid)
  const im_user_id = imUserIdOf({ uid, im_user_id: imUserId })
  return normalizeMessageChatTarget({ im_user_id, uid, name, avatar })
}

/** The other party of an order, seen from the list in which it stands. */
export function orderRowChatTarget(
  order: OrderRecord,
  kind: OrderListKind,
): MessageChatTarget | null {
  const { im_uid, chat_nickname: name, chat_avatar: avatar } = order
  const imUserId = readText(order.im_user_id) ?? im_uid
  const chatUid = numericUidOf(order.chat_uid)
  switch (kind) {
    case 'my-order': {
      const talent = pickOrderChatTalent(order)
      return normalizeMessageChatTarget({
        im_user_id: normalizeImUserId(order.chat_uid || imUserId),
        uid: chatUid,
        name: readText(name) ?? talent?.nickname,
        avatar: talent?.avatar,
      })
    }
    case 'my-complete': {
      const im_user_id = normalizeImUserId(imUserId || order.chat_uid || '')
      return normalizeMessageChatTarget({ im_user_id, uid: chatUid, name, avatar })
    }
    case 'exam-order':
    case 'examiner-order': {
      // An examiner writes to the candidate, who bought the exam.
      const uid = (kind === 'examiner-order' && numericUidOf(order.uid)) || chatUid
      return normalizeMessageChatTarget({ im_user_id: normalizeImUserId(uid ?? im_uid), uid, name })
    }
    case 'shop-order':
      return null
  }
}
