import { type DesktopCapturerSource, desktopCapturer, session, type WebFrameMain } from 'electron'
import { createMainLogger } from '../utils/mainLogger'
import { livingWindow } from '../windows/openWindows'

const logger = createMainLogger('屏享录屏')

/**
 * Gives the main window's screen recorder a picture without asking: the source that the user
 * shares by this title, else the first whole screen. No other page gets any.
 */
export function installDisplayMediaHandler(sharedSourceTitle: () => string): void {
  session.defaultSession.setDisplayMediaRequestHandler(async ({ frame }, answer) => {
    const video = isMainPage(frame) && chooseSource(await listSources(), sharedSourceTitle())
    answer(video ? { video, audio: 'loopback' } : null)
  })
}

function isMainPage(frame: WebFrameMain | null): boolean {
  const mainPage = livingWindow('main')?.webContents.mainFrame
  return mainPage !== undefined && mainPage.frameTreeNodeId === frame?.frameTreeNodeId
}

async function listSources(): Promise<DesktopCapturerSource[]> {
  try {
    return await desktopCapturer.getSources({
      types: ['screen', 'window'],
      thumbnailSize: { width: 0, height: 0 },
    })
  } catch (error) {
    logger.warn('录屏源枚举失败', { error })
    return []
  }
}

function chooseSource(
  sources: DesktopCapturerSource[],
  preferredTitle: string,
): DesktopCapturerSource | undefined {
  const title = preferredTitle.trim()
  return (
    (title && sources.find(({ name }) => name === title)) ||
    sources.find(({ id }) => id.startsWith('screen:')) ||
    sources[0]
  )
}
