import { useIntervalFn } from '@vueuse/core'
import { watch } from 'vue'
import { type RawRecord, readNumber } from '@/client/core/api/readers'
import { isMainWindow } from '@/client/core/bridge/appBridge'
import { type AcceptOrderHallHandlers, AcceptOrderHallOwner } from '@/client/core/hall/state'
import { showToast } from '@/client/core/http/toast'
import { isSameNumericUid, numericUidOf } from '@/client/core/im/ids'
import { createLogger } from '@/client/core/log/logger'
import { singleFlight } from '@/client/core/session/singleFlight'
import { useUserStore } from '@/client/core/stores/user'
import { sessionHooks } from '@/client/voice/session/hooks'
import { isGrabEligible } from '../hall/eligibility'
import { type HallRequestPayload, normalizeHallRequest } from '../hall/hallEvents'
import { useAcceptOrderHall } from '../hall/useAcceptOrderHall'
import { toDetailPayload } from './grabRequests'
import { useTalentGrabOrderStore } from './talentGrabOrderStore'

const logger = createLogger('达人接单')
const pollMs = 60_000
/** The membership is looked after with every so many polls. */
const pollsPerRenewal = 10

let isWatching = false
/** What the newest session was asked for. */
let signature = ''
/** The talent sits in an order room. */
let isPaused = false
let polls = 0
let endRecovery: (() => void) | undefined

/** Keeps the signed-in talent in the hall of their club, and tells what can be taken there. */
export function startTalentHallWatcher(): void {
  if (isWatching || !isMainWindow()) return
  isWatching = true
  sessionHooks.talentHall = { pause: pauseTalentHall, resume: resumeTalentHall }
  watch(
    readSignature,
    (current) => {
      signature = current
      void syncTalentHallSession()
    },
    { immediate: true },
  )
}

/** Changes with whatever decides where the talent belongs and what they can take. */
function readSignature(): string {
  const { profile, clubId, talentClubServiceIds, talentGames } = useUserStore()
  const levels = talentGames.flatMap(({ game_id, list }) =>
    list.map(({ mode_id, level_weight }) => [game_id, mode_id, level_weight]),
  )
  return JSON.stringify([profile?.uid, clubId, profile?.gender, talentClubServiceIds, levels])
}

/** Never waits for a join: one that is under way ends by itself, since nobody wants it any more. */
export async function pauseTalentHall(): Promise<void> {
  isPaused = true
  await stopTalentHall()
}

export async function resumeTalentHall(): Promise<void> {
  if (!isPaused) return
  isPaused = false
  await syncTalentHallSession.settled()
  await syncTalentHallSession()
}

/** A change that comes while one runs is followed by the next. */
const syncTalentHallSession = singleFlight(async (): Promise<void> => {
  let synced: string
  do {
    synced = signature
    await followUser()
  } while (signature !== synced)
})

async function followUser(): Promise<void> {
  const { profile, clubId } = useUserStore()
  // The list stays for when the talent comes back.
  if (isPaused) return stopTalentHall()
  if (!clubId || !numericUidOf(profile?.uid)) {
    useTalentGrabOrderStore().resetSession()
    return stopTalentHall()
  }
  try {
    await startTalentHall(clubId)
  } catch (failure) {
    const text = failure instanceof Error && failure.message
    if (!isPaused) showToast(text || '加入接单大厅失败，抢单提醒不可用', 'error')
  }
  if (isPaused) await stopTalentHall()
}

async function startTalentHall(clubId: number): Promise<void> {
  const { joinAcceptOrderRoom, onMembershipRecovered } = useAcceptOrderHall()
  const reload = () => useTalentGrabOrderStore().load({ silent: true })
  const listed = reload()
  endRecovery ??= onMembershipRecovered(() => void reload())
  polls = 0
  poll.resume()
  await joinAcceptOrderRoom(clubId, AcceptOrderHallOwner.TALENT_HALL, handlers)
  await listed
}

async function stopTalentHall(): Promise<void> {
  poll.pause()
  endRecovery?.()
  endRecovery = undefined
  await useAcceptOrderHall().unregisterAcceptOrderHandlers(AcceptOrderHallOwner.TALENT_HALL)
}

/** The hall keeps no history, so whatever was missed has to be looked for. */
const poll = useIntervalFn(
  async () => {
    const { isWaiting, reconcilePoll } = useTalentGrabOrderStore()
    if (isPaused || !isWaiting()) return
    polls += 1
    const isRenewalDue = polls % pollsPerRenewal === 0
    const missed = await reconcilePoll()
    if (missed > 0) {
      logger.warn('轮询发现丢单，立即续订抢单房', { missed })
      // The talent may take more by now: an exam passed, a skill added by the club.
      void useUserStore().updateProfile()
    }
    if (missed > 0 || isRenewalDue) void useAcceptOrderHall().verifyAcceptOrderMembership()
  },
  pollMs,
  { immediate: false },
)

const isSelf = (uid: number) => isSameNumericUid(uid, useUserStore().profile?.uid)

const handlers: AcceptOrderHallHandlers = {
  onRequest: (data) => void hearRequest(data),
  onAddPrice: ({ request_id, add_price }) => void hearAddPrice(request_id, add_price),
  onCancel: (id) => useTalentGrabOrderStore().removeOrder(id),
  onAccept({ request_id = 0, talent_uid }) {
    if (isSelf(talent_uid)) useTalentGrabOrderStore().markGrabbed(request_id)
  },
  onCancelAccept({ request_id, talent_uid }) {
    if (isSelf(talent_uid)) useTalentGrabOrderStore().markPending(request_id)
  },
}

async function hearRequest(data: RawRecord): Promise<void> {
  const request = normalizeHallRequest(data)
  if (!request || offer(request, 'new_request') || !lacksDemands(request)) return
  const { request_id, add_price } = request
  try {
    const detail = await useTalentGrabOrderStore().readAnnounced(request_id)
    // A detail may say nothing of its status.
    if (!detail || readNumber(detail.status)) return
    offer(toDetailPayload(request_id, { add_price, ...detail }), 'new_request')
  } catch (failure) {
    const error = String(failure)
    logger.debug('新需求拉详情失败，跳过抢单提示兜底', { request_id, error })
  }
}

async function hearAddPrice(id: number, addPrice: number): Promise<void> {
  try {
    const detail = await useTalentGrabOrderStore().readAnnounced(id)
    if (detail) offer(toDetailPayload(id, detail, addPrice), 'add_price')
  } catch (failure) {
    logger.debug('加价拉详情失败，尝试兜底入队', { id, error: String(failure) })
    await useTalentGrabOrderStore().promptFromAddPrice(id, addPrice)
  }
}

/** Answers whether the talent can take the request. */
function offer(request: HallRequestPayload | undefined, reason: 'new_request' | 'add_price') {
  const { talentClubServiceIds, talentGames, profile } = useUserStore()
  const talent = {
    clubServiceIds: new Set(talentClubServiceIds),
    talentGames,
    userGender: profile?.gender,
  }
  if (!request || isPaused || isGrabEligible(request, talent)) return false
  useTalentGrabOrderStore().prompt(request, reason)
  return true
}

/** The hall may leave out what decides who can take a request. */
const lacksDemands = ({ level_weight, game_id, mode_id, club_service_id }: HallRequestPayload) =>
  level_weight > 0 ? !game_id || !mode_id : !club_service_id
