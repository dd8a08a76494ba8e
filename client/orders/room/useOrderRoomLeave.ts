import type { Ref } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { exitRoomBehavior } from '@/client/voice/handoff/decisions'
import { useTurnBack } from '@/client/voice/handoff/turnBack'
import { requestVoiceLeaveChoice } from '@/client/voice/handoff/useVoiceLeaveConfirm'
import type { OrderRoomHandoff } from './useOrderRoomHandoff'

interface LeaveGuardOptions {
  entered: Readonly<Ref<boolean>>
  handoff: OrderRoomHandoff
}

const choices = { alwaysAsk: undefined, floatWindow: 'float', neverAsk: 'leave' } as const

/** What becomes of the order's room when the user goes to another page. */
export function useOrderRoomLeave({ entered, handoff }: LeaveGuardOptions): void {
  const noteGoal = useTurnBack(handoff.takeBack)
  onBeforeRouteLeave(async (to) => {
    noteGoal(to)
    // About another voice room the guard of all navigations asks, right after this one.
    if (!entered.value || handoff.isFloated() || to.name === 'club-channel') return true
    const choice =
      choices[exitRoomBehavior()] ?? (await requestVoiceLeaveChoice({ title: '离开当前订单房？' }))
    // A room that doesn't float is left with its page, for the user may still turn back.
    if (choice === 'float') await handoff.floatRoom()
    return choice !== 'cancel'
  })
}
