import {
  markHallRenewed,
  membership,
  renewalThrottle,
  useHallStore,
} from '@/client/core/hall/state'
import { keepTrying } from '@/client/core/http/keepTrying'
import { singleFlight } from '@/client/core/session/singleFlight'
import { noteHall, setHallConnection, warnOfHall } from './hallConnection'

/** `joinAgain` answers false when the hall was left meanwhile. */
export function hallRecovery(joinAgain: () => Promise<boolean>) {
  let recoveries = 0

  const renew = singleFlight(async (): Promise<void> => {
    try {
      if (!(await joinAgain())) return
    } catch (failure) {
      warnOfHall('抢单房续订失败', failure)
      throw failure
    }
    markHallRenewed()
    noteHall('抢单房复核续订成功')
    for (const listener of membership.recoveryListeners) {
      try {
        listener()
      } catch {
        // The others are told all the same.
      }
    }
    setHallConnection('online')
  })

  /** Outside of the hall nobody hears of a request, so it is tried for as long as somebody wants it. */
  function recoverHall(failure?: unknown): void {
    if (membership.owners.size === 0) return
    setHallConnection('degraded')
    const own = ++recoveries
    const isMissed = () => own === recoveries && useHallStore().hallConnectionState === 'degraded'
    void keepTrying(renew, isMissed, failure, 2000)
  }

  const rejoinAcceptOrderGroupIfActive = (): Promise<void> => renew().catch(recoverHall)

  async function verifyAcceptOrderMembership(): Promise<void> {
    const elapsed = Date.now() - membership.lastRenewedAt
    if (elapsed >= 0 && elapsed < renewalThrottle) {
      noteHall('抢单房续订节流跳过（距上次成功不足最小间隔）', { elapsed })
      return
    }
    await rejoinAcceptOrderGroupIfActive()
  }

  return { recoverHall, rejoinAcceptOrderGroupIfActive, verifyAcceptOrderMembership }
}
