import { Menu, type MenuItemConstructorOptions } from 'electron'

/**
 * The framework's own menu has keys for developer tools, reload and closing that no rule of the
 * client holds back. macOS needs a menu for the keys of editing and quitting.
 */
export function setApplicationMenu(platform: NodeJS.Platform = process.platform): void {
  Menu.setApplicationMenu(platform === 'darwin' ? Menu.buildFromTemplate(macMenu) : null)
}

const separator: MenuItemConstructorOptions = { type: 'separator' }

const macMenu: MenuItemConstructorOptions[] = [
  {
    label: '澄野',
    submenu: [
      { role: 'about', label: '关于澄野' },
      separator,
      { role: 'hide', label: '隐藏澄野' },
      { role: 'hideOthers', label: '隐藏其他' },
      { role: 'unhide', label: '全部显示' },
      separator,
      { role: 'quit', label: '退出澄野' },
    ],
  },
  {
    label: '编辑',
    submenu: [
      { role: 'undo', label: '撤销' },
      { role: 'redo', label: '重做' },
      separator,
      { role: 'cut', label: '剪切' },
      { role: 'copy', label: '拷贝' },
      { role: 'paste', label: '粘贴' },
      { role: 'selectAll', label: '全选' },
    ],
  },
  {
    label: '窗口',
    submenu: [
      { role: 'minimize', label: '最小化' },
      // For its key alone, which the main window keeps from closing it.
      { role: 'close', visible: false },
      { role: 'front', label: '前置全部窗口' },
    ],
  },
]
