import { EventEmitter } from 'node:events'
import type { Menu } from './menu'

/** The icons that the client has put into the system's tray. */
const trays = new Set<Tray>()

export class Tray extends EventEmitter {
  menu: Menu | null = null

  constructor(_image: unknown) {
    super()
    trays.add(this)
  }

  setToolTip(_text: string): void {}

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
