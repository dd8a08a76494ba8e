import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { numberOf, type RawRecord, readPositiveInteger } from '@/client/core/api/readers'
import { getTalentRequestDetail } from '@/client/core/api/talentRequest'
import { onFailedChange } from '@/client/core/http/failedChange'
import { getRequestErrorMessage, type RequestOptions } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { isSameNumericUid } from '@/client/core/im/ids'
import { createLogger } from '@/client/core/log/logger'
import { usePreferences } from '@/client/core/preferences/preferences'
import { useSounds } from '@/client/core/sound/useSounds'
import { useOrderUnreadStore } from '@/client/core/stores/orderUnread'
import { useUserStore } from '@/client/core/stores/user'
import { flashMainWindow } from '@/client/core/window/flashMainWindow'
import { isPendingStatus } from '../hall/eligibility'
import type { HallRequestPayload } from '../hall/hallEvents'
import {
  acceptTalentRequest,
  cancelRequestAcceptance,
  dismissGrabRequest,
  type GrabRequest,
  getGrabList,
} from './grabApi'
import { mergeGrabRequest, toDetailPayload, withChanges } from './grabRequests'

const logger = createLogger('抢单中心')

const newSession = () => ({
  load: undefined as Promise<boolean> | undefined,
  /** Made here since the running load began: its answer may not know them yet. */
  changes: new Map<number, GrabRequest | undefined>(),
  /** The list has been read, so whatever comes on top of it is news. */
  isListed: false,
  /** Those whose coming was heard. */
  prompted: new Set<number>(),
  /** The talent never wants to hear of these again. */
  givenUp: new Set<number>(),
  /** Of whose audition the hall has said nothing. */
  unclear: new Set<number>(),
  /** The newest look at the detail of what the hall has told, by request. */
  looks: new Map<number, Promise<RawRecord>>(),
})

const isTaken = ({ grab_status }: GrabRequest) => grab_status === 1

