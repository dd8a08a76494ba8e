import { computed, ref, shallowRef, watch } from 'vue'
import { tellFailure } from '@/client/core/http/attempt'
import { latestOnly } from '@/client/core/http/latestOnly'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { isPriceAsShown } from '@/client/core/payment/isPriceAsShown'
import { useRecordedSend } from '@/client/core/payment/useRecordedSend'
import { useUserStore } from '@/client/core/stores/user'
import { OrderListKind } from '@/client/ordering/domain/orderStatus'
import { buildOrderListParams, getOrderList } from '@/client/orders/records/orderApi'
import {
  type ExamClub,
  type ExamGame,
  type Examiner,
  getExamOrderFilters,
  placeExamOrder,
} from './examApi'
import { filterExaminersByNickname, isExaminerOnline, sortExaminers } from './examiners'

const quiet = { silent: true }

/** Where the candidate's exams are listed; nobody else adds to them. */
const placedExams = {
  async read() {
    const query = { category: OrderListKind['exam-order'], page: 1, size: 10 }
    return (await getOrderList(buildOrderListParams(query), quiet)).list
  },
  keyOf: ({ order_no }: { order_no?: string }) => order_no,
  isIt: () => true,
}

const tellLoadFailure = (failure: unknown) => tellFailure(failure, '考试信息加载失败')

/** An exam order from the chosen game to the payment. One that begins anew knows nothing of the last. */
export function useExamOrder() {
  const user = useUserStore()
  /** Which dialog is open. */
  const step = ref<'rules' | 'order' | 'done'>()
  const club = shallowRef<ExamClub>()
  let wantedGameId = 0

  const games = shallowRef<ExamGame[]>([])
  const loading = ref(false)
  const submitting = ref(false)
  /** Of the order that was placed last. */
  const orderNo = ref<string>()

  const gameId = ref<number>()
  const mapId = ref<number>()
  const levelId = ref<number>()
  const examinerId = ref<number>()
  const examinerQuery = ref('')

  const byId = <One extends { id: number }>(list: readonly One[] = [], id?: number) =>
    list.find((one) => one.id === id)
  const game = computed(() => byId(games.value, gameId.value))
  const map = computed(() => byId(game.value?.maps, mapId.value))
  const level = computed(() => byId(map.value?.levels, levelId.value))
  const examiners = computed(() => sortExaminers(game.value?.examiners))
  const shownExaminers = computed(() =>
    filterExaminersByNickname(examiners.value, examinerQuery.value),
  )
  const examiner = computed(() => byId(examiners.value, examinerId.value))

  const fee = computed(() => level.value?.exam_price ?? 0)
  const balance = computed(() => user.balance?.zs ?? 0)
  const order = computed(() => {
    if (!club.value || !map.value || !level.value || !examiner.value) return
    if (fee.value <= 0 || balance.value < fee.value || !isExaminerOnline(examiner.value)) return
    return {
      club_id: club.value.id,
      map_id: map.value.id,
      level_id: level.value.id,
      examiner_id: examiner.value.id,
    }
  })

  function clearChoice(): void {
    mapId.value = undefined
    levelId.value = undefined
    examinerId.value = undefined
    examinerQuery.value = ''
  }
  watch(gameId, clearChoice)
  watch(mapId, () => {
    levelId.value = undefined
  })

  function choose(chosen: ExamClub, game: number): void {
    club.value = chosen
    wantedGameId = game
    step.value = 'rules'
  }

  const sendRecorded = useRecordedSend('exam', step)
  const latest = latestOnly()
  const latestBalance = latestOnly()

  /** What is chosen stays. Answers whether anybody still waits for it. */
  async function readGames({ id }: ExamClub, again?: () => unknown): Promise<boolean> {
    const answer = await latest(getExamOrderFilters(id, quiet), again)
    if (answer) games.value = answer.list
    return answer !== undefined
  }

  async function apply(): Promise<void> {
    if (!club.value) return
    clearChoice()
    games.value = []
    gameId.value = undefined
    step.value = 'order'
    loading.value = true
    latestBalance(user.refreshBalance(quiet)).catch(tellLoadFailure)
    try {
      if (!(await readGames(club.value, () => step.value === 'order' && apply()))) return
      gameId.value = (byId(games.value, wantedGameId) ?? games.value[0])?.id
    } catch (failure) {
      tellLoadFailure(failure)
    }
    loading.value = false
  }

  function chooseExaminer(one: Examiner): void {
    if (isExaminerOnline(one)) examinerId.value = one.id
    else showToast('该考官当前不在线，请选择其他考官', 'info')
  }

  async function submit(): Promise<void> {
    const wanted = order.value
    const from = club.value
    if (!wanted || !from || submitting.value) return
    submitting.value = true
    try {
      const readAgain = () => readGames(from)
      if (!(await isPriceAsShown(() => (step.value ? fee.value : undefined), readAgain))) return
      const send = () => placeExamOrder(wanted, { skipErrorToast: true })
      const placed = await sendRecorded(wanted, send, placedExams)
      orderNo.value = placed.order_no
      showToast(['考核订单已提交', orderNo.value].filter(Boolean).join('：'), 'success')
      step.value = 'done'
      void user.updateBalance()
    } catch (failure) {
      showToast(getRequestErrorMessage(failure, '提交考核订单失败'), 'error')
    } finally {
      submitting.value = false
    }
  }

  void user.updateBalance()

  return {
    step,
    club,
    games,
    loading,
    submitting,
    orderNo,
    gameId,
    mapId,
    levelId,
    examinerId,
    examinerQuery,
    game,
    map,
    examiners,
    shownExaminers,
    fee,
    balance,
    canSubmit: computed(() => order.value !== undefined),
    choose,
    apply,
    chooseExaminer,
    submit,
  }
}
