import { EventEmitter } from 'node:events'
import type { Menu } from './menu'
import type { NativeImage } from './nativeImage'

/** The icons that the client has put into the system's tray. */
export const trays = new Set<Tray>()

export class Tray extends EventEmitter {
  toolTip = ''
  menu: Menu | null = null

  constructor(readonly image: NativeImage | string) {
    super()
    trays.add(this)
  }

  setToolTip(text: string): void {
    this.toolTip = text
  }

  setContextMenu(menu: Menu | null): void {
    this.menu = menu
  }

  setImage(): void {}

  destroy(): void {
    trays.delete(this)
  }
}
