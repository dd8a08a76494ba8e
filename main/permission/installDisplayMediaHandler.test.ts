/*
 * Checks which source the display media handler hands out, and to which page. The handler is
 * fetched from the fake session and called directly with a frame, and its answer is turned into a
 * promise. State carries over between the tests: the main window is opened once, and installing
 * for macOS replaces the handler for the tests after it.
 */
import { expect, test, vi } from 'vitest'
import { appWindows } from '../AppWindows'
import { desktopCapturer, fake, screen, session } from '../testing/fakeElectron'
import type { CaptureSourceEntry } from '../trtc/sdk/contract'
import { livingWindow } from '../windows/openWindows'
import { installDisplayMediaHandler } from './installDisplayMediaHandler'

vi.mock('electron', () => import('../testing/fakeElectron'))
vi.mock('electron-window-state', () => import('../testing/fakeWindowState'))

const window = { id: 'window:7', name: '游戏' }
const first = { id: 'screen:1', name: 'Screen 1', display_id: '11' }
const second = { id: 'screen:2', name: 'Screen 2', display_id: '12' }
const third = { id: 'screen:3', name: 'Screen 3', display_id: '13' }
const display = (id: number, width: number) => {
  const size = { width, height: 900 }
  return { id, size, workArea: { x: 0, y: 0, ...size }, scaleFactor: 2 }
}
/**
 * The ids correspond to the display_id of the screens above. Only display 13 differs in size, so
 * it can be told apart by its measurements.
 */
const displays = [display(11, 1600), display(12, 1600), display(13, 1440)]

let shared: Partial<CaptureSourceEntry> | undefined
const install = (platform: NodeJS.Platform) =>
  installDisplayMediaHandler(() => shared as CaptureSourceEntry, platform)
install('win32')

void appWindows.openMainAndCloseAuth()
const mainPage = fake(livingWindow('main')).webContents.mainFrame
// The primary display isn't the first in the list, so picking it can't be mistaken for the
// fallback to the first screen.
vi.spyOn(screen, 'getPrimaryDisplay').mockReturnValue(displays[1] as never)
vi.spyOn(screen, 'getAllDisplays').mockReturnValue(displays as never)

async function capture(frame: unknown, sources: unknown[] | Error) {
  // The result serves a single call and has to be queued before the request that uses it.
  if (sources instanceof Error) desktopCapturer.getSources.mockRejectedValueOnce(sources)
  else desktopCapturer.getSources.mockResolvedValueOnce(sources)
  return new Promise((answer) => answerRequest({ frame }, answer))
}

/**
 * Looks up lastCall on each request, so the handler installed most recently answers.
 */
const answerRequest = (request: { frame: unknown }, answer: (streams: unknown) => void) =>
  session.defaultSession.setDisplayMediaRequestHandler.mock.lastCall?.[0](request, answer)

const screens = [window, first, second, third]

// A window is found by its trimmed title, and a closed one falls back to the first screen. The
// main screen is display 12. Display 13 is 1440 by 900 at scale factor 2, so it also matches 2880
// by 1800. With no screen listed, the first source is taken.
test.each<[typeof shared, unknown[], unknown]>([
  [undefined, screens, first],
  [{ type: 0, sourceName: ' 游戏 ' }, screens, window],
  [{ type: 0, sourceName: '已关闭' }, screens, first],
  [{ type: 1, sourceName: '显示器 1', isMainScreen: true }, screens, second],
  [{ type: 1, sourceName: '显示器 3', width: 2880, height: 1800 }, screens, third],
  [{ type: 1, sourceName: '显示器 3', width: 1440, height: 900 }, screens, third],
  [undefined, [window], window],
])('sharing %o, the recorder gets the source %#', async (source, sources, video) => {
  shared = source
  expect(await capture(mainPage, sources)).toEqual({ video, audio: 'loopback' })
})

test('macOS has no sound to give', async () => {
  install('darwin')
  expect(await capture(mainPage, [window])).toEqual({ video: window })
})

test('nothing to capture fails the request', async () => {
  expect(await capture(mainPage, [])).toBeNull()
  expect(await capture(mainPage, new Error('denied'))).toBeNull()
})

test('no other page ever sees the screen', async () => {
  const web = fake(appWindows.openWebWindow('https://a.example/'))
  const message = fake(appWindows.openMessageWindow())
  // Forgets the calls of earlier tests, so the last check proves that nothing was even listed for
  // these frames.
  desktopCapturer.getSources.mockClear()
  for (const frame of [web.webContents.mainFrame, message.webContents.mainFrame, null]) {
    expect(await new Promise((answer) => answerRequest({ frame }, answer))).toBeNull()
  }
  expect(desktopCapturer.getSources).not.toHaveBeenCalled()
})
