import type { Order } from '@/client/core/api/talentOrder'
import type { MicState, RoomMemberRecord } from '@/client/core/api/voiceRecords'
import { isSameNumericUid } from '@/client/core/im/ids'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { overlayMicState, toRoomMemberView } from '@/client/voice/members/memberViews'
import type { Catalog } from '@/client/wallet/appearance/resolve'
import { isTalentOfOrder, orderBuyerUid } from './orderRoles'

const levelLabels = new Map<number | undefined, string>([
  [1, '房主'],
  [2, '成员'],
])

/** Club roles mean nothing here: who belongs to the order carries its names. */
function orderMemberView(
  record: RoomMemberRecord,
  order: Order | null,
  catalog: Catalog,
): RoomMemberView {
  const view = toRoomMemberView(record, catalog)
  const { uid, im_user_id } = record
  const roleLevel = levelLabels.has(view.roleLevel) ? view.roleLevel : 3
  const isBuyer = isSameNumericUid(orderBuyerUid(order), uid)
  const orderRole = isBuyer ? '买家' : isTalentOfOrder(order, uid) && '达人'
  const role = orderRole || levelLabels.get(roleLevel) || '观众'
  return { ...view, id: im_user_id ?? String(uid), roleLevel, role, permissionLabel: role }
}

/** Nobody comes twice. Who isn't named among the seats is as the member list says. */
export function orderMemberViews(
  records: readonly RoomMemberRecord[],
  order: Order | null,
  micState: MicState | null,
  catalog: Catalog,
): RoomMemberView[] {
  const listed = records.map((record) => orderMemberView(record, order, catalog))
  const seated = overlayMicState(listed, micState, catalog).filter(({ onMic }) => onMic)
  return [...new Map([...listed, ...seated].map((view) => [view.id, view])).values()]
}
