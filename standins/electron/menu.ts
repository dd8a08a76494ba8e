import type * as Electron from 'electron'

type Items = Electron.MenuItemConstructorOptions[]

/** Menus are nowhere to be seen; their items work when a test clicks them. */
export class Menu {
  private static applicationMenu: Menu | null = null

  static buildFromTemplate = (items: Items) => new Menu(items)

  static setApplicationMenu = (menu: Menu | null) => {
    Menu.applicationMenu = menu
  }

  static getApplicationMenu = () => Menu.applicationMenu

  constructor(readonly items: Items = []) {}

  labels = (): string[] => this.items.flatMap(({ label }) => label ?? [])

  click(label: string): boolean {
    const item = this.items.find((one) => one.label === label)
    item?.click?.(item as unknown as Electron.MenuItem, undefined, {})
    return item !== undefined
  }
}
