import { join } from 'node:path'
import type {
  ScreenShareSettings,
  ScreenShareStartRequest,
  ScreenShareUpdateRequest,
} from '@/shared/ipc/TrtcIpc'
import {
  capExperimentalFps,
  getScreenSharePreset,
  type ScreenShareFps,
  type ScreenShareResolution,
  screenShareQualityProfiles,
} from '@/shared/trtc/screenShareQuality'
import { errorText } from '@/shared/utils/errorText'
import { createMainLogger } from '../../utils/mainLogger'
import type { CaptureRect, ScreenCaptureProperty, VideoEncoderParam } from '../sdk/contract'
import { defineTypesName, load, trtcSdkDir } from '../sdk/sdkPackage'

type ParameterClass = new (...values: unknown[]) => object

const logger = createMainLogger('TRTC')
let classes: Record<string, unknown> | undefined

/** The SDK's module of parameter classes, or an empty one. */
function loadTrtcDefineTypes(): Record<string, unknown> {
  try {
    return load(join(trtcSdkDir(), defineTypesName))
  } catch (error) {
    logger.warn('TRTC 定义模块加载失败，回退到普通参数对象', { error: errorText(error) })
    return {}
  }
}

/** The SDK likes its own classes best, and takes plain records with the same fields. */
function toSdkParameter<Fields extends object>(className: string, fields: Fields): Fields {
  classes ??= loadTrtcDefineTypes()
  const Parameter = classes[className]
  if (typeof Parameter !== 'function') return fields
  return Object.assign(new (Parameter as ParameterClass)(...Object.values(fields)), fields)
}

export const normalizeScreenShareSettings = ({
  resolution,
  fps = 30,
  captureMouse = true,
  captureChildWindow = true,
  systemAudio = false,
}: ScreenShareStartRequest | ScreenShareUpdateRequest): ScreenShareSettings => ({
  resolution,
  fps,
  captureMouse,
  captureChildWindow,
  systemAudio,
})

/** The large resolutions start as 1080p; what they really reach is tried out while sharing. */
export function baseEncoderProfile(
  resolution: ScreenShareResolution,
  fps: ScreenShareFps,
): { resolution: ScreenShareResolution; fps: ScreenShareFps } {
  return screenShareQualityProfiles[resolution].experimental
    ? { resolution: '1080p', fps: capExperimentalFps(fps) }
    : { resolution, fps }
}

export function buildSubStreamEncoderParam(
  resolution: ScreenShareResolution,
  fps: ScreenShareFps,
): VideoEncoderParam {
  const { videoResolution, bitrate, minBitrate } = getScreenSharePreset(resolution, fps)
  return toSdkParameter('TRTCVideoEncParam', {
    videoResolution,
    /** Landscape. */
    resMode: 0,
    videoFps: fps,
    videoBitrate: bitrate,
    minVideoBitrate: minBitrate,
    enableAdjustRes: false,
  })
}

/** No edges select the whole source. */
export const fullCaptureRect = (): CaptureRect =>
  toSdkParameter('Rect', { left: 0, top: 0, right: 0, bottom: 0 })

export const buildScreenCaptureProperty = ({
  captureMouse,
  captureChildWindow,
}: Pick<ScreenShareSettings, 'captureMouse' | 'captureChildWindow'>): ScreenCaptureProperty =>
  toSdkParameter('TRTCScreenCaptureProperty', {
    enableCaptureMouse: captureMouse,
    enableHighLight: true,
    enableHighPerformance: true,
    highLightColor: 0,
    highLightWidth: 0,
    enableCaptureChildWindow: captureChildWindow,
  })
