import type { MicApplyEntry, MicSeatEntry, MicState } from '@/client/core/api/voiceRecords'
import { identityKeySet, identityKeysOf, matchesIdentity } from '@/client/core/im/roomIdentity'
import type { RoomMemberView } from '@/client/im/model/chatTypes'

type Seats = Pick<MicState, 'on_mic'> | null

const seatedKeys = (state: Seats) => identityKeySet(state?.on_mic ?? [])

/** The server may list one person under several ids; the first entry stays. */
export const dedupeMicEntries = (entries: readonly MicSeatEntry[]): MicSeatEntry[] =>
  withoutKnown(entries, new Set())

export const isMemberOnMic = (member: RoomMemberView | MicApplyEntry, state: Seats): boolean =>
  matchesIdentity(member, seatedKeys(state))

/** Without those who sit already, and nobody twice. */
export const filterMicApplications = (
  applications: readonly MicApplyEntry[],
  state: Seats,
): MicApplyEntry[] => withoutKnown(applications, seatedKeys(state))

function withoutKnown<Entry>(entries: readonly Entry[], known: Set<string>): Entry[] {
  return entries.filter((entry) => {
    if (matchesIdentity(entry, known)) return false
    for (const key of identityKeysOf(entry)) known.add(key)
    return true
  })
}
