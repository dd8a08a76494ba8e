import { join } from 'node:path'
import { type BrowserWindow, globalShortcut, nativeImage } from 'electron'
import { type ScreenshotOutcome, screenshotIpc } from '@/shared/ipc/ScreenshotIpc'
import type { ToolboxConfig } from '@/shared/settings/toolboxConfig'
import { delay } from '@/shared/utils/delay'
import { errorText } from '@/shared/utils/errorText'
import { fileTimestamp } from '@/shared/utils/localTimestamp'
import { toAccelerator } from '@/shared/utils/shortcutKeys'
import { saveFile } from '../files/saveFile'
import { broadcast } from '../ipc/broadcast'
import { copyPng } from '../utils/copyPng'
import { createMainLogger } from '../utils/mainLogger'
import { livingWindow } from '../windows/openWindows'
import { captureCurrentDisplay } from './captureCurrentDisplay'
import {
  loadScreenshotModule,
  type RegionCapture,
  type ScreenshotComponent,
} from './screenshotComponent'
import { resolveToolboxDir } from './toolboxDirs'

const logger = createMainLogger('截图')

export type ScreenshotShortcutField = 'screenshotShortcut' | 'fullscreenScreenshotShortcut'

interface RegionRequest {
  hideWindow?: boolean
  ownerWindow?: BrowserWindow
  onDone: (outcome: ScreenshotOutcome) => unknown
}

interface RegionEnd {
  done: ScreenshotOutcome
  answer: { accepted: boolean; error?: string }
}

const busy: ScreenshotOutcome = { canceled: true, error: '已有截图正在进行中' }

/** Region captures by the native component, whole-screen captures by the desktop process. */
export class ScreenshotService {
  #component: ScreenshotComponent | undefined
  #accelerators: string[] = []
  #isCapturing = false

  constructor(private readonly loadModule = loadScreenshotModule) {}

  applyShortcuts(config: ToolboxConfig): { error?: string; rejected: ScreenshotShortcutField[] } {
    this.#unregisterShortcuts()
    const region = config.screenshotShortcut.trim()
    const fullscreen = config.fullscreenScreenshotShortcut.trim()
    const rejected: ScreenshotShortcutField[] = []
    const messages: string[] = []

    if (region && !this.#register(region, () => this.#startRegionByShortcut())) {
      rejected.push('screenshotShortcut')
      messages.push(`截图快捷键 ${region} 注册失败，可能已被其他应用占用`)
    }
    if (fullscreen && fullscreen === region) {
      rejected.push('fullscreenScreenshotShortcut')
      messages.push('全屏截图快捷键与截图快捷键相同，未注册')
    } else if (fullscreen && !this.#register(fullscreen, () => this.startFullscreen())) {
      rejected.push('fullscreenScreenshotShortcut')
      messages.push(`全屏截图快捷键 ${fullscreen} 注册失败，可能已被其他应用占用`)
    }
    return messages.length > 0 ? { rejected, error: messages.join('；') } : { rejected }
  }

  /** Answers once the capture has ended and `onDone` has heard of it. */
  async startRegion(request: RegionRequest): Promise<RegionEnd['answer']> {
    let component: ScreenshotComponent
    try {
      component = await this.#loadedComponent()
    } catch (failure) {
      const error = '截图组件加载失败'
      logger.warn(error, { error: failure })
      await request.onDone({ canceled: true, error })
      return { accepted: false, error }
    }

    const outcome = await this.#captureAlone(component, request)
    await request.onDone(outcome.done)
    return outcome.answer
  }

  /** Its outcome reaches every window. */
  async startFullscreen(): Promise<void> {
    try {
      const image = await captureCurrentDisplay()
      const filePath = await keepPicture(image.toPNG())
      logger.info('全屏截图已保存', { filePath, ...image.getSize() })
      broadcast(screenshotIpc.fullscreenDone, { success: true, filePath })
    } catch (failure) {
      logger.warn('全屏截图失败', { error: failure })
      const error = errorText(failure, '全屏截图失败')
      broadcast(screenshotIpc.fullscreenDone, { success: false, error })
    }
  }

