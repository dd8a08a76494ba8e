/*
 * Finds out which quality a share really reaches and steps down when it falls short. A wish
 * becomes a chain of attempts; each sets the encoder, publishes a verifying state and starts a
 * timer. Statistics with a large enough picture confirm the current attempt and end the
 * verification, while a timeout or an encoder error moves on to the next. When the chain is empty,
 * onExhausted is called. The one verification object and its timer are shared by all these steps,
 * so beginning anew first cancels both.
 */
import type { ScreenShareQuality } from '@/shared/ipc/TrtcIpc'
import {
  capExperimentalFps,
  getScreenSharePreset,
  type ScreenShareFps,
  type ScreenShareResolution,
  screenShareQualityProfiles,
} from '@/shared/trtc/screenShareQuality'
import { errorText } from '@/shared/utils/errorText'
import { createMainLogger } from '../../utils/mainLogger'
import { type SdkInstance, type SdkSize, SdkStream } from '../sdk/contract'
import type { TrtcStatistics } from '../statistics'
import { buildSubStreamEncoderParam } from './encoderParams'
import type { ShareLinkLog } from './ShareLinkLog'
import type { ShareStatus } from './ShareStatus'

const logger = createMainLogger('TRTC')
/**
 * For each attempt, not for the whole chain: three that all stay too small take 24 s.
 */
const attemptTimeoutMs = 8000

interface QualityAttempt {
  resolution: ScreenShareResolution
  fps: ScreenShareFps
  /** Of the SDK's experimental encoder; without one the standard encoder is meant. */
  codecType?: number
}

interface QualityVerification {
  session: number
  requested: QualityAttempt
  /** Absent when the SDK doesn't list it any more. */
  source?: SdkSize
  /**
   * Used up from the front, so the steps from one attempt to the next come to an end.
   */
  pendingAttempts: QualityAttempt[]
  current: QualityAttempt
}

/** What is tried for a wish, one after the other. */
function buildQualityAttemptChain(
  resolution: ScreenShareResolution,
  fps: ScreenShareFps,
): QualityAttempt[] {
  // Without the experimental encoder there is nothing to step down to: if this attempt fails, the
  // share ends.
  if (!screenShareQualityProfiles[resolution].experimental) return [{ resolution, fps }]
  // The two codecs are tried at full quality before resolution and rate are given up. For 4k at 60
  // that makes 4k/60 with codec 1, 4k/60 with codec 0, then 1080p/30.
  return [
    { resolution, fps, codecType: 1 },
    { resolution, fps, codecType: 0 },
    { resolution: '1080p', fps: capExperimentalFps(fps) },
  ]
}

/** Whether the picture that is sent comes near to what its source allows in this resolution. */
export function isPictureLargeEnough(
  sent: SdkSize,
  resolution: ScreenShareResolution,
  source?: SdkSize,
): boolean {
  const profile = screenShareQualityProfiles[resolution]
  // A source with a missing or zero side would spoil the divisions below, so the profile's own
  // size takes its place.
  const { width, height } = source?.width && source.height ? source : profile
  // The picture keeps its shape, so an upright screen is never as wide as the profile.
  const scale = Math.min(1, profile.width / width, profile.height / height)
  // Scale shrinks both sides, hence the square. A window of 1280 x 800 in 1080p isn't enlarged, so
  // it needs 0.6 * 1,024,000 = 614,400 pixels, and 1024 x 640 with 655,360 is enough. For 3840 x
  // 1080 the scale is 0.5, which leaves 1920 x 540 as the full picture.
  return sent.width * sent.height >= 0.6 * width * height * scale ** 2
}

/** Tries out which quality the user's share really reaches, the one he asked for first. */
export class ShareQuality {
  #verification: QualityVerification | null = null
  #timer?: NodeJS.Timeout
  /**
   * Counts verifications, not attempts: stepping down keeps the number, other settings raise it.
   */
  #session = 0

  constructor(
    private readonly status: ShareStatus,
    private readonly link: ShareLinkLog,
    private readonly getCaptureCloud: () => SdkInstance | null,
    private readonly onExhausted: () => void,
  ) {}

