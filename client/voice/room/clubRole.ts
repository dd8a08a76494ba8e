import { type RequestOptions, request } from '@/client/core/http/request'

export const ClubRole = { SUPER_ADMIN: 1, ADMIN: 2, MEMBER: 3, CUSTOMER_SERVICE: 4 } as const

export interface ClubAdminRoleInfo {
  role?: number
  permissions?: { manage_channel?: unknown; manage_role?: unknown; cs_order?: unknown }
}

export const getMyClubRole = (club_id: number, options?: RequestOptions) =>
  request.get<ClubAdminRoleInfo>('/club/admin/myRole', { ...options, params: { club_id } })
