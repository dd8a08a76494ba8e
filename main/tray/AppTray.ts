import { Menu, nativeImage, Tray } from 'electron'
import { resourcePath } from '../utils/appPaths'
import { createMainLogger } from '../utils/mainLogger'

const logger = createMainLogger('托盘')

interface TrayActions {
  show: () => void
  quit: () => void
}

export class AppTray {
  #icon: Tray | null = null

  constructor(private readonly platform: NodeJS.Platform = process.platform) {}

  /** The client also runs without a tray. */
  setup(actions: TrayActions): void {
    try {
      const image = nativeImage.createFromPath(resourcePath('tray-icon.png'))
      // The menu bar draws it in its own colours.
      if (this.platform === 'darwin') image.setTemplateImage(true)
      this.#icon = new Tray(image)
      this.#icon.setToolTip('澄野')
      this.#icon.setContextMenu(this.buildContextMenu(actions))
      this.#icon.on('click', actions.show)
      this.#icon.on('double-click', actions.show)
      logger.info('系统托盘已初始化')
    } catch (error) {
      logger.error('系统托盘初始化失败', { error: String(error) })
    }
  }

  buildContextMenu({ show, quit }: TrayActions): Menu {
    return Menu.buildFromTemplate([
      { label: '显示澄野', click: show },
      { type: 'separator' },
      { label: '退出', click: quit },
    ])
  }

  destroy(): void {
    this.#icon?.destroy()
    this.#icon = null
  }
}

export const appTray = new AppTray()
