/*
 * Looks up clubs and roles: clubOf refuses an unknown id, while roleIn accepts a missing club and
 * falls back to 3.
 */
import { Refusal } from '../api/call'
import type { World } from '../world'
import type { Club } from './records'

export function clubOf({ clubs }: World, id: number) {
  const club = clubs.get(id)
  if (!club) throw new Refusal('俱乐部不存在')
  return club
}

/** 1 super admin, 2 admin, 4 customer service, 3 everybody else. */
export const roleIn = (club: Club | undefined, { uid }: { uid: number }) =>
  club?.staff.find((member) => member.uid === uid)?.role ?? 3
