import { expect, test, vi } from 'vitest'
import { installFakeAppBridge } from '../core/bridge/fakeAppBridge'
import { stopRealtimeSession } from '../core/session/realtimeSession'
import { isAppShuttingDown } from '../core/session/shutdownFlag'
import { clearSvgaCache, leaveVoiceRoom } from '../pending'
import { performBeforeQuitCleanup } from './quitCleanup'

vi.mock('../pending')
vi.mock('../core/session/realtimeSession')

test('two requests clean up once, and a step that fails holds up none of the others', async () => {
  const bridge = installFakeAppBridge()
  vi.mocked(leaveVoiceRoom).mockRejectedValue(new Error('no answer'))
  await Promise.all([performBeforeQuitCleanup(), performBeforeQuitCleanup()])

  expect(isAppShuttingDown()).toBe(true)
  expect(leaveVoiceRoom).toHaveBeenCalledExactlyOnceWith({ skipLeaveMic: true, fast: true })
  expect(stopRealtimeSession).toHaveBeenCalledExactlyOnceWith({ reason: 'before-quit' })
  expect(clearSvgaCache).toHaveBeenCalledOnce()
  expect(bridge.log.write).toHaveBeenCalledWith(
    'error',
    '应用',
    'no answer',
    expect.objectContaining({ step: 'leaveClubRoom' }),
  )
})
