import type { ScreenShareStartRequest } from '@/shared/ipc/TrtcIpc'
import {
  capExperimentalFps,
  getScreenSharePreset,
  type ScreenShareFps,
  type ScreenShareResolution,
  screenShareQualityProfiles,
} from '@/shared/trtc/screenShareQuality'

/** The large resolutions start as 1080p; what they really reach is tried out while sharing. */
export function baseEncoderProfile(
  resolution: ScreenShareResolution,
  fps: ScreenShareFps,
): { resolution: ScreenShareResolution; fps: ScreenShareFps } {
  return screenShareQualityProfiles[resolution].experimental
    ? { resolution: '1080p', fps: capExperimentalFps(fps) }
    : { resolution, fps }
}

export function buildSubStreamEncoderParam(resolution: ScreenShareResolution, fps: ScreenShareFps) {
  const { videoResolution, bitrate, minBitrate } = getScreenSharePreset(resolution, fps)
  return {
    videoResolution,
    /** Landscape. */
    resMode: 0,
    videoFps: fps,
    videoBitrate: bitrate,
    minVideoBitrate: minBitrate,
    enableAdjustRes: false,
  }
}

/** No edges select the whole source. */
export const fullCaptureRect = () => ({ left: 0, top: 0, right: 0, bottom: 0 })

export const buildScreenCaptureProperty = ({
  captureMouse,
  captureChildWindow,
}: Pick<ScreenShareStartRequest, 'captureMouse' | 'captureChildWindow'>) => ({
  enableCaptureMouse: captureMouse !== false,
  enableHighLight: true,
  enableHighPerformance: true,
  highLightColor: 0,
  highLightWidth: 0,
  enableCaptureChildWindow: captureChildWindow === true,
})
