/*
 * Binds the update channels to the update service, passing the calling window and ignoring any
 * payload.
 */
import { updateIpc } from '@/shared/ipc/UpdateIpc'
import { updateService } from '../updater/UpdateService'
import { serve } from './serve'

export function registerUpdateIpc(): void {
  serve(updateIpc.check, (_payload, window) => updateService.check(window))
  serve(updateIpc.download, (_payload, window) => updateService.downloadAndApply(window))
}
