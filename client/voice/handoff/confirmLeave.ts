import {
  type AppConfirmRequest,
  showAppConfirm,
  useAppConfirmDialogHost,
} from '@/client/core/dialogs/appConfirm'
import { onVoiceRoomLeave } from '../session/leaveVoiceRoom'

/** Asks whether to give up the voice room; whoever is put out meanwhile needn't agree any more. */
export const confirmLeave = (request: AppConfirmRequest): Promise<boolean> =>
  showAppConfirm({ destructive: true, ...request }).finally(
    onVoiceRoomLeave(() => useAppConfirmDialogHost().close(true)),
  )
