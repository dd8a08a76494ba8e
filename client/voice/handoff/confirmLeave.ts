import {
  type AppConfirmRequest,
  showAppConfirm,
  useAppConfirmDialogHost,
} from '@/client/core/dialogs/appConfirm'
import { onVoiceRoomLeave } from '../session/leaveVoiceRoom'
import { notifyIfAway } from '../session/tellWhyLeft'
import { useVoiceLeaveConfirm } from './useVoiceLeaveConfirm'

/**
 * Asks whether to give up the voice room, in place of any older such question; whoever is put out
 * meanwhile needn't agree any more.
 */
export function confirmLeave(request: AppConfirmRequest): Promise<boolean> {
  useVoiceLeaveConfirm().resolve('cancel')
  return showAppConfirm({ destructive: true, ...request }).finally(
    onVoiceRoomLeave(() => useAppConfirmDialogHost().close(true)),
  )
}

/** Staff may move a user who looks elsewhere, and who wouldn't see the question. */
export function confirmMove(
  request: AppConfirmRequest & { title: string; description: string },
): Promise<boolean> {
  notifyIfAway(request.title, request.description)
  return confirmLeave(request)
}