  beginScreenShareQualityVerification(
    resolution: ScreenShareResolution,
    fps: ScreenShareFps,
    source?: SdkSize,
  ): void {
    // The timer of the old settings would otherwise fire into the new verification and cost it an
    // attempt.
    this.cancelScreenShareQualityVerification()
    const requested = { resolution, fps }
    this.#verification = {
      session: ++this.#session,
      requested,
      source,
      pendingAttempts: buildQualityAttemptChain(resolution, fps),
      current: requested,
    }
    this.#advanceScreenShareQualityAttempt(this.#verification)
  }

  /**
   * With the verification gone, later statistics are ignored until another one begins.
   */
  cancelScreenShareQualityVerification(): void {
    clearTimeout(this.#timer)
    this.#verification = null
  }

  /** The sent size decides. The measured frame rate never rejects, it is only told. */
  evaluateScreenShareQuality({ localStreams }: TrtcStatistics): void {
    const verification = this.#verification
    const stream = localStreams.find(({ streamType }) => streamType === SdkStream.SCREEN)
    // Nothing is decided before the SDK reports a real size; until then the timer keeps running.
    if (!verification || !this.status.isLocal || !stream?.width || !stream.height) return
    const { session, requested, source, current } = verification
    const { resolution, fps, codecType } = current
    if (!isPictureLargeEnough(stream, resolution, source)) return

    // Ends the timer before the result is published, so a confirmed quality can't be timed out
    // later. The local variables still hold what is needed below.
    this.cancelScreenShareQualityVerification()
    // A measured rate that rounds to 0 says nothing, so the rate of the attempt is told instead.
    const activeFps = Math.round(stream.frameRate) || fps
    const { width, height } = stream
    // The right size at a low rate is a fallback too: of 60 requested frames 48 must arrive, of 30
    // it is 24.
    const fallback = isLess(current, requested) || activeFps < 0.8 * requested.fps
    logger.info('TRTC 屏享画质已确认', {
      session,
      requested: requested.resolution,
      requestedFps: requested.fps,
      active: resolution,
      activeFps,
      codecType,
      width,
      height,
      fallback,
    })
    // Settings take over the resolution and rate of the attempt, while the measured rate goes into
    // the quality alone. Settings that are absent stay absent.
    const { settings, ...state } = this.status.getScreenShareState()
    this.status.updateScreenShareState({
      ...state,
      settings: settings && { ...settings, resolution, fps },
      quality: {
        ...qualityOf(verification),
        phase: 'confirmed',
        activeFps,
        width,
        height,
        fallback,
      },
    })
  }

  #applyScreenShareQualityAttempt(
    verification: QualityVerification,
    attempt: QualityAttempt,
  ): void {
    const cloud = this.getCaptureCloud()
    if (!cloud) return
    const { resolution, fps, codecType } = attempt
    // Set before the encoder is touched, since the size check and the published state go by the
    // current attempt.
    verification.current = attempt
    // The link log measures against what is being tried; with the first wish as its target, a
    // fallback would be reported as degraded for its size.
    this.link.screenShareResolution = resolution
    this.link.screenShareFps = fps
    try {
      setEncoder(cloud, attempt)
    } catch (error) {
      const meta = { resolution, fps, codecType, error: errorText(error) }
      logger.warn('TRTC 屏享画质档位应用失败，进入下一档', meta)
      // An encoder that refuses is known at once, so the next attempt follows without waiting. No
      // timer has been set for this one.
      this.#advanceScreenShareQualityAttempt(verification)
      return
    }
    const { session, requested } = verification
    logger.info('TRTC 屏享画质确认开始', {
      session,
      requested: requested.resolution,
      requestedFps: requested.fps,
      resolution,
      fps,
      codecType,
      experimental: codecType !== undefined,
      bitrate: getScreenSharePreset(resolution, fps).bitrate,
    })
    this.status.updateScreenShareState({
      ...this.status.getScreenShareState(),
      quality: qualityOf(verification),
    })
    // At most one timer is pending: the next attempt starts after this one has fired or when the
    // encoder threw before it was set.
    this.#timer = setTimeout(() => {
      logger.warn('TRTC 屏享画质确认超时，实际尺寸未达标', { session, resolution, codecType })
      this.#advanceScreenShareQualityAttempt(verification)
    }, attemptTimeoutMs)
  }

  #advanceScreenShareQualityAttempt(verification: QualityVerification): void {
    const next = verification.pendingAttempts.shift()
    if (next) {
      this.#applyScreenShareQualityAttempt(verification, next)
      return
    }
    // Cleared before the callback, so that whatever it does finds no verification under way.
    this.cancelScreenShareQualityVerification()
    const requested = verification.requested.resolution
    logger.warn('TRTC 屏享画质回退链耗尽，停止共享', { requested })
    this.onExhausted()
  }
}

/**
 * Any difference counts, and the codec is left out: 4k at 60 with the other codec is still what
 * was asked for.
 */
const isLess = (attempt: QualityAttempt, requested: QualityAttempt) =>
  attempt.resolution !== requested.resolution || attempt.fps !== requested.fps

/**
 * The state while an attempt runs. Sizes stay 0 until a picture is confirmed, which then overrides
 * phase, rate, size and fallback.
 */
const qualityOf = ({ session, requested, current }: QualityVerification): ScreenShareQuality => ({
  session,
  phase: 'verifying',
  requestedResolution: requested.resolution,
  activeResolution: current.resolution,
  requestedFps: requested.fps,
  activeFps: current.fps,
  width: 0,
  height: 0,
  fallback: isLess(current, requested),
})

/** The standard encoder has to run for the experimental call to change it. */
function setEncoder(cloud: SdkInstance, { resolution, fps, codecType }: QualityAttempt): void {
  if (codecType === undefined || !cloud.callExperimentalAPI) {
    cloud.setSubStreamEncoderParam?.(buildSubStreamEncoderParam(resolution, fps))
    return
  }
  // Set to 1080p at the capped rate, whatever was asked for; the call below then raises it to the
  // real values.
  cloud.setSubStreamEncoderParam?.(buildSubStreamEncoderParam('1080p', capExperimentalFps(fps)))
  const { width, height, bitrate, minBitrate } = getScreenSharePreset(resolution, fps)
  const params = {
    codecType,
    videoWidth: width,
    videoHeight: height,
    videoFps: fps,
    videoBitrate: bitrate,
    minVideoBitrate: minBitrate,
    streamType: SdkStream.SCREEN,
  }
  cloud.callExperimentalAPI(JSON.stringify({ api: 'setVideoEncodeParamEx', params }))
}
