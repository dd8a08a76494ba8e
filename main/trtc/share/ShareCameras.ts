/*
 * Starts and stops the user's own camera and keeps the set of others whose camera can be seen. The
 * flag and the set live in the shared ShareStatus, and a change to either is followed by
 * emitScreenShareState. Ending a camera also closes the pipeline session that shows it, so no view
 * outlives its stream.
 */
import type { CommandResult } from '@/shared/ipc/AppIpc'
import { createMainLogger } from '../../utils/mainLogger'
import type { MediaEngine } from '../mediaEngine'
import { runCleanupStep } from '../runCleanupStep'
import { SdkStream } from '../sdk/contract'
import type { ShareRenders } from './ShareRenders'
import type { ShareStatus } from './ShareStatus'
import type { SubRooms } from './SubRooms'

const logger = createMainLogger('TRTC')

/** Cameras for a small picture in that of a shared screen: the user's own, and those of others. */
export class ShareCameras {
  constructor(
    private readonly engine: MediaEngine,
    private readonly status: ShareStatus,
    private readonly rooms: SubRooms,
    private readonly renders: ShareRenders,
  ) {}

  startCameraPublish(): CommandResult {
    if (this.status.cameraPublishing) return { success: true }
    this.engine.ensureInRoomCloud()
    const cloud = this.rooms.screenShareCaptureCloud
    if (!cloud?.startLocalPreview) {
      return { success: false, error: '当前 TRTC SDK 不支持摄像头采集' }
    }
    cloud.startLocalPreview()
    // Set after the preview call: if that throws, the flag stays false and the start can be
    // repeated.
    this.status.cameraPublishing = true
    logger.info('TRTC 摄像头主流已启动（屏享 PiP）')
    this.status.emitScreenShareState()
    return { success: true }
  }

  stopCameraPublish(): { success: true } {
    if (!this.status.cameraPublishing) return { success: true }
    this.status.cameraPublishing = false
    // The pipeline is chosen by where the share is published at the time of the stop.
    const { publishingInSubRoom, publisher } = this.rooms
    this.renders[publishingInSubRoom ? 'publisher' : 'main'].cleanup(SdkStream.CAMERA)
    // It may have begun in the main room, before the share in a sub room.
    for (const cloud of [publisher.instance, this.engine.cloud]) {
      runCleanupStep('stopLocalPreview', () => cloud?.stopLocalPreview?.())
    }
    logger.info('TRTC 摄像头主流已停止')
    this.status.emitScreenShareState()
    return { success: true }
  }

  /** In the main room, or in that of a watched share. */
  handleRemoteCameraAvailable(userId: string, available: boolean): void {
    const { remoteVideoAvailableUsers: users } = this.status
    if (!available) {
      this.#endView(userId)
      // A user who was not in the set changes nothing, so no state goes out; his view has been
      // ended all the same.
      if (!users.delete(userId)) return
    } else {
      if (!this.engine.state.inRoom || users.has(userId)) return
      users.add(userId)
      logger.info('TRTC 远端摄像头流可用', { userId })
    }
    this.status.emitScreenShareState()
  }

  #endView(userId: string): void {
    const view = this.renders.main.getSession(SdkStream.CAMERA)
    // The main pipeline can hold the user's own camera under the same stream type, which must
    // survive when somebody else's ends.
    if (view?.userId === userId && !view.local) this.renders.main.cleanup(SdkStream.CAMERA)
  }
}
