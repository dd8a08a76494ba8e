import type { RoomMemberView } from '@/client/im/model/chatTypes'
import { ClubRole } from '../room/clubRole'

const staffLabels = new Map<number | undefined, string>([
  [ClubRole.SUPER_ADMIN, '超管'],
  [ClubRole.ADMIN, '管理员'],
  [ClubRole.CUSTOMER_SERVICE, '客服'],
])

/** A tag that the club gave a member stands in place of the role's name. */
export const roleLabelOf = (role: unknown, staffTags?: readonly string[]): string =>
  staffTags?.[0] ?? staffLabels.get(Number(role)) ?? '成员'

export const isStaffMember = ({ roleLevel }: Pick<RoomMemberView, 'roleLevel'>): boolean =>
  staffLabels.has(roleLevel)

export const memberRoleLabel = ({
  roleLevel,
  role,
}: Pick<RoomMemberView, 'roleLevel' | 'role'>): string =>
  staffLabels.get(roleLevel) ?? (role || '成员')