  dispose(): void {
    this.#unregisterShortcuts()
    this.#component?.cancel()
    this.#component = undefined
  }

  async #loadedComponent(): Promise<ScreenshotComponent> {
    if (this.#component) return this.#component
    const { createScreenshot, folder } = await this.loadModule()
    this.#component ??= createScreenshot()
    logger.info('截图组件已加载', { folder })
    return this.#component
  }

  /** A second capture would bring the hidden window back into the picture of the first. */
  async #captureAlone(component: ScreenshotComponent, request: RegionRequest): Promise<RegionEnd> {
    if (this.#isCapturing) return { done: busy, answer: { accepted: true } }
    this.#isCapturing = true
    try {
      return await captureRegion(component, request)
    } finally {
      this.#isCapturing = false
    }
  }

  async #startRegionByShortcut(): Promise<void> {
    await this.startRegion({ onDone: keepRegion })
  }

  #register(combination: string, start: () => void): boolean {
    const accelerator = toAccelerator(combination)
    try {
      if (!globalShortcut.register(accelerator, start)) return false
      this.#accelerators.push(accelerator)
      return true
    } catch (error) {
      logger.warn('截图快捷键注册异常', { combination, error })
      return false
    }
  }

  #unregisterShortcuts(): void {
    for (const accelerator of this.#accelerators.splice(0)) globalShortcut.unregister(accelerator)
  }
}

async function captureRegion(
  component: ScreenshotComponent,
  { hideWindow, ownerWindow }: RegionRequest,
): Promise<RegionEnd> {
  const owner = ownerWindow?.isDestroyed() === false ? ownerWindow : livingWindow('main')
  const hidden = hideWindow && owner?.isVisible() ? owner : null
  if (hidden) {
    hidden.hide()
    await delay(180)
  }
  try {
    const capture = await component.start({ defaultSaveDir: resolveToolboxDir('screenshot') })
    return { done: toOutcome(capture), answer: { accepted: true } }
  } catch (error) {
    logger.warn('截图失败', { error })
    return {
      done: { canceled: true, error: errorText(error, '截图失败') },
      answer: { accepted: false, error: '截图失败' },
    }
  } finally {
    if (hidden?.isDestroyed() === false) {
      hidden.show()
      hidden.focus()
    }
  }
}

function toOutcome(capture: RegionCapture): ScreenshotOutcome {
  if (!capture.canceled) {
    const { action, dataURL, filePath } = capture
    return { canceled: false, action, dataURL, filePath }
  }
  return capture.reason === 'busy' ? busy : { canceled: true }
}

/** The component has already kept what the user copied or saved there. */
async function keepRegion(outcome: ScreenshotOutcome): Promise<void> {
  if (outcome.canceled && outcome.error && outcome !== busy) {
    broadcast(screenshotIpc.fullscreenDone, { success: false, error: outcome.error })
  }
  if (outcome.canceled || !outcome.dataURL || ['clipboard', 'save'].includes(outcome.action)) return
  try {
    const picture = outcome.dataURL.replace(/^data:image\/[^;]+;base64,/, '')
    const image = nativeImage.createFromBuffer(Buffer.from(picture, 'base64'))
    if (image.isEmpty()) throw new Error()
    const filePath = await keepPicture(image.toPNG())
    logger.info('快捷键截图已保存', { filePath })
    broadcast(screenshotIpc.fullscreenDone, { success: true, filePath })
  } catch (failure) {
    logger.warn('快捷键截图保存失败', { error: failure })
    const error = errorText(failure, '截图保存失败')
    broadcast(screenshotIpc.fullscreenDone, { success: false, error })
  }
}

let newest = 0

/** Into the screenshot folder and onto the clipboard. */
async function keepPicture(png: Buffer): Promise<string> {
  // A second picture within one second would take the place of the first.
  newest = Math.max(Date.now(), newest + 1000)
  const name = `lumor-screenshot-${fileTimestamp(new Date(newest))}.png`
  const filePath = join(resolveToolboxDir('screenshot'), name)
  await saveFile(filePath, png)
  await copyPng(png)
  return filePath
}

export const screenshotService = new ScreenshotService()
