import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import { trimmedText } from '@/client/core/api/readers'
import { getTalentGames, getTalentTeammates, type Teammate } from '@/client/core/api/talent'
import { getTalentOrderList } from '@/client/core/api/talentOrder'
import { tellFailure } from '@/client/core/http/attempt'
import { latestOnly } from '@/client/core/http/latestOnly'
import { isRefusedByServer } from '@/client/core/http/request'
import { useRecordedSend } from '@/client/core/payment/useRecordedSend'
import { useUserStore } from '@/client/core/stores/user'
import { isPendingConfirmOrder } from '@/client/ordering/domain/orderStatus'
import { clampQuantity } from '@/client/ordering/domain/quantities'
import { orderPricing } from '@/client/ordering/domain/renewals'
import { useClubStoreCardPayment } from '@/client/ordering/payment/useClubStoreCardPayment'
import { useVoucherSelection } from '@/client/ordering/vouchers/useVoucherSelection'
import {
  type TalentGameSkill,
  type TalentGameWithSkills,
  toGameWithSkills,
} from '../shared/talentSkills'
import { placeTalentOrder } from '../talents/talentApi'
import {
  defaultServiceId,
  mayBeOf,
  orderServiceId,
  quickOrderTotal,
  serviceCompanionOptions,
  teammateServiceId,
} from './quickOrder'

interface QuickOrderProps {
  clubId: number
  talentId: number
  skill?: TalentGameSkill
}

const quiet = { silent: true, skipErrorToast: true }

