/*
 * Routes a page's view to one of three render pipelines and checks first whether it may be shown.
 * The main one serves the main room, the other two the sub rooms in which the user publishes or
 * watches. attachScreenShareView compares the sub room and picks the pipeline, whose
 * validateAttach then applies the rules for that room against the shared status. Accepting a
 * remote screen in the main room can also change whose share is shown.
 */
import type { MessagePortMain } from 'electron'
import type { ScreenShareRenderAttach } from '@/shared/ipc/TrtcIpc'
import type { MediaEngine } from '../mediaEngine'
import {
  type RenderPipelineHost,
  type RenderTarget,
  ScreenShareRenderPipeline,
} from '../render/ScreenShareRenderPipeline'
import { type SdkInstance, SdkStream, type SdkStreamType } from '../sdk/contract'
import type { ShareStatus } from './ShareStatus'
import type { SubRooms } from './SubRooms'

const shareEnded = '本地屏享已结束'

/** Shows pages what an SDK instance carries: one pipeline for each, and rules who may see what. */
export class ShareRenders {
  readonly main: ScreenShareRenderPipeline
  readonly publisher: ScreenShareRenderPipeline
  readonly viewer: ScreenShareRenderPipeline

  constructor(
    private readonly engine: MediaEngine,
    private readonly status: ShareStatus,
    private readonly rooms: SubRooms,
  ) {
    this.main = this.#createPipeline({
      ensureRenderCloud: () => engine.ensureInRoomCloud(),
      getCloud: () => engine.cloud,
      validateAttach: (target) => this.#validateMainRenderAttach(target),
      isPrimaryRemoteView: (userId) => status.ownerUserId === userId,
    })
    this.publisher = this.#createPipeline({
      ...instanceOf(() => rooms.publisher.instance, '屏享子房间未就绪'),
      validateAttach: ({ streamType }) => this.#validateLocal(streamType),
    })
    this.viewer = this.#createPipeline({
      ...instanceOf(() => rooms.viewer.instance, '屏享观看子房间未就绪'),
      validateAttach: ({ userId }) => {
        const { subViewTargetUserId } = rooms
        // Without a target any user is accepted; with one, a page that still asks for the previous
        // user is turned away.
        if (subViewTargetUserId && userId !== subViewTargetUserId) {
          throw new Error('观看目标已切换，请重试')
        }
      },
    })
  }

  attachScreenShareView(payload: ScreenShareRenderAttach, port: MessagePortMain): void {
    const { subRoomId, local } = payload
    const side = local ? 'publisher' : 'viewer'
    // The id must be that of the room entered on the same side. A page that kept share-1 after a
    // switch to share-2 would otherwise be shown the new room under the old id.
    if (subRoomId && this.rooms[side].subRoomId !== subRoomId) {
      throw new Error('屏享子房间会话不存在或已切换')
    }
    this[subRoomId ? side : 'main'].attach(payload, port)
  }

  /**
   * The host is spread last, so its entries replace the defaults. The main pipeline does this with
   * isPrimaryRemoteView, which compares with the current owner there and is true for the sub
   * rooms.
   */
  #createPipeline(host: PipelineSide): ScreenShareRenderPipeline {
    return new ScreenShareRenderPipeline({
      // Read when asked, not when the pipeline is built, and empty as long as no user is set.
      selfUserId: () => this.engine.state.userId ?? '',
      isPrimaryRemoteView: () => true,
      onRenderStats: (stats) => this.engine.emitEvent('screenShareRenderStats', stats),
      ...host,
    })
  }

  #validateMainRenderAttach({ userId, local, streamType }: RenderTarget): void {
    const isScreen = streamType === SdkStream.SCREEN
    if (local) {
      if (isScreen && userId !== this.engine.state.userId) throw new Error(shareEnded)
      this.#validateLocal(streamType)
    } else if (isScreen) this.#validateRemoteScreen(userId)
    else if (!this.status.remoteVideoAvailableUsers.has(userId)) {
      throw new Error('远端摄像头流不可用')
    }
  }

  /** Where several may share, looking at one makes him the one who is shown. */
  #validateRemoteScreen(userId: string): void {
    const { ownerUserId, isLocal, screenShareConcurrent, remoteScreenSharers } = this.status
    // The share already shown needs no further check and no change of owner.
    if (ownerUserId === userId) return
    if (!screenShareConcurrent || !remoteScreenSharers.has(userId)) {
      throw new Error('远端屏享已结束')
    }
    // While the user shares himself, the view is allowed but he stays the owner. Otherwise this
    // changes the shared status in the middle of a check, so validating a remote screen isn't free
    // of effects.
    if (!isLocal) this.status.showRemoteShare(userId)
  }

  /**
   * Used for the main room and the publisher's sub room alike, as both flags hold wherever the
   * stream is published.
   */
  #validateLocal(streamType: SdkStreamType): void {
    const { isLocal, cameraPublishing } = this.status
    if (streamType === SdkStream.SCREEN && !isLocal) throw new Error(shareEnded)
    if (streamType === SdkStream.CAMERA && !cameraPublishing) throw new Error('本地摄像头流未启动')
  }
}

type PipelineSide = Pick<RenderPipelineHost, 'ensureRenderCloud' | 'getCloud' | 'validateAttach'> &
  Partial<RenderPipelineHost>

const instanceOf = (getCloud: () => SdkInstance | null, missing: string) => ({
  getCloud,
  // For callers that can't go on without an instance: it throws the given message where getCloud
  // would return null.
  ensureRenderCloud() {
    const cloud = getCloud()
    if (!cloud) throw new Error(missing)
    return cloud
  },
})
