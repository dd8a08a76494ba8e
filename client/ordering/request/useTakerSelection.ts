/*
 * Tracks who accepted a waiting request, whom the customer selected among them and which teammates
 * were picked for each, and derives head counts, participants and prices from that. Takers come in
 * through `adoptTakers` or `addTaker`; selecting one creates a pick entry and starts
 * `loadTeammates`, whose answer returns through `changePick`. The state sits in shallow refs, so
 * sets, maps and arrays are replaced rather than changed in place, or the computed values would
 * miss the change. `selection` bundles that state with the head count for the rule helpers.
 */
import { computed, type Ref, shallowRef } from 'vue'
import { numberOf, type RawRecord } from '@/client/core/api/readers'
import { getTalentTeammates } from '@/client/core/api/talent'
import type { HallAcceptedTalent } from '@/client/core/hall/state'
import { onFailedChange } from '@/client/core/http/failedChange'
import { onceOnline } from '@/client/core/http/onceOnline'
import { showToast } from '@/client/core/http/toast'
import { normalizeCompanionType } from '../domain/companionTypes'
import { buildDispatchParticipants } from '../domain/participants'
import { computeOrderTotal } from '../domain/totals'
import {
  isPickedTeammate,
  participantCountOf,
  type TeammatePickState,
  teammatePairsOf,
  teammateRefusal,
  unlessEmpty,
} from './selection'
import { type AcceptedTalent, mergeTakers, parseAcceptedTalents, toTaker } from './takers'

/** Somebody who gets a part of a fixed price. */
export interface AllocationTarget {
  uid: number
  name: string
  avatar?: string
  /**
   * The participant's unit price, so somebody at 60 weighs twice as much as somebody at 30.
   */
  weight: number
}

interface WaitingRequest {
  requestDetail: Readonly<Ref<RawRecord | null>>
  /** How many the form asks for, where the request doesn't say. */
  requiredTalentCount: Readonly<Ref<number>>
}

