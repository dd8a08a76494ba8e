import { type ListResult, type Paging, toRows } from '@/client/core/api/lists'
import {
  presentTextsOf,
  type RawRecord,
  readObject,
  readPositiveInteger,
  textsOf,
} from '@/client/core/api/readers'
import { type RequestOptions, request } from '@/client/core/http/request'

export type UserSearchItem = NonNullable<ReturnType<typeof toUserSearchItem>>
function toUserSearchItem(record: RawRecord) {
  const uid = readPositiveInteger(record.uid)
  if (!uid) return
  return {
    uid,
    ...textsOf(record, 'nickname', 'avatar'),
    ...presentTextsOf(record, 'custom_id', 'level_name', 'level_icon'),
    level: readPositiveInteger(record.level),
    club: toUsersClub(readObject(record.club) ?? {}),
  }
}

function toUsersClub(record: RawRecord) {
  const id = readPositiveInteger(record.id)
  if (!id) return
  return { id, ...textsOf(record, 'name'), ...presentTextsOf(record, 'custom_id') }
}

export async function searchUsersPaged(
  { keywords, page = 1, size = 20 }: { keywords: string } & Paging,
  options?: RequestOptions,
): Promise<ListResult<UserSearchItem>> {
  const params = { keywords: keywords.trim(), page, size }
  if (!params.keywords) return { total: 0, list: [] }
  const answer = await request.get('/user/search', { ...options, params })
  const list = toRows(toUserSearchItem)(answer)
  const total = Array.isArray(answer) ? list.length : readPositiveInteger(readObject(answer)?.total)
  return { total: total ?? 0, list }
}
