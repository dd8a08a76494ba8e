/*
 * Puts captures, views and the room together behind the SDK's interface. Own pictures go from a
 * capture to the seat in the room and to the local views; those of others arrive in show and pass
 * only if their stream is watched. Starting or stopping a capture also publishes the stream, which
 * tells the room about it. The captures that run and the last watched pictures supply the
 * statistics that the timer of the base class asks for.
 */
import {
  type CaptureRect,
  type CaptureSourceEntry,
  type RenderCallback,
  type ScreenCaptureProperty,
  type SdkInstance,
  type SdkSize,
  SdkStream,
  type SdkStreamType,
  type VideoBufferBinding,
  type VideoEncoderParam,
} from '@/main/trtc/sdk/contract'
import { type Picture, watchKey } from '../platform/realtime/protocol'
import { Capture } from './Capture'
import { listSources } from './captureSources'
import { Views } from './Views'
import { WithSound } from './WithSound'

const ownCamera = { sourceId: 'camera', sourceName: '摄像头', width: 640, height: 480 }
/**
 * Filmed until selectCaptureTarget names another source.
 */
const wholeScreen = { sourceId: 'screen', sourceName: '', width: 1920, height: 1080 }

/**
 * By the SDK's resolution number; for others the encoder keeps its settings, rate and bitrate
 * included.
 */
const resolutions: Record<number, SdkSize> = {
  112: { width: 1280, height: 720 },
  114: { width: 1920, height: 1080 },
  116: { width: 2560, height: 1440 },
}

/**
 * Stands in for the realtime audio and video SDK: rooms with the people of the local platform,
 * levels in place of sound, moving test pictures in place of screens and cameras.
 */
export class TrtcCloud extends WithSound implements SdkInstance {
  private readonly camera = this.capture(SdkStream.CAMERA, ownCamera, 15)
  private readonly screen = this.capture(SdkStream.SCREEN, wholeScreen, 30)
  private readonly views = new Views()
  /** What came last of each watched stream. */
  private readonly watchedPictures = new Map<string, Picture | null>()

  setVideoRenderFPS(_fps: number): void {}
  setLogDirPath(_folder: string): void {}

  listCaptureSources(thumbnail: SdkSize, icon: SdkSize): CaptureSourceEntry[] {
    // A test that sets copies to 0 for this name gets an empty list.
    return this.changeOf('listCaptureSources').copies === 0 ? [] : listSources(thumbnail, icon)
  }

  selectCaptureTarget(
    source: CaptureSourceEntry,
    _rect: CaptureRect,
    _property: ScreenCaptureProperty,
  ): void {
    // Neither starts nor restarts the capture; one that runs shows the new source from its next
    // frame.
    this.screen.source = source
  }

  setSubStreamEncoderParam(param: VideoEncoderParam): void {
    const { videoResolution, videoFps: fps, videoBitrate: bitrate } = param
    const size = resolutions[videoResolution]
    if (size) this.screen.encode({ ...size, fps, bitrate })
  }

  callExperimentalAPI(request: string): void {
    // Here copies at 0 makes the call fail, so that a test can see how the client does without it.
    if (this.changeOf('callExperimentalAPI').copies === 0) throw new Error('not supported')
    const { api, params } = JSON.parse(request)
    // Other requests are accepted without effect.
    if (api !== 'setVideoEncodeParamEx') return
    const { videoWidth: width, videoHeight: height, videoFps: fps, videoBitrate: bitrate } = params
    this.screen.encode({ width, height, fps, bitrate })
  }

  startScreenCapture(streamType: SdkStreamType, param: VideoEncoderParam): void {
    // Set before the start, because the capture's timer takes its rate from the encoder at that
    // moment.
    this.setSubStreamEncoderParam(param)
    this.screen.start()
    this.publish({ screen: true })
    this.say('onScreenCaptureStarted')
    this.say('onSendFirstLocalVideoFrame', { streamType })
  }

  stopScreenCapture(): void {
    // Without this, stopping twice would report onScreenCaptureStopped twice.
    if (!this.screen.isRunning) return
    this.screen.stop()
    this.publish({ screen: false })
    this.say('onScreenCaptureStopped', { reason: 0 })
  }