/** Who took a request, whom of them and of their teammates the customer wants, and the price. */
export function useTakerSelection({ requestDetail, requiredTalentCount }: WaitingRequest) {
  const acceptedTalents = shallowRef<AcceptedTalent[]>([])
  // Keeps the order of selection, which is also the order of the uids that `chosen` joins.
  const selectedTalentUids = shallowRef(new Set<number>())
  // Holds an entry for a talent exactly as long as that talent is selected; both are set and
  // removed together.
  const teammatePickMap = shallowRef(new Map<number, TeammatePickState>())
  /** With the last look at the request that had begun by then: it may still name them. */
  const withdrawn = new Map<number, number>()

  // The first of the named fields that reads above zero wins, and 0 means that none did. A
  // `companion_count` of 0 beside a `required_talent_count` of 2 gives 2.
  const amountOf = (...names: string[]) =>
    names.map((name) => numberOf(requestDetail.value?.[name])).find((amount) => amount > 0) ?? 0
  // A count of 0 falls through to the companion type, and the form's number is used only if that
  // type can't be told.
  const companionCount = computed(
    () =>
      amountOf('companion_count', 'required_talent_count') ||
      (normalizeCompanionType(requestDetail.value?.companion_type) ?? requiredTalentCount.value),
  )
  const selection = computed(() => ({
    talentUids: selectedTalentUids.value,
    picks: teammatePickMap.value,
    companionCount: companionCount.value,
  }))
  const selectedCount = computed(() => selectedTalentUids.value.size)
  const selectedParticipantCount = computed(() => participantCountOf(selection.value))
  // The head count must match exactly: 2 participants for a request of 3 can't be confirmed yet.
  const canConfirmSelect = computed(
    () => selectedCount.value > 0 && selectedParticipantCount.value === companionCount.value,
  )

  const perTalentAddPrice = computed(() => amountOf('add_price'))
  const unitPrice = computed(() => amountOf('unit_price', 'price'))
  const paidTotalPrice = computed(() => amountOf('paid_total_price'))
  const selectedParticipants = computed(() =>
    buildDispatchParticipants({
      talents: acceptedTalents.value.filter(({ talentUid }) => isSelected(talentUid)),
      teammatePicks: teammatePickMap.value,
      fallbackUnitPrice: unitPrice.value,
      addPrice: perTalentAddPrice.value,
    }),
  )
  const allocationTargets = computed((): AllocationTarget[] =>
    selectedParticipants.value.map(({ uid, name, avatar, unitPrice: weight }) => ({
      uid,
      name,
      avatar,
      weight,
    })),
  )
  // The fallback price has to include the extra price here, because this call has no separate
  // field for it as `buildDispatchParticipants` does.
  const orderTotalPrice = computed(() =>
    computeOrderTotal({
      paidTotalPrice: paidTotalPrice.value,
      talentUnitPrices: selectedParticipants.value.map(({ unitPrice }) => unitPrice),
      fallbackUnitPrice: unitPrice.value + perTalentAddPrice.value,
      quantity: amountOf('quantity'),
      personCount: companionCount.value,
    }),
  )

  const takerOf = (uid: number) => acceptedTalents.value.find(({ talentUid }) => talentUid === uid)
  const isSelected = (talentUid: number) => selectedTalentUids.value.has(talentUid)

  /** `look` counts the looks at the request since it waits. */
  function adoptTakers(detail: RawRecord, look: number): void {
    // A detail from the look in which somebody withdrew, or from an earlier one, is out of date
    // about them. After a withdrawal at look 4, looks up to 4 are ignored for that talent and look
    // 5 may bring them back. Looks must count from 1, since 0 would admit nobody.
    const received = parseAcceptedTalents(detail).filter(
      ({ talentUid }) => (withdrawn.get(talentUid) ?? 0) < look,
    )
    acceptedTalents.value = mergeTakers(acceptedTalents.value, received)
    // Gives another chance to a load that was skipped for want of a `talentId`; one that is
    // running or done returns at once.
    for (const talentUid of selectedTalentUids.value) loadTeammates(talentUid)
  }

  function addTaker(talent: HallAcceptedTalent): void {
    // A taker who is already listed keeps the entry, and with it the first `acceptedAt`.
    if (takerOf(talent.talent_uid)) return
    const taker = { ...toTaker(talent), acceptedAt: Date.now() }
    acceptedTalents.value = [...acceptedTalents.value, taker]
  }

  // Selection and picks go too, so a withdrawal can turn `canConfirmSelect` false.
  function withdrawTaker(talentUid: number, look: number): void {
    withdrawn.set(talentUid, look)
    acceptedTalents.value = acceptedTalents.value.filter((taker) => taker.talentUid !== talentUid)
    unselect(talentUid)
  }

  function unselect(talentUid: number): void {
    const others = [...selectedTalentUids.value].filter((uid) => uid !== talentUid)
    selectedTalentUids.value = new Set(others)
    teammatePickMap.value = new Map([...teammatePickMap.value].filter(([uid]) => uid !== talentUid))
  }

  // Unselecting is tested first, so it works even when the party is full. With 2 of 2 places
  // taken, pressing a third talent does nothing.
  function toggleSelectTalent(talentUid: number): void {
    if (isSelected(talentUid)) {
      unselect(talentUid)
    } else if (isPickedTeammate(selection.value, talentUid)) {
      showToast('该用户已作为队友被选择，不能重复选择', 'info')
    } else if (takerOf(talentUid) && selectedParticipantCount.value < companionCount.value) {
      selectedTalentUids.value = new Set([...selectedTalentUids.value, talentUid])
      // The new empty array is more than a start value: its identity tells `loadTeammates` which
      // selection an answer belongs to. Don't share one constant array here.
      const pick = { list: [], loading: false, loaded: false, selectedUids: new Set<number>() }
      teammatePickMap.value = new Map(teammatePickMap.value).set(talentUid, pick)
      // Must come after the entry is stored, because without a pick nothing is loaded.
      loadTeammates(talentUid)
    }
  }

  // Without an entry nothing happens, so a change for an unselected talent can't bring the pick
  // back.
  function changePick(talentUid: number, change: Partial<TeammatePickState>): void {
    const pick = teammatePickMap.value.get(talentUid)
    if (!pick) return
    teammatePickMap.value = new Map(teammatePickMap.value).set(talentUid, { ...pick, ...change })
  }

  function loadTeammates(talentUid: number): void {
    const pick = teammatePickMap.value.get(talentUid)
    const talentId = takerOf(talentUid)?.talentId
    if (!talentId || !pick || pick.loading || pick.loaded) return
    const query = { page: 1, size: 20, serviceId: amountOf('service_id'), isCooperate: 1 }
    // The customer is left out of the teammates on offer; see the filter below.
    const buyerUid = amountOf('buyer_uid', 'uid')
    // A talent who was chosen anew meanwhile has a new list, which is asked for by itself.
    const isWanted = () => teammatePickMap.value.get(talentUid)?.list === pick.list

    // Runs up to its first `await` at once, so `loading` is set before anybody can start a second
    // load. A failed request gives undefined: the old list stays, the pick counts as loaded, and
    // asking again is left to `again`. As the array is still the same one, `isWanted` holds for
    // that retry; a successful answer puts a new array in its place.
    const read = async (): Promise<void> => {
      changePick(talentUid, { loading: true })
      const request = getTalentTeammates(talentId, query, { silent: true })
      const again = () => isWanted() && read()
      const answer = await request.catch((failure) => void onceOnline(failure, again))
      if (!isWanted()) return
      const list = answer?.list.filter(({ talent_uid }) => talent_uid !== buyerUid) ?? pick.list
      const uids = new Set(list.map(({ talent_uid }) => talent_uid))
      // Read after the wait, since the customer may have changed the picks meanwhile. Picks 11 and
      // 12 with a new list of 12 and 13 leave only 12.
      const chosen = teammatePickMap.value.get(talentUid)?.selectedUids ?? []
      const selectedUids = new Set([...chosen].filter((uid) => uids.has(uid)))
      changePick(talentUid, { list, selectedUids, loading: false, loaded: true })
    }
    void read()
  }

  // Somebody chosen may no longer be a teammate.
  onFailedChange(['/talent/selectTalents', '/talent/csSelectTalents'], () => {
    // Clearing `loaded` reopens the guard in `loadTeammates`. The old list and picks stay until
    // the answer comes.
    for (const talentUid of selectedTalentUids.value) {
      changePick(talentUid, { loaded: false })
      loadTeammates(talentUid)
    }
  })

  const canPickTeammate = (talentUid: number, teammateUid: number): boolean =>
    isSelected(talentUid) && !teammateRefusal(selection.value, talentUid, teammateUid)

  // Toggles a teammate. The refusal is worked out again here, so the customer is told the reason
  // and not just stopped.
  function selectTeammate(talentUid: number, teammateUid: number): void {
    const pick = teammatePickMap.value.get(talentUid)
    if (!pick) return
    const refusal = teammateRefusal(selection.value, talentUid, teammateUid)
    if (refusal) {
      showToast(refusal, 'info')
      return
    }
    const selectedUids = new Set(pick.selectedUids)
    // `delete` answers false when the uid wasn't in the set, which is when it has to be added.
    if (!selectedUids.delete(teammateUid)) selectedUids.add(teammateUid)
    changePick(talentUid, { selectedUids })
  }

  function clearTakers(): void {
    // Look numbers belong to one request. A withdrawal kept from look 6 would hide the same talent
    // from the first six looks at the next one.
    withdrawn.clear()
    acceptedTalents.value = []
    selectedTalentUids.value = new Set()
    teammatePickMap.value = new Map()
  }

  return {
    acceptedTalents,
    selectedTalentUids,
    teammatePickMap,
    companionCount,
    selectedCount,
    selectedParticipantCount,
    canPickTeammate,
    canConfirmSelect,
    selectedParticipants,
    allocationTargets,
    perTalentAddPrice,
    orderTotalPrice,
    isFixedPriceRequest: computed(() => paidTotalPrice.value > 0),
    toggleSelectTalent,
    selectTeammate,
    /** As the server wants it. */
    chosen: () => ({
      talent_uids: [...selectedTalentUids.value].join(','),
      teammate_pairs: unlessEmpty(teammatePairsOf(selection.value)),
    }),
    adoptTakers,
    addTaker,
    withdrawTaker,
    clearTakers,
  }
}
