import {
  markHallRenewed,
  membership,
  reconnectLimit,
  renewalThrottle,
  useHallStore,
} from '@/client/core/hall/state'
import { singleFlight } from '@/client/core/session/singleFlight'
import { delay } from '@/shared/utils/delay'
import { noteHall, setHallConnection, warnOfHall } from './hallConnection'

/** Milliseconds after a failed attempt to reconnect. */
const reconnectGap = 2000

/** `joinAgain` answers false when the hall was left meanwhile. */
export function hallRecovery(joinAgain: () => Promise<boolean>) {
  async function renew(success: string): Promise<void> {
    if (!(await joinAgain())) return
    markHallRenewed()
    noteHall(success)
    for (const listener of membership.recoveryListeners) {
      try {
        listener()
      } catch {
        // The others are told all the same.
      }
    }
    setHallConnection('online')
  }

  const reconnectAcceptOrderHall = singleFlight(async (source: string): Promise<void> => {
    const { activeGroupId } = useHallStore()
    const isJoined = () => activeGroupId !== '' && useHallStore().activeGroupId === activeGroupId
    if (!isJoined()) return
    setHallConnection('degraded')
    while (membership.reconnectAttempts < reconnectLimit) {
      membership.reconnectAttempts += 1
      const attempt = membership.reconnectAttempts
      noteHall('尝试重连接单房', { attempt, limit: reconnectLimit, source })
      try {
        return await renew('接单房重连成功')
      } catch (failure) {
        warnOfHall('接单房重连失败', failure)
        await delay(reconnectGap)
      }
      if (!isJoined()) return
    }
    noteHall('接单房自动重连达到上限，暂停重连')
  })

  const verifyAcceptOrderMembership = singleFlight(async (): Promise<void> => {
    const elapsed = Date.now() - membership.lastRenewedAt
    if (elapsed >= 0 && elapsed < renewalThrottle) {
      noteHall('抢单房续订节流跳过（距上次成功不足最小间隔）', { elapsed })
      return
    }
    if (!useHallStore().activeGroupId) return
    try {
      await renew('抢单房复核续订成功')
      membership.reconnectAttempts = 0
    } catch (failure) {
      warnOfHall('接单房复核入群失败，进入重连', failure)
      await reconnectAcceptOrderHall('verify')
    }
  })

  function resetMembershipRecovery(): void {
    membership.reconnectAttempts = 0
    void verifyAcceptOrderMembership()
  }

  return { verifyAcceptOrderMembership, resetMembershipRecovery }
}
