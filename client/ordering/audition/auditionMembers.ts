/*
 * Turns the room's member records into views with audition roles, and picks those that are shown.
 * Records are first overlaid with the microphone state, then given a role and reduced to one view
 * per id. The role level set here is what later puts the buyer first.
 */
import type { MicState, RoomMemberRecord } from '@/client/core/api/voiceRecords'
import { isSameNumericUid } from '@/client/core/im/ids'
import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { overlayMicState, toRoomMemberView } from '@/client/voice/members/memberViews'
import type { Catalog } from '@/client/wallet/appearance/resolve'

const buyerLevel = 1
const roles = new Map<number | undefined, string>([
  [buyerLevel, '老板'],
  [2, '成员'],
  [3, '观众'],
])
const mostShown = 20

export const isAuditionBuyer = ({ roleLevel }: RoomMemberView) => roleLevel === buyerLevel

/** `buyerUid`: the only one who counts as the buyer; 0 when the room is to say who that is. */
export function withAuditionRole(member: RoomMemberView, buyerUid: number): RoomMemberView {
  // A level outside the table, such as 4, counts as 3.
  let roleLevel = roles.has(member.roleLevel) ? member.roleLevel : 3
  if (buyerUid > 0) {
    if (isSameNumericUid(member.uid, buyerUid)) roleLevel = buyerLevel
    else if (roleLevel === buyerLevel) roleLevel = 2
  }
  const role = roles.get(roleLevel) ?? ''
  return { ...member, roleLevel, role, permissionLabel: role }
}

/** Nobody comes twice. */
export function auditionMemberViews(
  records: readonly RoomMemberRecord[],
  micState: MicState | null,
  buyerUid: number,
  catalog: Catalog,
): RoomMemberView[] {
  const listed = records.map((record) => {
    const view = toRoomMemberView(record, catalog)
    // The IM id comes first as key; an empty one falls back to the view's own id.
    return { ...view, id: view.imUserId || view.id }
  })
  const views = overlayMicState(listed, micState, catalog)
  // For a repeated id the map keeps the first one's place and the last one's view.
  const members = new Map(views.map((view) => [view.id, withAuditionRole(view, buyerUid)]))
  return [...members.values()]
}

/** The buyer first, then the user, and as many others as fit. */
export function shownAuditionMembers(
  self: RoomMemberView,
  others: readonly RoomMemberView[],
): RoomMemberView[] {
  const rank = (member: RoomMemberView) => (isAuditionBuyer(member) ? 0 : 1)
  // The sort is stable, so the user stays ahead of everyone else of the same rank.
  return [self, ...others].sort((one, other) => rank(one) - rank(other)).slice(0, mostShown)
}