/** An order of one talent: what is chosen, what it costs, and placing it. */
export function useQuickOrder(
  open: Ref<boolean>,
  props: QuickOrderProps,
  /** For the page that shows the prices, too. */
  tellGames?: (games: TalentGameWithSkills[]) => void,
) {
  const user = useUserStore()
  const quantity = ref(1)
  const remark = ref('')
  const submitting = ref(false)
  const sendRecorded = useRecordedSend('quick order', open)

  const serviceId = ref<number>()
  const companionId = ref(1)
  const teammates = shallowRef<Teammate[]>([])
  const loadingTeammates = ref(false)
  const chosenUids = ref<number[]>([])
  const latestTeammates = latestOnly()

  /** The skill as it was read last; the page may have been open for long. */
  const newest = shallowRef<TalentGameSkill>()
  const skill = computed(() => (newest.value?.id === props.skill?.id ? newest.value : props.skill))
  const services = computed(() => skill.value?.services ?? [])
  const service = computed(() => services.value.find(({ id }) => id === serviceId.value))
  const companions = computed(() => serviceCompanionOptions(service.value))
  const companion = computed(
    () => companions.value.find(({ id }) => id === companionId.value) ?? companions.value[0],
  )
  const requiredTeammateCount = computed(() => companion.value.count - 1)
  const unitPrice = computed(() => service.value?.price ?? skill.value?.price ?? 0)

  const payment = useClubStoreCardPayment({ clubId: () => props.clubId })
  const listPrice = computed(() => {
    const chosen = teammates.value.filter(({ talent_uid }) => chosenUids.value.includes(talent_uid))
    return quickOrderTotal(unitPrice.value, chosen, quantity.value)
  })
  const afterCard = computed(() => payment.priceToPay(listPrice.value))
  const vouchers = useVoucherSelection({
    getClubId: () => props.clubId,
    getPayAmount: () => afterCard.value,
    enabled: () => open.value,
  })
  const due = vouchers.discountedAmount
  const shortBalance = computed(() =>
    payment.getBalanceInsufficientHint(due.value, user.balance?.zs),
  )

  const canSubmit = computed(
    () =>
      orderServiceId(skill.value, service.value) > 0 &&
      (services.value.length === 0 || service.value !== undefined) &&
      chosenUids.value.length === requiredTeammateCount.value &&
      !loadingTeammates.value &&
      !payment.loadingCards.value &&
      !shortBalance.value &&
      !submitting.value,
  )

  /** Each choice clears what hangs on it; only a real change asks for teammates. */
  function chooseService(id: number | undefined): void {
    if (id === serviceId.value) return
    serviceId.value = id
    takeCompanion(companions.value[0].id)
  }

  function chooseCompanion(id: number): void {
    if (id !== companionId.value) takeCompanion(id)
  }

  function takeCompanion(id: number): void {
    companionId.value = id
    chosenUids.value = []
    if (requiredTeammateCount.value > 0) void loadTeammates()
  }

  async function loadTeammates(): Promise<void> {
    loadingTeammates.value = true
    const answer = await latestTeammates(readTeammates(), loadTeammates).catch(() => [])
    if (!answer) return
    teammates.value = answer
    loadingTeammates.value = false
  }

  async function readTeammates(): Promise<Teammate[]> {
    const serviceId = teammateServiceId(skill.value, service.value)
    const query = { page: 1, size: 20, serviceId, isCooperate: 1 }
    return (await getTalentTeammates(props.talentId, query, quiet)).list
  }

  function toggleTeammate(uid: number): void {
    const others = chosenUids.value.filter((one) => one !== uid)
    if (others.length < chosenUids.value.length) chosenUids.value = others
    else if (others.length < requiredTeammateCount.value) chosenUids.value = [...others, uid]
  }

  // Not at the end, when what was ordered is still seen while the dialog fades out.
  function begin(): void {
    quantity.value = 1
    remark.value = ''
    payment.selectCard(undefined)
    serviceId.value = defaultServiceId(skill.value)
    takeCompanion(companions.value[0].id)
    void user.updateBalance()
    void payment.loadCards()
    vouchers.reset()
    void vouchers.refresh()
  }

  watch(open, (isOpen) => isOpen && begin(), { immediate: true })
  watch(
    () => props.skill,
    () => open.value && chooseService(defaultServiceId(skill.value)),
  )

  /** Talents change their prices, and whom they play with. */
  async function readPrices(): Promise<void> {
    const [answer, mates] = await Promise.all([
      getTalentGames({ talent_id: props.talentId }, quiet),
      requiredTeammateCount.value > 0 ? readTeammates() : teammates.value,
    ])
    const games = answer.map(toGameWithSkills)
    tellGames?.(games)
    const skills = games.flatMap(({ list }) => list)
    newest.value = skills.find(({ id }) => id === props.skill?.id) ?? newest.value
    teammates.value = mates
    const uids = mates.map(({ talent_uid }) => talent_uid)
    chosenUids.value = chosenUids.value.filter((uid) => uids.includes(uid))
  }

  /** Answers the number of the order, empty when it got lost; nothing when there is no order. */
  async function submitQuickOrder(): Promise<string | undefined> {
    if (!canSubmit.value) return
    submitting.value = true
    const body = {
      service_id: orderServiceId(skill.value, service.value),
      quantity: clampQuantity(quantity.value),
      add_price: 0,
      companion_type: companion.value.id,
      remark: remark.value.trim() || undefined,
      ...payment.paymentParams.value,
      teammate_uids: chosenUids.value.join(','),
      coupon_id: vouchers.couponId.value || undefined,
    }
    try {
      const shown = () => (open.value ? due.value : undefined)
      if (!(await payment.isDueAsShown(shown, readPrices))) return
      const send = () => placeTalentOrder(body, { skipErrorToast: true })
      const { service_id, quantity, companion_type, teammate_uids } = body
      const wanted = [service_id, quantity, companion_type, teammate_uids]
      const placed = await sendRecorded(wanted, send, {
        read: async () => (await getTalentOrderList({}, quiet)).list,
        keyOf: ({ order_no }) => order_no,
        // Customer service may place one for them, too, which waits to be confirmed.
        isIt: (order) =>
          !isPendingConfirmOrder(order) &&
          mayBeOf(order, props.talentId) &&
          orderPricing(order)?.currentQuantity === quantity,
      })
      void user.updateBalance()
      return trimmedText(placed.order_no)
    } catch (failure) {
      tellFailure(failure)
      // A voucher may have been used elsewhere. Without an answer it may have paid this very order, which
      // has to stay the same to be known again.
      if (isRefusedByServer(failure)) void vouchers.refresh()
    } finally {
      submitting.value = false
    }
  }

  return {
    quantity,
    remark,
    submitting,
    services,
    service,
    chooseService,
    companions,
    companion,
    chooseCompanion,
    requiredTeammateCount,
    teammates,
    loadingTeammates,
    chosenUids,
    toggleTeammate,
    unitPrice,
    payment,
    vouchers,
    listPrice,
    afterCard,
    due,
    shortBalance,
    canSubmit,
    submitQuickOrder,
  }
}
