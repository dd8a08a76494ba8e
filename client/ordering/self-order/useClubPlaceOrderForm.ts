/*
 * Holds a customer's order form for one club and keeps it in step with the service chosen.
 * `loadFilters` fills the tree of games, and the path of selected ids is resolved through it level
 * by level. Whenever the resolved service changes, `followService` adjusts the form at once.
 * Drafts carry path and form together, and `applyDraft` takes over only what the current service
 * still offers.
 */
import { computed, reactive, ref, shallowRef, toRefs, watch } from 'vue'
import { getClubOrderFilters } from '@/client/core/api/club'
import type { ClubPlaceOrderDraft, PlaceOrderForm } from '@/shared/settings/accountMemorySchema'
import {
  companionCountOf,
  companionOptionsOf,
  findOrderFilterNode,
  genderOptionsOf,
  type OrderFilterNode,
  orderFilterOptions,
  resolveOrderFilterPath,
  toOrderFilterGames,
} from '../domain/clubOrderFilters'
import { priceUnitLabel } from '../domain/labels'
import { clampQuantity } from '../domain/quantities'

/**
 * A function, because `reactive` changes the object it wraps and shared defaults would be
 * overwritten.
 */
const emptyForm = (): PlaceOrderForm => ({
  serviceId: 0,
  companionTypeId: 1,
  genderId: 0,
  quantity: 1,
  remark: '',
  needAudio: false,
})

/** What a customer asks of a club's talents: a service, chosen step by step, and the details. */
export function useClubPlaceOrderForm({ clubId }: { clubId: number }) {
  const games = shallowRef<OrderFilterNode[]>([])
  const filtersLoading = ref(false)
  const filtersFailed = ref(false)
  /** The way to a service; it counts while the club offers all of it. */
  const path = reactive({
    selectedGameId: 0,
    selectedModeId: '',
    selectedLevelId: '',
    selectedServiceId: '',
  })
  const form = reactive(emptyForm())

  const selectedGame = computed(() => findOrderFilterNode(games.value, path.selectedGameId))
  const modes = computed(() => selectedGame.value?.child)
  const levels = computed(() => findOrderFilterNode(modes.value, path.selectedModeId)?.child)
  const services = computed(() => findOrderFilterNode(levels.value, path.selectedLevelId)?.child)
  // Undefined as soon as one step of the path isn't found, which also sets the price to 0 and
  // blocks submitting.
  const selectedService = computed(() =>
    resolveOrderFilterPath(
      selectedGame.value,
      path.selectedModeId,
      path.selectedLevelId,
      path.selectedServiceId,
    ),
  )
  const companionOptions = computed(() => companionOptionsOf(selectedService.value))
  const genderOptions = computed(() => genderOptionsOf(selectedService.value))

  // Unit price × quantity × companions: 30 × 3 × 2 = 180. The quantity is clamped here because the
  // form may hold a raw entry.
  const referencePrice = computed(
    () =>
      (selectedService.value?.price ?? 0) *
      clampQuantity(form.quantity) *
      companionCountOf(companionOptions.value, form.companionTypeId),
  )
  const priceUnit = computed(() => priceUnitLabel(selectedService.value?.price_type))
  /** Everything else always has an answer. */
  const canSubmitForm = computed(() => selectedService.value !== undefined)

  async function loadFilters(): Promise<void> {
    if (!clubId) return
    filtersLoading.value = true
    filtersFailed.value = false
    try {
      games.value = toOrderFilterGames(await getClubOrderFilters(clubId, { silent: true }))
    } catch {
      // The path is left alone, so a later load that succeeds can resolve the same service again.
      games.value = []
      filtersFailed.value = true
    }
    filtersLoading.value = false
  }

  // At once, or what a draft says of companions would be overwritten after it was taken over.
  watch(selectedService, followService, { flush: 'sync' })

  // The companion type goes back to the first option with each change of service, even if the old
  // one is still offered. The gender stays while it is offered; otherwise a sole option is taken,
  // and 0 leaves the choice open. Gender 1 becomes 2 where only 2 is offered, and gender 2 stays
  // where both are.
  function followService(service: OrderFilterNode | undefined): void {
    form.serviceId = service?.service_id ?? 0
    const [companion] = companionOptions.value
    if (companion) form.companionTypeId = companion.id
    const genders = genderOptions.value.map(({ id }) => id)
    const [first = 0] = genders
    if (!genders.includes(form.genderId)) form.genderId = genders.length === 1 ? first : 0
  }

  // Ids of lower steps mean something only within their game, so they are cleared together.
  function selectGame(id: number): void {
    Object.assign(path, {
      selectedGameId: id,
      selectedModeId: '',
      selectedLevelId: '',
      selectedServiceId: '',
    })
  }

  function resetForm(): void {
    // Goes first, because it can set off `followService`, whose values the empty form then
    // replaces.
    selectGame(0)
    Object.assign(form, emptyForm())
  }

  const captureDraft = (): ClubPlaceOrderDraft => ({
    clubId,
    ...path,
    ...form,
    quantity: clampQuantity(form.quantity),
  })

  // Call it once the filters are loaded. Otherwise the service resolves only later, and
  // `followService` then puts the first companion type over the draft's. Club and payment fields
  // are split off so that they don't end up in the form.
  function applyDraft({ clubId, selectedCardId, payType, ...draft }: ClubPlaceOrderDraft): void {
    const { selectedGameId, selectedModeId, selectedLevelId, selectedServiceId, ...wishes } = draft
    // The watcher runs during this assignment, so the form read next already has the values that
    // suit the service.
    Object.assign(path, { selectedGameId, selectedModeId, selectedLevelId, selectedServiceId })
    // The service may be gone by now, or offered in other ways.
    const { serviceId, companionTypeId, genderId } = form
    const isOffered = (options: { id: number }[], wish: number) =>
      options.some(({ id }) => id === wish)
    // Later entries win: defaults, then the draft's wishes, then the service id just resolved,
    // then fallbacks for wishes no longer offered. Where companions 1 and 2 are offered, a wish
    // for 3 becomes the first option.
    Object.assign(form, {
      ...emptyForm(),
      ...wishes,
      serviceId,
      ...(!isOffered(companionOptions.value, wishes.companionTypeId) && { companionTypeId }),
      ...(!isOffered(genderOptions.value, wishes.genderId) && { genderId }),
    })
  }

  return {
    games,
    filtersLoading,
    filtersFailed,
    ...toRefs(path),
    selectedGame,
    selectedService,
    modeOptions: computed(() => orderFilterOptions(modes.value)),
    levelOptions: computed(() => orderFilterOptions(levels.value)),
    serviceOptions: computed(() => orderFilterOptions(services.value)),
    companionOptions,
    genderOptions,
    referencePrice,
    priceUnit,
    canSubmitForm,
    form,
    loadFilters,
    selectGame,
    resetForm,
    captureDraft,
    applyDraft,
  }
}
