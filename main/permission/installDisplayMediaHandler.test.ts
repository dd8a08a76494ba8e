import { expect, test, vi } from 'vitest'
import { appWindows } from '../AppWindows'
import { desktopCapturer, fake, session } from '../testing/fakeElectron'
import { livingWindow } from '../windows/openWindows'
import { installDisplayMediaHandler } from './installDisplayMediaHandler'

vi.mock('electron', () => import('../testing/fakeElectron'))
vi.mock('electron-window-state', () => import('../testing/fakeWindowState'))

const window = { id: 'window:7', name: '游戏' }
const screen = { id: 'screen:1', name: '屏幕 1' }
const shared = { title: '' }
installDisplayMediaHandler(() => shared.title)
const [answerRequest] = session.defaultSession.setDisplayMediaRequestHandler.mock.lastCall ?? []

void appWindows.openMainAndCloseAuth()
const mainPage = fake(livingWindow('main')).webContents.mainFrame

async function capture(frame: unknown, sources: unknown[] | Error) {
  if (sources instanceof Error) desktopCapturer.getSources.mockRejectedValueOnce(sources)
  else desktopCapturer.getSources.mockResolvedValueOnce(sources)
  return new Promise((answer) => answerRequest?.({ frame }, answer))
}

test.each([
  ['', [window, screen], screen],
  [' 游戏 ', [window, screen], window],
  ['已关闭', [window, screen], screen],
  ['', [window], window],
])('sharing %o, the recorder gets the source %#', async (title, sources, video) => {
  shared.title = title
  expect(await capture(mainPage, sources)).toEqual({ video, audio: 'loopback' })
})

test('nothing to capture fails the request', async () => {
  expect(await capture(mainPage, [])).toBeNull()
  expect(await capture(mainPage, new Error('denied'))).toBeNull()
})

test('no other page ever sees the screen', async () => {
  const web = fake(appWindows.openWebWindow('https://a.example/'))
  const message = fake(appWindows.openMessageWindow())
  desktopCapturer.getSources.mockClear()
  for (const frame of [web.webContents.mainFrame, message.webContents.mainFrame, null]) {
    expect(await new Promise((answer) => answerRequest?.({ frame }, answer))).toBeNull()
  }
  expect(desktopCapturer.getSources).not.toHaveBeenCalled()
})
