import type { Ref } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { exitRoomBehavior } from '@/client/voice/handoff/decisions'
import { requestVoiceLeaveChoice } from '@/client/voice/handoff/useVoiceLeaveConfirm'
import type { OrderRoomHandoff } from './useOrderRoomHandoff'

interface LeaveGuardOptions {
  entered: Readonly<Ref<boolean>>
  handoff: OrderRoomHandoff
  leaveRoom: () => Promise<void>
}

const choices = { alwaysAsk: undefined, floatWindow: 'float', neverAsk: 'leave' } as const

/** What becomes of the order's room when the user goes to another page. */
export function useOrderRoomLeave({ entered, handoff, leaveRoom }: LeaveGuardOptions): void {
  onBeforeRouteLeave(async (to) => {
    // About another voice room the guard of all navigations asks, right after this one.
    if (!entered.value || handoff.isFloated() || to.name === 'club-channel') return true
    const choice =
      choices[exitRoomBehavior()] ?? (await requestVoiceLeaveChoice({ title: '离开当前订单房？' }))
    if (choice === 'cancel') return false
    // A room that can't float is left with its page.
    if (choice === 'float') await handoff.floatRoom()
    else void leaveRoom()
    return true
  })
}
