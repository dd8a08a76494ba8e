/*
 * Runs whole shares against a fake engine with fake timers to see how the quality is tried,
 * confirmed or given up. The statistics that the tests feed in stand for what the SDK sends, and
 * the recorded calls show what the encoder was told. The table before them checks the size rule by
 * itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pass, screenRequest, sharingEngine } from '../testing/sharingEngine'
import { isPictureLargeEnough } from './ShareQuality'

vi.mock('../../ipc/broadcast')

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

// The bar is 60% of the area that the source can fill. A full screen in 1080p needs 0.6 * 1920 *
// 1080 = 1,244,160 pixels, and 1600 x 900 has 1,440,000. An upright one fits as about 608 x 1080,
// so it needs some 394,000, and 304 x 540 with 164,160 falls short.
test.each<[string, Parameters<typeof isPictureLargeEnough>, boolean]>([
  ['1600 x 900 of a full screen', [side(1600, 900), '1080p', side(1920, 1080)], true],
  ['1024 x 640 of a small window', [side(1024, 640), '1080p', side(1280, 800)], true],
  ['960 x 540 of a full screen', [side(960, 540), '720p', side(1920, 1080)], false],
  ['960 x 540 of an unknown source', [side(960, 540), '720p'], false],
  ['608 x 1080 of an upright screen', [side(608, 1080), '1080p', side(1080, 1920)], true],
  ['1920 x 540 of two screens in a row', [side(1920, 540), '1080p', side(3840, 1080)], true],
  ['304 x 540 of an upright screen', [side(304, 540), '1080p', side(1080, 1920)], false],
])('%s is large enough: %o', (_picture, values, expected) => {
  expect(isPictureLargeEnough(...values)).toBe(expected)
})

function side(width: number, height: number) {
  return { width, height }
}

/** What the SDK reports of the shared screen. */
const sent = (width: number, height: number, frameRate: number) => ({
  localStatisticsArray: [{ userId: 't_1001', streamType: 2, width, height, frameRate }],
})

const original = { ...screenRequest, resolution: '4k', fps: 60 } as const

/** What the encoder was told, in order. */
const encoders = ({ main }: Awaited<ReturnType<typeof sharingEngine>>) =>
  main.calls.flatMap(([name, param]) => {
    // The experimental call takes a JSON string, parsed here so that it can be compared by its
    // fields.
    if (name === 'callExperimentalAPI') return [JSON.parse(`${param}`)]
    if (name !== 'setSubStreamEncoderParam') return []
    const { videoResolution, videoFps } = param as Record<string, number>
    return [[videoResolution, videoFps]]
  })

test('the largest quality falls back step by step until the share stops', async () => {
  const engine = await sharingEngine()
  const { share, main } = engine
  await share.startScreenShare(original)
  await pass(50)
  // Drops the calls of the first attempt, so the encoder list below begins with the second.
  main.calls.length = 0
  const seen = [share.getScreenShareState().quality]
  for (const _attempt of [2, 3]) {
    // 640 x 360 is too small for 4k and for 1080p alike, so each attempt runs into its 8 s limit.
    main.say('onStatistics', sent(640, 360, 30))
    await pass(8000)
    seen.push(share.getScreenShareState().quality)
  }
  // The second entry looks like the first because only the codec has changed, which doesn't count
  // as a fallback. The third has given up 4k and 60 frames.
  expect(seen).toMatchObject([
    { phase: 'verifying', activeResolution: '4k', activeFps: 60, fallback: false },
    { phase: 'verifying', activeResolution: '4k', activeFps: 60, fallback: false },
    { phase: 'verifying', activeResolution: '1080p', activeFps: 30, fallback: true },
  ])
  const experiment = (codecType: number) => ({
    api: 'setVideoEncodeParamEx',
    params: {
      codecType,
      videoWidth: 3840,
      videoHeight: 2160,
      videoFps: 60,
      videoBitrate: 20_000,
      minVideoBitrate: 10_000,
      streamType: 2,
    },
  })
  // Each experimental call comes after a standard one at 1080p and 30 frames. The last pair is the
  // final attempt, which uses the standard encoder alone.
  expect(encoders(engine)).toEqual([[114, 30], experiment(0), [114, 30]])

  // The third attempt times out with nothing left to try, and that ends the share.
  await pass(8000)
  expect(share.getScreenShareState()).toMatchObject({
    phase: 'error',
    error: '当前设备或网络无法维持 1080P 画质，屏幕共享已停止',
  })
  main.calls.length = 0
  share.getScreenCaptureSources()
  await share.startScreenShare(original)
  await pass(50)
  // A new share begins with codec 1 again, not where the last one gave up.
  expect(encoders(engine)).toEqual([[114, 30], [114, 30], [114, 30], experiment(1)])
})

// Both experimental attempts throw here and are skipped at once, without their 8 s, so 1080p at 30
// is already running when the statistics arrive. 20 frames don't reject it; they are reported as
// the active rate.
test('a picture that is large enough confirms the quality, whatever its rate', async () => {
  const broken = () => {
    throw new Error('not supported')
  }
  const { share, main } = await sharingEngine({ callExperimentalAPI: broken })
  await share.startScreenShare(original)
  await pass(50)
  main.say('onStatistics', sent(1920, 1080, 20))
  expect(share.getScreenShareState()).toMatchObject({
    phase: 'sharing',
    settings: { resolution: '1080p', fps: 30 },
    quality: {
      session: 1,
      phase: 'confirmed',
      requestedResolution: '4k',
      activeResolution: '1080p',
      requestedFps: 60,
      activeFps: 20,
      width: 1920,
      height: 1080,
      fallback: true,
    },
  })
  // Far beyond 8 s: had the confirmation left its timer running, the share would have stopped by
  // now.
  await pass(60_000)
  expect(share.getScreenShareState().phase).toBe('sharing')
})

test('other settings begin anew, and the time of the old ones no longer counts', async () => {
  const { share, main } = await sharingEngine()
  await share.startScreenShare(screenRequest)
  await pass(6000)
  await share.updateScreenShare({ resolution: '720p' })
  // 12 s have passed in all, but only 6 s since the new settings, so their attempt is still open.
  await pass(6000)
  main.say('onStatistics', sent(1280, 720, 28))
  await pass(60_000)
  expect(share.getScreenShareState()).toMatchObject({
    phase: 'sharing',
    quality: { session: 2, phase: 'confirmed', fallback: false },
  })
})
