import type * as Electron from 'electron'

type Items = Electron.MenuItemConstructorOptions[]

/** Menus are nowhere to be seen; their items work when a test clicks them. */
export class Menu {
  static buildFromTemplate = (items: Items) => new Menu(items)

  static setApplicationMenu = (_menu: Menu | null) => undefined

  constructor(private readonly items: Items) {}

  click(label: string): boolean {
    const item = this.items.find((one) => one.label === label)
    item?.click?.(item as unknown as Electron.MenuItem, undefined, {})
    return item !== undefined
  }
}
