import { trimmedText } from '@/client/core/api/readers'
import {
  type AcceptOrderHallHandlers,
  type AcceptOrderHallOwner,
  isHallGroupMessage,
  joinRetryGap,
  membership,
  parseTalentOrderSignal,
  useHallStore,
} from '@/client/core/hall/state'
import { ensureImLogin, joinImGroup, quitImGroup } from '@/client/core/im/client'
import {
  onImConnectionChanged,
  onImGroupListUpdated,
  onImMessagesReceived,
} from '@/client/core/im/events'
import type { NormalizedImMessage } from '@/client/core/im/vocabulary'
import { isSystemSignalSender } from '@/client/im/signals/senderRules'
import { delay } from '@/shared/utils/delay'
import { getAcceptOrderRoom } from './hallApi'
import { noteHall, setHallConnection } from './hallConnection'
import { dispatchTalentOrderEvent } from './hallEvents'
import { hallRecovery } from './hallRecovery'

// The owners

export async function joinAcceptOrderRoom(
  clubId: number,
  owner: AcceptOrderHallOwner,
  handlers: AcceptOrderHallHandlers,
): Promise<void> {
  if (!clubId || !owner) return
  membership.owners.set(owner, { clubId, handlers })
  if (isHeard(clubId)) return bindAcceptOrderHallIm()
  try {
    await joinHall(clubId)
  } catch (failure) {
    // The same hall wouldn't answer at once either.
    if (wantedClubId() === clubId) recoverHall(failure)
    else void serveOwners(`join-failed:${owner}`)
    const error = failure instanceof Error ? failure : new Error('加入接单大厅失败')
    useHallStore().joinError = error.message
    throw error
  }
  if (!membership.owners.has(owner)) {
    await serveOwners(`join-cleanup:${owner}（入群完成前订阅方已注销）`)
  }
}

export async function unregisterAcceptOrderHandlers(owner: AcceptOrderHallOwner): Promise<void> {
  if (!membership.owners.delete(owner)) return
  await serveOwners(`unregister:${owner}（最后一个订阅方注销）`)
}

const isWanted = (clubId: number): boolean =>
  [...membership.owners.values()].some((owner) => owner.clubId === clubId)

/** Nobody is taken out of a hall that somebody wants; else whoever came last decides. */
function wantedClubId(): number {
  const { activeClubId } = useHallStore()
  if (isWanted(activeClubId)) return activeClubId
  return [...membership.owners.values()].at(-1)?.clubId ?? 0
}

/** Goes where the remaining owners want to be. Whoever has gone doesn't wait for that. */
async function serveOwners(reason: string): Promise<void> {
  const clubId = wantedClubId()
  if (!clubId) return leaveAcceptOrderRoom(reason)
  if (isHeard(clubId)) return bindAcceptOrderHallIm()
  joinHall(clubId)
    .then(() => serveOwners(reason))
    .catch(recoverHall)
}

export async function leaveAcceptOrderRoom(reason = 'caller-leave（业务主动离开）'): Promise<void> {
  const hall = useHallStore()
  const groupId = hall.activeGroupId
  hall.activeGroupId = ''
  hall.activeClubId = 0
  hall.joinError = null
  membership.owners.clear()
  membership.lastRenewedAt = 0
  unbindAcceptOrderHallIm()
  setHallConnection('idle')
  if (groupId) await quit(groupId, reason)
}

async function quit(groupId: string, reason: string): Promise<void> {
  noteHall('已从抢单房退出', { groupId, reason })
  await quitImGroup(groupId).catch(() => undefined)
}

// Joining

/** One join runs at a time: those for the same club share it, one for another comes after it. */
async function joinHall(clubId: number): Promise<void> {
  while (membership.join && membership.join.clubId !== clubId) {
    await membership.join.done.catch(() => undefined)
  }
  membership.join ??= {
    clubId,
    done: enterHall(clubId).finally(() => {
      membership.join = null
    }),
  }
  await membership.join.done
}

