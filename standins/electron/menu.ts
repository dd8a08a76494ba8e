import type * as Electron from 'electron'

type Template = Electron.MenuItemConstructorOptions[]

/** Menus are nowhere to be seen; their items work when a test clicks them. */
export class Menu {
  private static applicationMenu: Menu | null = null

  static buildFromTemplate = (template: Template) => new Menu(template)

  static setApplicationMenu = (menu: Menu | null) => {
    Menu.applicationMenu = menu
  }

  static getApplicationMenu = () => Menu.applicationMenu

  constructor(readonly items: Template = []) {}
}