  startLocalPreview(): void {
    this.camera.start()
    this.publish({ camera: true })
  }

  stopLocalPreview(): void {
    this.camera.stop()
    this.publish({ camera: false })
  }

  startRemoteView(userId: string, streamType: SdkStreamType): void {
    // Null means watched, but without a picture so far. Starting the same view again resets it, so
    // its next picture counts as the first once more.
    this.watchedPictures.set(watchKey(userId, streamType), null)
    // watch replaces the whole list, so all keys go along each time.
    this.watch([...this.watchedPictures.keys()])
  }

  stopRemoteView(userId: string, streamType: SdkStreamType): void {
    this.watchedPictures.delete(watchKey(userId, streamType))
    this.watch([...this.watchedPictures.keys()])
  }

  stopAllRemoteView(): void {
    this.watchedPictures.clear()
    this.watch([])
  }

  /**
   * Local and remote buffers share one set of views; the binding itself tells them apart.
   */
  setLocalVideoBuffer(...binding: VideoBufferBinding): void {
    this.views.bind(...binding)
  }

  setRemoteVideoBuffer(...binding: VideoBufferBinding): void {
    this.views.bind(...binding)
  }

  addLocalRenderCallback(_pixelFormat: number, callback: RenderCallback): void {
    this.views.listen('', callback)
  }

  removeLocalRenderCallback(_pixelFormat: number): void {
    this.views.stopListening('')
  }

  addRemoteRenderCallback(userId: string, _pixelFormat: number, callback: RenderCallback): void {
    this.views.listen(userId, callback)
  }

  override destroy(): void {
    // The captures have timers of their own, which the base class doesn't know and which would go
    // on delivering frames.
    this.camera.stop()
    this.screen.stop()
    super.destroy()
  }

  protected show(picture: Picture): void {
    const { userId, streamType, width, height } = picture
    const key = watchKey(userId, streamType)
    // Drops pictures that were still on their way when the view was stopped.
    if (!this.watchedPictures.has(key)) return
    const isFirst = !this.watchedPictures.get(key)
    this.watchedPictures.set(key, picture)
    // The first picture is only announced, with its size; drawing begins with the second.
    if (isFirst) this.say('onFirstVideoFrame', { userId, streamType, width, height })
    else this.views.show(picture, this.surroundings)
  }

  protected report(): void {
    const { rtt, loss, quality } = this.surroundings
    // Renames fps and bitrate to the statistics' field names and lets the rest, such as user and
    // size, through. Loss and round trip are the same for each stream, as they come from the
    // surroundings.
    const statisticsOf = ({ fps, bitrate, ...picture }: Picture) => ({
      ...picture,
      frameRate: fps,
      videoBitrate: bitrate,
      videoPacketLoss: loss,
      remoteNetworkUplinkLoss: loss,
      remoteNetworkRTT: rtt,
      videoBlockRate: 0,
    })
    const captures = [this.camera, this.screen].filter((capture) => capture.isRunning)
    // A stream without a picture yet has nothing to report and is left out.
    const watched = [...this.watchedPictures.values()].filter((picture) => picture !== null)
    this.say('onNetworkQuality', { localQuality: { quality } })
    this.say('onStatistics', {
      statistics: {
        rtt,
        upLoss: loss,
        downLoss: loss,
        localStatisticsArray: captures.map(({ picture }) => statisticsOf(picture)),
        remoteStatisticsArray: watched.map(statisticsOf),
      },
    })
  }

  private capture(streamType: number, source: typeof ownCamera, fps: number): Capture {
    const { width, height } = source
    // The surroundings are passed as a function and read anew for each picture, so a test can
    // change them while a capture runs.
    return new Capture(
      streamType,
      source,
      { width, height, fps, bitrate: 1000 },
      () => this.surroundings,
      (picture) => {
        // Without a seat only the room misses the picture; the local view works before entering
        // and while the connection is lost.
        this.stay?.seat?.show(picture)
        this.views.show(picture, this.surroundings)
      },
    )
  }
}
