import type { Paging } from '@/client/core/api/lists'
import { type Teammate, toTeammates } from '@/client/core/api/talent'
import { type RequestOptions, request } from '@/client/core/http/request'

export const getMyTeammates = (query: Paging, options?: RequestOptions) =>
  request.get('/talent/teammate', { ...options, params: query }).then(toTeammates)

export const setTeammateCooperation = (
  body: { talent_id: number; is_cooperate: 1 | 2 },
  options?: RequestOptions,
) => request.post('/talent/teammate/cooperate', body, options)

/** One entry for each talent; a mutual relation wins over a one-sided one. */
export function dedupeTeammates(teammates: readonly Teammate[]): Teammate[] {
  const kept = new Map<number, Teammate>()
  for (const mate of teammates) {
    const earlier = kept.get(mate.talent_uid)
    if (!earlier || (earlier.is_mutual !== 1 && mate.is_mutual === 1)) {
      kept.set(mate.talent_uid, mate)
    }
  }
  return [...kept.values()]
}
