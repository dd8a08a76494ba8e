import { type ScreenShareState, trtcIpc } from '@/shared/ipc/TrtcIpc'
import { idleScreenShareState } from '@/shared/trtc/idleState'
import { broadcast } from '../../ipc/broadcast'

type ShownShare = Omit<
  ScreenShareState,
  'remoteOwnerUserIds' | 'remoteCameraUserIds' | 'localCameraActive'
>

/** The one record of shared screens that every window sees, and what three of its fields tell of. */
export class ShareStatus {
  /** In the order in which their shares began. */
  readonly remoteScreenSharers = new Set<string>()
  readonly remoteVideoAvailableUsers = new Set<string>()
  cameraPublishing = false
  /** Several members of the main room may share at once; else one share is shown at a time. */
  screenShareConcurrent = false
  /** Whose share was announced before the room's entry was answered. */
  pendingRemoteScreenShareUserId: string | null = null
  #shown: ShownShare = idleScreenShareState

  getScreenShareState(): ScreenShareState {
    return {
      ...this.#shown,
      remoteOwnerUserIds: [...this.remoteScreenSharers],
      remoteCameraUserIds: [...this.remoteVideoAvailableUsers],
      localCameraActive: this.cameraPublishing,
    }
  }

  updateScreenShareState(next: ShownShare): void {
    this.#shown = next
    this.emitScreenShareState()
  }

  /** Alone it is for changes of those three. */
  emitScreenShareState(): void {
    broadcast(trtcIpc.screenShareState, this.getScreenShareState())
  }

  /** The user's own share runs, or is about to. */
  get isLocal(): boolean {
    return this.#shown.local
  }

  get ownerUserId(): string | null {
    return this.#shown.ownerUserId
  }

  forgetOthers(): void {
    this.remoteScreenSharers.clear()
    this.remoteVideoAvailableUsers.clear()
    this.pendingRemoteScreenShareUserId = null
  }

  showRemoteShare(ownerUserId: string): void {
    const startedAt = Date.now()
    this.updateScreenShareState({
      ...idleScreenShareState,
      phase: 'sharing',
      ownerUserId,
      startedAt,
    })
  }

  showError(error: string): void {
    this.updateScreenShareState({ ...idleScreenShareState, phase: 'error', error })
  }

  showNobody(): void {
    this.updateScreenShareState(idleScreenShareState)
  }
}
