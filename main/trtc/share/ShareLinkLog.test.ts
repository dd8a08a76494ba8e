/*
 * Checks when the statistics of a share count as degraded, from raw SDK fields through
 * normalizeTrtcStatistics and buildScreenShareLinkStats to the verdict. Each case changes one or
 * two values of a good stream.
 */
import { expect, test } from 'vitest'
import { normalizeTrtcStatistics } from '../statistics'
import { buildScreenShareLinkStats, isScreenShareLinkDegraded } from './ShareLinkLog'

const good = { width: 1920, height: 1080, frameRate: 28, videoBitrate: 4000 }

// An own share at 30 fps has to reach 0.8 * 30 = 24 frames, so 28 pass and 20 fail. Loss counts
// from 5 on, so 4 passes.
test.each<[string, boolean, object, object]>([
  ['a good own share', false, {}, { local: true }],
  ['one that loses 5 of 100 packets', true, { upLoss: 5 }, { local: true }],
  ['one that loses 4 of 100 packets', false, { upLoss: 4 }, { local: true }],
  ['one that is smaller than it should be', true, {}, { local: true, width: 1600 }],
  ['one with few frames', true, {}, { local: true, frameRate: 20 }],
  ['one with too few bits', true, {}, { local: true, videoBitrate: 1500 }],
  ['a small one of somebody else', false, {}, { width: 320, frameRate: 5 }],
  ['one of somebody else that halts', true, {}, { videoBlockRate: 6 }],
])('%s is degraded: %o', (_share, expected, network, { local = false, ...stream }: StreamCase) => {
  const streams = [{ userId: 't_2', streamType: 2, ...good, ...stream }]
  const statistics = normalizeTrtcStatistics({
    ...network,
    [local ? 'localStatisticsArray' : 'remoteStatisticsArray']: streams,
  })
  // Shares of others get no resolution and thus no target, which is why 320 wide at 5 frames is
  // still fine.
  const resolution = local ? '1080p' : null
  const stats = buildScreenShareLinkStats(statistics, 't_2', local, resolution, 30)
  expect(isScreenShareLinkDegraded(stats)).toBe(expected)
})

interface StreamCase {
  local?: boolean
}
