import { expect, test, vi } from 'vitest'
import type { ScreenShareFps, ScreenShareResolution } from '@/shared/trtc/screenShareQuality'
import { TRTCScreenCaptureProperty } from '@/standins/trtc-sdk/defineTypes'
import {
  baseEncoderProfile,
  buildScreenCaptureProperty,
  buildSubStreamEncoderParam,
  fullCaptureRect,
} from './encoderParams'

vi.mock('../sdk/sdkPackage', () => ({
  trtcSdkDir: () => '',
  defineTypesName: '',
  load: () => ({ TRTCScreenCaptureProperty }),
}))

test.each<[ScreenShareResolution, ScreenShareFps, number[]]>([
  ['720p', 60, [112, 60, 4000, 1600]],
  ['1080p', 60, [114, 60, 7000, 3000]],
  ['1440p', 15, [114, 15, 3000, 1200]],
  ['4k', 60, [114, 30, 4800, 2000]],
])('a share of %s at %i starts with the encoder %o', (wantedResolution, wantedFps, expected) => {
  const { resolution, fps } = baseEncoderProfile(wantedResolution, wantedFps)
  const param = buildSubStreamEncoderParam(resolution, fps)
  expect([
    param.videoResolution,
    param.videoFps,
    param.videoBitrate,
    param.minVideoBitrate,
  ]).toEqual(expected)
})

test('the SDK gets objects of its own classes where it has them', () => {
  const property = buildScreenCaptureProperty({ captureMouse: false, captureChildWindow: true })
  expect(property).toBeInstanceOf(TRTCScreenCaptureProperty)
  expect(property).toMatchObject({ enableCaptureMouse: false, enableCaptureChildWindow: true })
  expect(fullCaptureRect()).toEqual({ left: 0, top: 0, right: 0, bottom: 0 })
})
