import { presentNumbersOf, type RawRecord, readObject, toRecord } from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

export const ClubRole = { SUPER_ADMIN: 1, ADMIN: 2, MEMBER: 3, CUSTOMER_SERVICE: 4 } as const

export type ClubAdminRoleInfo = ReturnType<typeof toRoleInfo>
const toRoleInfo = (record: RawRecord): { role?: number; permissions?: RawRecord } => ({
  ...presentNumbersOf(record, 'role'),
  /** Holds true for each right that the user has. */
  permissions: readObject(record.permissions),
})

export const getMyClubRole = (club_id: number, options?: RequestOptions) =>
  request.get('/club/admin/myRole', { ...options, params: { club_id } }).then(toRecord(toRoleInfo))
