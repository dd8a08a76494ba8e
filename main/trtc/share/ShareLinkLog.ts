/*
 * Turns the SDK's statistics into one flat record about the shown share, judges it and logs it at
 * a limited pace. ShareLinkLog holds the resolution and rate to measure against; handleStatistics
 * builds the record from them, asks for the verdict and then decides by the time of the last
 * report whether to write. A degraded link goes out as a warning, a good one as a diagnostic
 * trace.
 */
import type { ScreenShareState } from '@/shared/ipc/TrtcIpc'
import { traceDiagnostic } from '@/shared/log/traceDiagnostic'
import {
  getScreenSharePreset,
  type ScreenShareFps,
  type ScreenShareResolution,
} from '@/shared/trtc/screenShareQuality'
import { createMainLogger } from '../../utils/mainLogger'
import { SdkStream } from '../sdk/contract'
import type { TrtcStatistics, TrtcStreamStatistics } from '../statistics'

const logger = createMainLogger('TRTC')
const degradedIntervalMs = 5000
const intervalMs = 10_000

interface ScreenShareLinkStats extends Omit<TrtcStreamStatistics, 'userId' | 'streamType'> {
  ownerUserId: string
  direction: 'uplink' | 'downlink'
  resolution: ScreenShareResolution | null
  fps: ScreenShareFps
  /** What the own share should reach; 0 for shares of others. */
  targetWidth: number
  targetHeight: number
  targetFps: number
  targetBitrate: number
  minBitrate: number
  upLoss: number
  downLoss: number
  rtt: number
}

/**
 * Zeros switch the target checks off: no rate or bitrate is below 0, and sizes are compared when
 * all four are above 0.
 */
const noTarget = { width: 0, height: 0, fps: 0, bitrate: 0, minBitrate: 0 }

export function buildScreenShareLinkStats(
  { localStreams, remoteStreams, upLoss, downLoss, rtt }: TrtcStatistics,
  ownerUserId: string,
  local: boolean,
  resolution: ScreenShareResolution | null,
  fps: ScreenShareFps,
): ScreenShareLinkStats {
  const target = resolution ? getScreenSharePreset(resolution, fps) : noTarget
  const screens = (local ? localStreams : remoteStreams).filter(
    ({ streamType }) => streamType === SdkStream.SCREEN,
  )
  // The own screen stream is taken without looking at its user id; that of somebody else must
  // match the owner once blanks around the id are trimmed.
  const stream = local ? screens[0] : screens.find(({ userId }) => userId.trim() === ownerUserId)
  // A stream that isn't in the statistics yields zeros, which the verdict reads as not measured,
  // not as bad.
  return {
    ownerUserId,
    direction: local ? 'uplink' : 'downlink',
    resolution,
    fps,
    targetWidth: target.width,
    targetHeight: target.height,
    targetFps: target.fps,
    targetBitrate: target.bitrate,
    minBitrate: target.minBitrate,
    upLoss,
    downLoss,
    rtt,
    width: stream?.width ?? 0,
    height: stream?.height ?? 0,
    frameRate: stream?.frameRate ?? 0,
    videoBitrate: stream?.videoBitrate ?? 0,
    videoPacketLoss: stream?.videoPacketLoss ?? 0,
    remoteNetworkUplinkLoss: stream?.remoteNetworkUplinkLoss ?? 0,
    remoteNetworkRtt: stream?.remoteNetworkRtt ?? 0,
    videoBlockRate: stream?.videoBlockRate ?? 0,
  }
}

export function isScreenShareLinkDegraded(stats: ScreenShareLinkStats): boolean {
  const { upLoss, downLoss, videoPacketLoss, remoteNetworkUplinkLoss, videoBlockRate } = stats
  const { width, height, targetWidth, targetHeight } = stats
  // One unknown size, sent or targeted, is enough to skip the comparison of sizes.
  const hasSizes = Math.min(width, height, targetWidth, targetHeight) > 0
  // One reason suffices. With a target of 1920 x 1080, a picture of 1600 x 1080 is degraded by its
  // width alone.
  return (
    Math.max(upLoss, downLoss, videoPacketLoss, remoteNetworkUplinkLoss, videoBlockRate) >= 5 ||
    (stats.frameRate > 0 && stats.frameRate < 0.8 * stats.targetFps) ||
    (stats.videoBitrate > 0 && stats.videoBitrate < stats.minBitrate) ||
    (hasSizes && (width < targetWidth || height < targetHeight))
  )
}

/** Writes down now and then how the shown share gets over the network. */
export class ShareLinkLog {
  screenShareResolution: ScreenShareResolution | null = null
  screenShareFps: ScreenShareFps = 30
  /**
   * 0 lies so far back that the next report passes either interval.
   */
  #lastLogAt = 0

  /** Another share, or other settings: the next report is written down at once. */
  restart(resolution: ScreenShareResolution | null = null, fps: ScreenShareFps = 30): void {
    this.screenShareResolution = resolution
    this.screenShareFps = fps
    this.#lastLogAt = 0
  }

  handleStatistics(statistics: TrtcStatistics, { ownerUserId, local }: ScreenShareState): void {
    if (!ownerUserId) return
    const { screenShareResolution, screenShareFps } = this
    const stats = buildScreenShareLinkStats(
      statistics,
      ownerUserId,
      local,
      screenShareResolution,
      screenShareFps,
    )
    const degraded = isScreenShareLinkDegraded(stats)
    const now = Date.now()
    // Both intervals count from the same last report. If that was 6 s ago, a degraded link is
    // written down now, while a good one waits another 4 s.
    if (now - this.#lastLogAt < (degraded ? degradedIntervalMs : intervalMs)) return
    this.#lastLogAt = now
    if (degraded) logger.warn('TRTC 屏幕共享链路质量下降', { ...stats })
    else traceDiagnostic('TRTC', 'TRTC 屏幕共享链路统计', { ...stats })
  }
}
