import { positiveOr } from './quantities'

/** One person who will serve a request. */
export interface OrderParticipant {
  uid: number
  name: string
  avatar?: string
  /** The person's own price of one unit. */
  basePrice: number
  /** The same with what the customer adds for each person. */
  unitPrice: number
}

interface Person {
  nickname?: string
  avatar?: string
  price?: number
}

interface Selection {
  /** In the order in which they were chosen. */
  talents: readonly (Person & { talentUid: number; addPrice?: number })[]
  /** By the uid of the talent whose teammates they are. */
  teammatePicks: ReadonlyMap<
    number,
    { list: readonly (Person & { talent_uid: number })[]; selectedUids: ReadonlySet<number> }
  >
  fallbackUnitPrice: number
  addPrice: number
}

/** Each talent followed by the teammates picked with them; nobody comes twice. */
export function buildDispatchParticipants(selection: Selection): OrderParticipant[] {
  const participants = new Map<number, OrderParticipant>()
  const add = (uid: number, person: Person | undefined, basePrice: number, addPrice: number) => {
    if (uid <= 0 || participants.has(uid)) return
    const name = person?.nickname || `用户 ${uid}`
    const unitPrice = basePrice + addPrice
    participants.set(uid, { uid, name, avatar: person?.avatar, basePrice, unitPrice })
  }

  for (const talent of selection.talents) {
    const addPrice = positiveOr(talent.addPrice, positiveOr(selection.addPrice, 0))
    const basePrice = positiveOr(talent.price, selection.fallbackUnitPrice)
    add(talent.talentUid, talent, basePrice, addPrice)

    const { list = [], selectedUids = [] } = selection.teammatePicks.get(talent.talentUid) ?? {}
    for (const uid of selectedUids) {
      const teammate = list.find(({ talent_uid }) => talent_uid === uid)
      add(uid, teammate, positiveOr(teammate?.price, basePrice), addPrice)
    }
  }
  return [...participants.values()]
}
