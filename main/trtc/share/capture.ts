import type { ScreenShareSettings } from '@/shared/ipc/TrtcIpc'
import { errorText } from '@/shared/utils/errorText'
import { createMainLogger } from '../../utils/mainLogger'
import { clampPercent } from '../audio/audioProcessing'
import { storedVoice } from '../audio/storedVoice'
import { type CaptureSourceEntry, type SdkInstance, SdkStream } from '../sdk/contract'
import {
  baseEncoderProfile,
  buildScreenCaptureProperty,
  buildSubStreamEncoderParam,
  fullCaptureRect,
} from './encoderParams'

const logger = createMainLogger('TRTC')
const clarityFirst = { preference: 2, controlMode: 1 }

type CaptureOperation = 'selectCaptureTarget' | 'startScreenCapture' | 'setSubStreamEncoderParam'
type CapturingSdk = SdkInstance & Required<Pick<SdkInstance, CaptureOperation>>

export const canCapture = (cloud: SdkInstance | null): cloud is CapturingSdk =>
  Boolean(cloud?.selectCaptureTarget && cloud.startScreenCapture && cloud.setSubStreamEncoderParam)

export function captureOnMainInstance(
  cloud: CapturingSdk,
  source: CaptureSourceEntry,
  settings: ScreenShareSettings,
): void {
  selectSource(cloud, source, settings)
  try {
    cloud.setNetworkQosParam?.(clarityFirst)
  } catch (error) {
    const meta = { error: errorText(error) }
    logger.warn('TRTC 屏幕共享保清晰 QoS 设置失败，继续启动屏享', meta)
  }
  setBaseEncoder(cloud, settings)
  startCapture(cloud, settings)
}

export function captureInSubRoom(
  cloud: CapturingSdk,
  source: CaptureSourceEntry,
  settings: ScreenShareSettings,
): void {
  cloud.setNetworkQosParam?.(clarityFirst)
  setBaseEncoder(cloud, settings)
  selectSource(cloud, source, settings)
  startCapture(cloud, settings)
  if (settings.systemAudio) startSystemAudio(cloud)
}

/** A running capture changes its source and its encoder without a pause. */
export function changeCapture(
  cloud: CapturingSdk,
  source: CaptureSourceEntry,
  settings: ScreenShareSettings,
): void {
  setBaseEncoder(cloud, settings)
  selectSource(cloud, source, settings)
}

export function startSystemAudio(cloud: SdkInstance): void {
  cloud.startSystemAudioLoopback?.()
  cloud.setSystemAudioLoopbackVolume?.(clampPercent(storedVoice().loopbackVolume))
}

function selectSource(
  cloud: CapturingSdk,
  source: CaptureSourceEntry,
  settings: ScreenShareSettings,
): void {
  cloud.selectCaptureTarget(source, fullCaptureRect(), buildScreenCaptureProperty(settings))
}

function startCapture(cloud: CapturingSdk, settings: ScreenShareSettings): void {
  cloud.startScreenCapture(SdkStream.SCREEN, toEncoderParam(settings))
  // A capture that starts may bring the SDK's own values along.
  setBaseEncoder(cloud, settings)
}

function setBaseEncoder(cloud: CapturingSdk, settings: ScreenShareSettings): void {
  cloud.setSubStreamEncoderParam(toEncoderParam(settings))
}

function toEncoderParam(settings: ScreenShareSettings) {
  const { resolution, fps } = baseEncoderProfile(settings.resolution, settings.fps)
  return buildSubStreamEncoderParam(resolution, fps)
}
