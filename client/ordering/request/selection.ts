import type { Teammate } from '@/client/core/api/talent'

/** The fixed teammates of a chosen talent. */
export interface TeammatePickState {
  list: Teammate[]
  loading: boolean
  loaded: boolean
  selectedUids: Set<number>
}

interface TalentSelection {
  talentUids: ReadonlySet<number>
  /** By the uid of the chosen talent. */
  picks: ReadonlyMap<number, TeammatePickState>
  /** How many the request needs. */
  companionCount: number
}

/** The picked teammates, each with the talent who brings them; nobody comes twice. */
export function teammatePairsOf({ talentUids, picks }: TalentSelection) {
  const taken = new Set(talentUids)
  return [...picks].flatMap(([talentUid, { selectedUids }]) => {
    const teammates = [...selectedUids].filter((uid) => uid > 0 && !taken.has(uid))
    for (const uid of teammates) taken.add(uid)
    return teammates.map((uid) => ({ talent_uid: `${talentUid}`, teammate_uid: `${uid}` }))
  })
}

/** Empty lists aren't sent. */
export const unlessEmpty = <Item>(list: Item[]) => (list.length > 0 ? list : undefined)

export const participantCountOf = (selection: TalentSelection): number =>
  selection.talentUids.size + teammatePairsOf(selection).length

export const isPickedTeammate = ({ picks }: TalentSelection, uid: number): boolean =>
  [...picks.values()].some(({ selectedUids }) => selectedUids.has(uid))

/** Why a teammate can't be picked; nothing when they can, or are picked already. */
export function teammateRefusal(
  selection: TalentSelection,
  talentUid: number,
  teammateUid: number,
): string | undefined {
  const { talentUids, picks, companionCount } = selection
  const pick = picks.get(talentUid)
  if (pick?.selectedUids.has(teammateUid)) return
  if (talentUids.has(teammateUid)) return '该队友已作为达人被选择，不能重复选择'
  if (isPickedTeammate(selection, teammateUid)) return '该队友已在当前选择中，不能重复选择'
  const teammate = pick?.list.find(({ talent_uid }) => talent_uid === teammateUid)
  if (teammate?.online_status !== 1) return '该队友当前不在线，无法选择'
  if (participantCountOf(selection) >= companionCount) {
    return `陪玩人数不能超过 ${companionCount} 人`
  }
}
