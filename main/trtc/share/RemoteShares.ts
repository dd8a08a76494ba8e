import type { TrtcState } from '@/shared/ipc/TrtcIpc'
import { createMainLogger } from '../../utils/mainLogger'
import type { MediaEngine } from '../mediaEngine'
import { SdkStream } from '../sdk/contract'
import type { LocalShare } from './LocalShare'
import type { ShareCameras } from './ShareCameras'
import type { ShareRenders } from './ShareRenders'
import type { ShareStatus } from './ShareStatus'

const logger = createMainLogger('TRTC')

/** The screens that other members of the main room share, and which of them is shown. */
export class RemoteShares {
  /** Where the share was announced that waits for the entry: that may be refused. */
  #announcedRoom: TrtcState['room'] = null

  constructor(
    private readonly engine: MediaEngine,
    private readonly status: ShareStatus,
    private readonly renders: ShareRenders,
    private readonly cameras: ShareCameras,
    private readonly local: LocalShare,
  ) {}

  setScreenShareMode(concurrent: boolean): void {
    const { status } = this
    if (status.screenShareConcurrent === concurrent) return
    status.screenShareConcurrent = concurrent
    status.remoteScreenSharers.clear()
    logger.info('TRTC 屏享并发模式已切换', { concurrent })
    status.emitScreenShareState()
  }

  handleRemoteScreenShareAvailable(userId: string, available: boolean): void {
    const { phase } = this.engine.state
    if (phase === 'entering') this.#rememberForEntry(userId, available)
    // A room that is being left may still speak of its shares.
    else if (phase !== 'inRoom') return
    else if (available) this.#handleShareBegun(userId)
    else this.#handleShareEnded(userId)
  }

  handleRoomEntered(): void {
    const userId = this.status.pendingRemoteScreenShareUserId
    this.status.pendingRemoteScreenShareUserId = null
    if (!userId || this.#announcedRoom !== this.engine.state.room) return
    logger.info('TRTC 进房后恢复待处理远端屏享', { userId })
    this.#handleShareBegun(userId)
  }

  handleRemoteUserLeft(userId: string): void {
    const { status } = this
    if (status.pendingRemoteScreenShareUserId === userId) {
      status.pendingRemoteScreenShareUserId = null
    }
    this.cameras.handleRemoteCameraAvailable(userId, false)
    const hadShare = status.remoteScreenSharers.delete(userId)
    if (this.#isShown(userId)) this.#showNextRemoteSharer()
    else if (hadShare) status.emitScreenShareState()
  }

  #rememberForEntry(userId: string, available: boolean): void {
    const { status } = this
    if (available) {
      status.pendingRemoteScreenShareUserId = userId
      this.#announcedRoom = this.engine.state.room
      logger.info('TRTC 远端屏享事件等待进房完成', { userId })
    } else if (status.pendingRemoteScreenShareUserId === userId) {
      status.pendingRemoteScreenShareUserId = null
      logger.info('TRTC 待处理远端屏享已取消', { userId })
    }
  }

  #handleShareBegun(userId: string): void {
    const { status } = this
    if (status.screenShareConcurrent) {
      status.remoteScreenSharers.add(userId)
      if (status.isLocal || (status.ownerUserId && status.ownerUserId !== userId)) {
        logger.info('TRTC 远端屏享登记（多人并发）', { userId })
        status.emitScreenShareState()
        return
      }
    } else if (status.isLocal) {
      if (!isBefore(userId, this.engine.state.userId ?? '')) return
      this.local.stopLocalScreenShare()
    }
    this.#show(userId)
  }

  #show(userId: string): void {
    const { status, renders } = this
    renders.main.releaseRemoteSubscribe(userId)
    status.remoteScreenSharers.add(userId)
    // The page attaches to the new stream.
    if (this.#isShown(userId)) renders.main.cleanup(SdkStream.SCREEN)
    this.local.link.screenShareResolution = null
    logger.info('TRTC 远端屏享可用', { userId })
    status.showRemoteShare(userId)
  }

  #handleShareEnded(userId: string): void {
    this.renders.main.releaseRemoteSubscribe(userId)
    this.status.remoteScreenSharers.delete(userId)
    if (this.#isShown(userId)) this.#showNextRemoteSharer()
    else this.status.emitScreenShareState()
  }

  #showNextRemoteSharer(): void {
    const next = this.#pickNextRemoteSharer()
    logger.info(next ? 'TRTC 远端屏享结束，重选主路径' : 'TRTC 远端屏享已结束', { next })
    if (next) this.status.showRemoteShare(next)
    else this.local.resetScreenShareState()
  }

  /** Rather the one whom the page looks at already. */
  #pickNextRemoteSharer(): string | undefined {
    const { screenShareConcurrent, remoteScreenSharers } = this.status
    if (!screenShareConcurrent) return undefined
    const session = this.renders.main.primarySubSession
    const isViewed = session && !session.local && remoteScreenSharers.has(session.userId)
    return isViewed ? session.userId : [...remoteScreenSharers][0]
  }

  #isShown(userId: string): boolean {
    return !this.status.isLocal && this.status.ownerUserId === userId
  }
}

/** Both sides have to keep the same one of two shares. Ids are texts: t_10 is before t_2. */
const isBefore = (userId: string, other: string) => userId.localeCompare(other) < 0