/** The open requests that the signed-in talent can take or has taken. */
export const useTalentGrabOrderStore = defineStore('talentGrabOrder', () => {
  const orders = shallowRef<readonly GrabRequest[]>([])
  const drawerOpen = ref(false)
  const loading = ref(false)
  const loaded = ref(false)
  const loadError = ref('')
  const actioningIds = shallowRef<readonly number[]>([])
  const totalCount = computed(() => orders.value.length)
  const grabbedCount = computed(() => orders.value.filter(isTaken).length)
  const pendingCount = computed(() => totalCount.value - grabbedCount.value)
  /** Whatever began in an earlier one ends without effect. */
  let session = newSession()

  const isGrabbing = () => usePreferences().preferences.talent.grabEnabled
  /** Whoever takes nothing more still waits to be chosen for what they have taken. */
  const isWaiting = () => isGrabbing() || grabbedCount.value > 0
  const listedIds = () => orders.value.map(({ request_id }) => request_id)
  const listed = (id: number) => orders.value.find(({ request_id }) => request_id === id)

  function list(requests: readonly GrabRequest[]): void {
    orders.value = isGrabbing() ? requests : requests.filter(isTaken)
  }

  function change(id: number, request?: GrabRequest): void {
    session.changes.set(id, request)
    list(withChanges(orders.value, new Map([[id, request]])))
  }

  function removeOrder(id: number): void {
    if (id <= 0) return
    session.prompted.delete(id)
    session.looks.delete(id)
    change(id)
  }

  // The list

  function load({ silent = false } = {}): Promise<boolean> {
    session.load ??= readList(silent)
    return session.load
  }

  async function readList(silent: boolean): Promise<boolean> {
    const own = session
    const before = listedIds()
    own.changes.clear()
    loading.value = true
    loadError.value = ''
    try {
      const answer = await getGrabList(undefined, { silent, skipErrorToast: true })
      if (own !== session) return false
      list(withChanges(answer.list, own.changes))
      loaded.value = true
      if (own.isListed) promptMissed(before)
      own.isListed = isGrabbing()
      return true
    } catch (failure) {
      const message = getRequestErrorMessage(failure, '抢单列表加载失败')
      logger.warn('加载抢单列表失败', { error: message })
      if (own !== session) return false
      loadError.value = message
      if (!silent && orders.value.length) showToast(message, 'error')
      return false
    } finally {
      own.load = undefined
      if (own === session) loading.value = false
    }
  }

  onFailedChange(
    ['/talent/acceptRequest', '/talent/cancelAccept', '/talent/dismissGrab'],
    async () => {
      if (loaded.value && isWaiting()) await load({ silent: true })
    },
  )

  /** Finds what the hall didn't tell, and answers how much that was. */
  async function reconcilePoll(): Promise<number> {
    const before = listedIds()
    if (!(await load({ silent: true }))) return 0
    const now = listedIds()
    const added = now.filter((id) => !before.includes(id)).length
    const removed = before.length + added - now.length
    if (added || removed) {
      logger.info('轮询对账补回订单', { added, removed, drawerOpen: drawerOpen.value })
    }
    // The first list is no news, unless it came as late as this.
    promptMissed(before)
    return added
  }

  /** Turning it off doesn't end the session, and takes back nothing. */
  function clearOrders(): void {
    orders.value = orders.value.filter(isTaken)
    session.isListed = false
  }

  function resetSession(): void {
    session = newSession()
    orders.value = []
    actioningIds.value = []
    drawerOpen.value = false
    loading.value = false
    loaded.value = false
    loadError.value = ''
  }

  // Prompts

  const refreshBadge = () => void useOrderUnreadStore().refreshPendingAcceptCount()

  function flash(): void {
    if (usePreferences().preferences.notification.grabOrderFlashEnabled) flashMainWindow()
  }

  function alertOf(id: number, isNew: boolean): void {
    if (!isNew || !session.prompted.has(id)) useSounds().playGrabOrderSound()
    if (isNew) session.prompted.add(id)
    flash()
  }

  /** One sound for all that nobody has told of yet. */
  function promptMissed(before: readonly number[]): void {
    const { prompted } = session
    const missed = listedIds().filter((id) => !before.includes(id) && !prompted.has(id))
    if (!isGrabbing() || missed.length === 0) return
    for (const id of missed) prompted.add(id)
    useSounds().playGrabOrderSound()
    flash()
    refreshBadge()
  }

  /** Tells the talent of a request; answers whether the list has changed. */
  function prompt(payload: HallRequestPayload, reason: 'new_request' | 'add_price'): boolean {
    const { request_id, uid } = payload
    if (!isGrabbing()) {
      logger.info('本机抢单已关闭，忽略抢单提示', { request_id })
      return false
    }
    if (isSameNumericUid(uid, useUserStore().profile?.uid)) {
      logger.info('需求单为本人下单，跳过抢单提醒', { request_id })
      return false
    }
    if (session.givenUp.has(request_id)) return false
    const known = listed(request_id)
    const isNew = reason === 'new_request'
    if (known && isNew) {
      alertOf(request_id, isNew)
      logger.info('抢单 IM 到达时列表已有该单，补播提示音', { request_id })
      return false
    }
    const request = mergeGrabRequest(payload, known)
    if (!request) return false
    change(request_id, request)
    if (!request.need_audio && !request.audio_room_id) session.unclear.add(request_id)
    alertOf(request_id, isNew)
    logger.info('收到抢单大厅更新', { request_id, reason })
    refreshBadge()
    return true
  }

  /** The detail, to prompt of it; nothing once the request has gone or the hall has told more. */
  async function readAnnounced(id: number): Promise<RawRecord | undefined> {
    const { looks } = session
    const look = getTalentRequestDetail(id, { silent: true })
    looks.set(id, look)
    const counts = () => looks === session.looks && looks.get(id) === look
    try {
      const detail = await look
      return counts() ? detail : undefined
    } catch (failure) {
      if (counts()) throw failure
    }
  }

  /** For a raised price of which nothing else is known. */
  async function promptFromAddPrice(id: number, addPrice: number): Promise<void> {
    try {
      const detail = await readAnnounced(id)
      const payload =
        detail && isPendingStatus(detail.status) && toDetailPayload(id, detail, addPrice)
      if (payload) prompt(payload, 'add_price')
    } catch (failure) {
      logger.debug('加价拉详情失败，等待下次列表校准', { id, error: String(failure) })
    }
  }

  /** The talent looks at its card: only now is it worth a call what the hall has left out. */
  function see(id: number): void {
    if (session.unclear.delete(id)) void findAudition(id)
  }

  /** The room may open after the request was announced. */
  async function findAudition(id: number): Promise<void> {
    const detail = await getTalentRequestDetail(id, { silent: true }).catch(() => undefined)
    const request = listed(id)
    if (!detail || !request) return
    const need_audio = numberOf(detail.need_audio) === 1 ? 1 : 0
    const audio_room_id = readPositiveInteger(detail.audio_room_id) ?? request.audio_room_id
    if (need_audio === request.need_audio && audio_room_id === request.audio_room_id) return
    change(id, { ...request, need_audio, audio_room_id })
  }

  // What the talent does

  function setStatus(id: number, grab_status: 0 | 1): void {
    const request = listed(id)
    if (request) change(id, { ...request, grab_status })
  }
  const markPending = (id: number) => setStatus(id, 0)
  function markGrabbed(id: number): void {
    setStatus(id, 1)
    // Grabbing may have been turned off before the answer came.
    void (listed(id) ? findAudition(id) : load({ silent: true }))
  }

  const isActioning = (id: number) => actioningIds.value.includes(id)

  const action =
    (
      call: (id: number, options: RequestOptions) => Promise<unknown>,
      apply: (id: number) => void,
      texts: { done: string; failed: string },
    ) =>
    async (id: number): Promise<boolean> => {
      if (id <= 0 || isActioning(id)) return false
      const own = session
      actioningIds.value = [...actioningIds.value, id]
      try {
        await call(id, { silent: true })
        if (own !== session) return false
        apply(id)
        showToast(texts.done, 'success')
        refreshBadge()
        return true
      } catch (failure) {
        if (own === session) showToast(getRequestErrorMessage(failure, texts.failed), 'error')
        return false
      } finally {
        if (own === session) actioningIds.value = actioningIds.value.filter((one) => one !== id)
      }
    }

  const grab = action(acceptTalentRequest, markGrabbed, {
    done: '抢单成功，等待用户选人',
    failed: '抢单失败',
  })

  async function accept(id: number): Promise<boolean> {
    if (isGrabbing()) return grab(id)
    showToast('抢单已关闭，可在抢单中心打开「是否抢单」开关', 'warning')
    return false
  }

  const cancelAccept = action(cancelRequestAcceptance, markPending, {
    done: '已取消抢单',
    failed: '取消抢单失败',
  })

  function forget(id: number): void {
    removeOrder(id)
    session.givenUp.add(id)
  }
  const dismiss = action(dismissGrabRequest, forget, {
    done: '已放弃该需求单',
    failed: '放弃抢单失败',
  })

  function openCenter(): void {
    drawerOpen.value = true
    void load()
  }

  function closeCenter(): void {
    drawerOpen.value = false
  }

  return {
    orders,
    drawerOpen,
    loading,
    loaded,
    loadError,
    totalCount,
    pendingCount,
    grabbedCount,
    isWaiting,
    load,
    openCenter,
    closeCenter,
    prompt,
    readAnnounced,
    promptFromAddPrice,
    see,
    isActioning,
    accept,
    cancelAccept,
    dismiss,
    markGrabbed,
    markPending,
    removeOrder,
    clearOrders,
    reconcilePoll,
    resetSession,
  }
})
