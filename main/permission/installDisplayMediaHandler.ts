import {
  type DesktopCapturerSource,
  type Display,
  desktopCapturer,
  screen,
  session,
  type WebFrameMain,
} from 'electron'
import type { CaptureSourceEntry } from '../trtc/sdk/contract'
import { createMainLogger } from '../utils/mainLogger'
import { livingWindow } from '../windows/openWindows'

const logger = createMainLogger('屏享录屏')

/**
 * Gives the main window's screen recorder a picture without asking: the source that the user
 * shares, else the first whole screen. No other page gets any.
 */
export function installDisplayMediaHandler(
  sharedSource: () => CaptureSourceEntry | undefined,
  platform: NodeJS.Platform = process.platform,
): void {
  session.defaultSession.setDisplayMediaRequestHandler(async ({ frame }, answer) => {
    const video = isMainPage(frame) && chooseSource(await listSources(), sharedSource())
    // macOS has no such device, and would refuse the picture with it.
    const sound = platform !== 'darwin' && ({ audio: 'loopback' } as const)
    answer(video ? { video, ...sound } : null)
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
  shared?: CaptureSourceEntry,
): DesktopCapturerSource | undefined {
  const title = shared?.sourceName?.trim()
  const display = shared?.type === 1 ? displayOf(shared) : undefined
  return (
    (title && sources.find(({ name }) => name === title)) ||
    (display && sources.find(({ display_id }) => display_id === String(display.id))) ||
    sources.find(({ id }) => id.startsWith('screen:')) ||
    sources[0]
  )
}

/** The SDK has names of its own for screens. */
function displayOf({ isMainScreen, width, height }: CaptureSourceEntry): Display | undefined {
  const main = screen.getPrimaryDisplay()
  if (isMainScreen) return main
  const others = screen.getAllDisplays().filter(({ id }) => id !== main.id)
  const isAsLarge = ({ size, scaleFactor }: Display) =>
    [1, scaleFactor].some(
      (dots) =>
        Math.round(size.width * dots) === width && Math.round(size.height * dots) === height,
    )
  return others.find(isAsLarge) ?? others[0]
}
