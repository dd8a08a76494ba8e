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

  destroy(): void {
    trays.delete(this)
  }
}

/** False when there is no such icon or item. */
export function clickTray(label?: string): boolean {
  const [tray] = trays
  return (label === undefined ? tray?.emit('click', {}) : tray?.menu?.click(label)) ?? false
}
