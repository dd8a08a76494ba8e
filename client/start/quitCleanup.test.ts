import { expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '@/client/core/bridge/testing/fakeAppBridge'
import { stopRealtimeSession } from '@/client/core/session/realtimeSession'
import { isAppShuttingDown } from '@/client/core/session/shutdownFlag'
import { clearSvgaCache } from '@/client/voice/effects/svgaResourceCache'
import { leaveForEnd } from '@/client/voice/session/voiceRoomSession'
import { performBeforeQuitCleanup } from './quitCleanup'

vi.mock('@/client/voice/session/voiceRoomSession')
vi.mock('@/client/voice/effects/svgaResourceCache')
vi.mock('@/client/core/session/realtimeSession')

test('two requests clean up once, and a step that fails holds up none of the others', async () => {
  const bridge = installFakeAppBridge()
  vi.mocked(leaveForEnd).mockRejectedValue(new Error('no answer'))
  await Promise.all([performBeforeQuitCleanup(), performBeforeQuitCleanup()])

  expect(isAppShuttingDown()).toBe(true)
  expect(leaveForEnd).toHaveBeenCalledOnce()
  expect(stopRealtimeSession).toHaveBeenCalledExactlyOnceWith({ reason: 'before-quit' })
  expect(clearSvgaCache).toHaveBeenCalledOnce()
  expect(bridge.log.write).toHaveBeenCalledWith(
    'error',
    '应用',
    'no answer',
    expect.objectContaining({ step: 'leaveClubRoom' }),
  )
})
