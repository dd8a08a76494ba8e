import { expect, test } from 'vitest'
import type { ScreenShareFps, ScreenShareResolution } from '@/shared/trtc/screenShareQuality'
import { baseEncoderProfile, buildSubStreamEncoderParam } from './encoderParams'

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