async function enterHall(clubId: number): Promise<void> {
  const hall = useHallStore()
  hall.joining = true
  hall.joinError = null
  try {
    const { im_group_id } = await getAcceptOrderRoom(clubId, { silent: true })
    const groupId = trimmedText(im_group_id)
    if (!groupId) throw new Error('接单大厅未配置')
    await ensureImLogin()
    // Whoever wanted it may be gone by now.
    if (isWanted(clubId)) await moveTo(groupId, clubId)
  } finally {
    hall.joining = false
  }
}

async function moveTo(groupId: string, clubId: number): Promise<void> {
  const hall = useHallStore()
  const oldGroupId = hall.activeGroupId
  if (groupId !== oldGroupId || !isHeard(clubId)) {
    if (oldGroupId && oldGroupId !== groupId) {
      unbindAcceptOrderHallIm()
      await quit(oldGroupId, `switch-club（切换到俱乐部 ${clubId}）`)
      await delay(joinRetryGap)
    }
    await joinInTwoAttempts(groupId)
    hall.activeGroupId = groupId
    hall.activeClubId = clubId
  }
  bindAcceptOrderHallIm()
}

const joinInTwoAttempts = (groupId: string): Promise<void> =>
  joinImGroup(groupId).catch(async () => {
    await delay(joinRetryGap)
    await joinImGroup(groupId)
  })

// Staying

/** Members may join again too. Answers false when the hall was left or changed meanwhile. */
async function joinAgain(): Promise<boolean> {
  const hall = useHallStore()
  const { activeGroupId, activeClubId } = hall
  const clubId = wantedClubId()
  if (!clubId) return false
  // The way there, or back to the remaining owners' hall, may have failed.
  if (clubId !== activeClubId) {
    await joinHall(clubId)
    return true
  }
  await ensureImLogin()
  await joinImGroup(activeGroupId)
  if (hall.activeGroupId === activeGroupId) {
    if (!isHeard(activeClubId)) bindAcceptOrderHallIm()
    return true
  }
  if (!isWanted(activeClubId)) await quit(activeGroupId, 'late-renewal')
  return false
}

export const { recoverHall, rejoinAcceptOrderGroupIfActive, verifyAcceptOrderMembership } =
  hallRecovery(joinAgain)

const isHeard = (clubId: number): boolean =>
  membership.subscriptions.length > 0 && useHallStore().activeClubId === clubId

function bindAcceptOrderHallIm(): void {
  const { activeGroupId } = useHallStore()
  if (!activeGroupId) return
  unbindAcceptOrderHallIm()
  membership.subscriptions = [
    onImMessagesReceived((messages) => hear(messages, activeGroupId)),
    onImGroupListUpdated(({ groupIDs }) => {
      if (!Array.isArray(groupIDs) || groupIDs.includes(useHallStore().activeGroupId)) return
      noteHall('群列表快照变化，顺带续订抢单房')
      void verifyAcceptOrderMembership()
    }),
    onImConnectionChanged(({ status }) => {
      if (status !== 'online') return
      noteHall('IM 会话恢复在线，续订抢单房')
      void verifyAcceptOrderMembership()
    }),
  ]
  setHallConnection('online')
}

function unbindAcceptOrderHallIm(): void {
  for (const end of membership.subscriptions) end()
  membership.subscriptions = []
}

/** Owners who want another hall don't hear of this one. */
function hear(messages: NormalizedImMessage[], groupId: string): void {
  const { activeClubId } = useHallStore()
  const handlers = [...membership.owners.values()]
    .filter(({ clubId }) => clubId === activeClubId)
    .map((owner) => owner.handlers)
  for (const message of messages) {
    const signal = isHallGroupMessage(message, groupId) && parseTalentOrderSignal(message)
    if (signal && isFromServer(message)) dispatchTalentOrderEvent(signal, handlers)
  }
}

/** Each has its line in the log. */
const strangers = new Set<string | undefined>()

/** Every talent and waiting customer could write such a signal too. */
function isFromServer({ from }: NormalizedImMessage): boolean {
  if (isSystemSignalSender(from)) return true
  if (!strangers.has(from)) noteHall('抢单信令不是 imSignalAccount 发的，已忽略', { from })
  strangers.add(from)
  return false
}
