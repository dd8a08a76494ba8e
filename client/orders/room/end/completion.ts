import { tellWhyLeft } from '@/client/voice/session/tellWhyLeft'
import { clearOrderEndConfirmations } from '../state/endConfirmations'

interface CompletionOptions {
  orderNo: string
  /** Else it was cancelled, or went to others. */
  isCompleted: boolean
  isExam: boolean
  /** Ends the user's own share; does nothing without one. Never fails. */
  stopShare: () => Promise<void>
  /**
   * Out of the order's room, shown or floated, and to the order centre. Somebody who sits in
   * another room by now stays there. Never fails.
   */
  leaveRoom: () => Promise<void>
}

/** What the order's room does when the server has ended the order; also while it floats. */
export async function completeOrder({
  orderNo,
  isCompleted,
  isExam,
  stopShare,
  leaveRoom,
}: CompletionOptions) {
  // An exam may have been failed.
  if (isCompleted) tellWhyLeft('订单已完成', isExam ? 'info' : 'success')
  else tellWhyLeft('订单已结束', 'info')
  clearOrderEndConfirmations(orderNo)
  await stopShare()
  await leaveRoom()
}
