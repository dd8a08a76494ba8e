/*
 * Tests PermissionService against mocked Electron calls, with the platform passed to the
 * constructor so that the outcome doesn't depend on the machine running the tests. One macOS
 * instance serves several tests, and since the mocks are reset before each, a test sets up the
 * answers it needs.
 */
import { desktopCapturer, shell, systemPreferences } from 'electron'
import { beforeEach, expect, test, vi } from 'vitest'
import { PermissionService } from './PermissionService'

vi.mock('electron', () => ({
  app: { isPackaged: false },
  desktopCapturer: { getSources: vi.fn() },
  shell: { openExternal: vi.fn() },
  systemPreferences: {
    getMediaAccessStatus: vi.fn(),
    askForMediaAccess: vi.fn(),
    isTrustedAccessibilityClient: vi.fn(),
  },
}))

const mac = new PermissionService('darwin')
const fail = () => {
  throw new Error('no')
}

beforeEach(() => vi.resetAllMocks())

test('outside macOS everything is granted and nothing is asked or opened', async () => {
  const windows = new PermissionService('win32')
  expect([
    windows.getMicrophoneStatus(),
    await windows.requestMicrophone(),
    await windows.getSystemAudioStatus(),
    windows.isAccessibilityTrusted(true),
  ]).toEqual(['granted', 'granted', 'granted', true])
  await windows.openSystemAudioSettings()
  await windows.openAccessibilitySettings()
  expect(shell.openExternal).not.toHaveBeenCalled()
})

// A row holds the reported status, the number of screens listed and the expected answer. One
// listed screen turns 'denied' into 'granted' and an unfamiliar status becomes 'unknown'. With
// undefined the query throws, which gives 'unknown' although a screen could be listed.
test.each([
  ['denied', 1, 'granted'],
  ['denied', 0, 'denied'],
  ['new in a later system', 0, 'unknown'],
  [undefined, 1, 'unknown'],
])('screen capture reported %s with %i screens listed is %s', async (status, screens, expected) => {
  vi.mocked(systemPreferences.getMediaAccessStatus).mockImplementation(
    status ? () => status as 'denied' : fail,
  )
  // Only the length of the list matters, so empty slots will do as sources.
  vi.mocked(desktopCapturer.getSources).mockResolvedValue(
    Array(screens) as Electron.DesktopCapturerSource[],
  )
  expect(await mac.getSystemAudioStatus()).toBe(expected)
})

test('questions that fail on macOS are answered all the same', async () => {
  vi.mocked(systemPreferences.getMediaAccessStatus).mockImplementation(fail)
  vi.mocked(systemPreferences.askForMediaAccess).mockRejectedValue(new Error('no'))
  vi.mocked(systemPreferences.isTrustedAccessibilityClient).mockImplementation(fail)
  expect(mac.getMicrophoneStatus()).toBe('unknown')
  expect(await mac.requestMicrophone()).toBe('unknown')
  expect(mac.isAccessibilityTrusted()).toBe(false)
})
