import { useIntervalFn, useTimeoutFn, whenever } from '@vueuse/core'
import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import { readPositiveInteger } from '@/client/core/api/readers'
import {
  getTalentOrderList,
  TalentOrderRole,
  TalentOrderStatus,
} from '@/client/core/api/talentOrder'
import { getTalentRequestDetail } from '@/client/core/api/talentRequest'
import { useAppConfirmDialogHost } from '@/client/core/dialogs/appConfirm'
import { whileOnline } from '@/client/core/http/onceOnline'
import { isSameNumericUid } from '@/client/core/im/ids'
import { parseServerTime } from '@/client/core/time/serverTime'
import { confirmLeaveForAudition } from '@/client/ordering/audition/confirmLeaveForAudition'
import {
  getCurrentVoiceRoomSession,
  isClubVoiceSession,
  isOrderRoomSession,
  type VoiceRoomSession,
} from '@/client/voice/session/state'
import { isPendingStatus } from '../hall/eligibility'
import type { GrabRequest } from './grabApi'

const pollMs = 10_000
const closeAfterMs = 3000

/** The room in which the customer of one taken request hears the talent. */
export function useGrabAuditionRoom(orders: Readonly<Ref<readonly GrabRequest[]>>) {
  const router = useRouter()
  const auditionOrder = shallowRef<GrabRequest | null>(null)
  const auditionEntering = ref(false)
  const auditionClosingMessage = ref('')
  const isShown = (id: number) => auditionOrder.value?.request_id === id
  const isOver = ({ request_id }: GrabRequest) =>
    !orders.value.some((one) => one.request_id === request_id)
  /** The talent has closed everything while the room before was still being left. */
  let isCalledOff = false

  async function openAuditionRoom(request: GrabRequest): Promise<void> {
    if (auditionEntering.value || isShown(request.request_id)) return
    auditionEntering.value = true
    isCalledOff = false
    try {
      const left = getCurrentVoiceRoomSession()
      // Nobody should leave another room for a request that is over.
      const stop = whenever(
        () => isOver(request),
        () => useAppConfirmDialogHost().close(false),
      )
      if (!(await confirmLeaveForAudition().finally(stop))) return
      await leaveScreenOf(left)
      if (isCalledOff) return
      closeAuditionPanel()
      auditionOrder.value = request
      poll.resume()
    } finally {
      auditionEntering.value = false
    }
  }

  async function leaveScreenOf(session: VoiceRoomSession | null): Promise<void> {
    if (isOrderRoomSession(session)) await router.replace({ name: 'orders' })
    if (!isClubVoiceSession(session)) return
    const clubId = session?.target.clubId
    await router.push(
      clubId ? { name: 'club-home', params: { clubId: String(clubId) } } : { name: 'home' },
    )
  }

  function closeAuditionPanel(): void {
    isCalledOff = true
    poll.pause()
    closing.stop()
    auditionOrder.value = null
    auditionClosingMessage.value = ''
  }

  const closing = useTimeoutFn(closeAuditionPanel, closeAfterMs, { immediate: false })

  async function beginAuditionAutoClose(): Promise<void> {
    const request = auditionOrder.value
    if (!request || closing.isPending.value) return
    const tell = (news: string) => {
      auditionClosingMessage.value = `${news}，3s 后将自动关闭试音房…`
    }
    tell('当前订单已结束/关闭')
    poll.pause()
    closing.start()
    const isChosen = await hasBecomeOwnOrder(request).catch(() => false)
    if (isChosen && isShown(request.request_id)) tell('您已被选中')
  }

  /** Answers the request's room, unless the request has ended or another one is shown by now. */
  async function readRoomOf({ request_id }: GrabRequest): Promise<number | undefined> {
    const detail = await getTalentRequestDetail(request_id, { silent: true })
    if (!isShown(request_id)) return
    if (isPendingStatus(detail.status)) return readPositiveInteger(detail.audio_room_id) ?? 0
    void beginAuditionAutoClose()
  }

  const poll = useIntervalFn(
    whileOnline(async () => auditionOrder.value && readRoomOf(auditionOrder.value)),
    pollMs,
    { immediate: false },
  )

  async function handleAuditionEnterFailed(): Promise<void> {
    const order = auditionOrder.value
    if (!order) return
    const audio_room_id = await readRoomOf(order).catch(() => 0)
    if (audio_room_id === undefined || !isShown(order.request_id)) return
    if (audio_room_id && audio_room_id !== order.audio_room_id) {
      auditionOrder.value = { ...order, audio_room_id }
    } else {
      closeAuditionPanel()
    }
  }

  const listed = computed(() => orders.value.find(({ request_id }) => isShown(request_id)))
  watch(listed, (request) => {
    const { audio_room_id } = auditionOrder.value ?? {}
    if (audio_room_id === undefined) return
    // Its price may have been raised; the talent stays in the room they are in.
    if (request) auditionOrder.value = { ...request, audio_room_id }
    else void beginAuditionAutoClose()
  })

  return {
    auditionOrder,
    auditionEntering,
    auditionClosingMessage,
    openAuditionRoom,
    closeAuditionPanel,
    beginAuditionAutoClose,
    handleAuditionEnterFailed,
  }
}

/** Whether its customer has chosen the signed-in talent: the request itself doesn't say. */
async function hasBecomeOwnOrder({ uid, created_at }: GrabRequest): Promise<boolean> {
  const query = { role: TalentOrderRole.TALENT, status: TalentOrderStatus.ACCEPTED }
  const { list } = await getTalentOrderList(query, { silent: true })
  const start = parseServerTime(created_at) ?? 0
  return list.some(
    (order) =>
      isSameNumericUid(order.buyer_uid ?? order.uid, uid) &&
      (parseServerTime(order.order_time) ?? 0) >= start,
  )
}
